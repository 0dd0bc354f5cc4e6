/*
 * Drives the editor with key presses and clicks and checks that text typed or filled in is kept
 * through saves, clicks elsewhere, a closing window and the end of the program. Each test first
 * puts a small drawing into the window with `show`. What was kept is then read from the store
 * inside the page, or from the disk, where `open` loads the written file back into a document. A
 * path for the editor is handed to `editor.answer` before the step that needs it.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { loadOrvandel } from '../../src/app/files/package/native-package.ts';
import { test as base } from './fixture.ts';
import { handOn, show } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

const open = (path: string) => loadOrvandel(readFileSync(path)).doc;

test('whoever saves while typing goes on where the caret was', async ({ editor }) => {
  const { page, folder } = editor;
  const path = join(folder, 'plan.orvandel');
  const hand = await show(page, drawing({ a: box(3, 3, 2, 1) }));
  await hand.click([3, 3]);
  await page.keyboard.type('One');
  await editor.answer(path);
  await page.keyboard.press('Control+s');
  // Both conditions matter: the path shows that the first save got through, and the focus must be
  // in the text editor or the next keys would go elsewhere.
  await page.waitForFunction(() => __qv.store.filePath && document.activeElement?.matches('.text-editor'));
  await page.keyboard.type(' two');
  await page.keyboard.press('Control+s');
  // The key press returns before the file is written, so the file is read again until it holds the
  // whole text.
  await expect.poll(() => open(path).pages[0]!.shapes.a!.text?.paras).toEqual([{ runs: [{ t: 'One two' }] }]);
});

test('whatever is pressed around the drawing, typing goes on', async ({ editor }) => {
  const { page } = editor;
  const hand = await show(page, drawing({ a: box(3, 3, 2, 1) }));
  await hand.click([3, 3]);
  await page.evaluate(() => __qv.run('formatShape'));
  const places = [
    '[data-testid=status-zoomSlider] button',
    '[data-testid=status-zoomSlider] input',
    '.ruler',
    '.page-tab',
    '.shapes-pane button',
    '.title-bar button:disabled',
    '.ribbon [aria-label^="Pointer Tool"]',
    '.scrollbar.down .thumb',
    '.radio-group span:text("Gradient line")',
    '.format-slider input[type=range]',
  ];
  for (const [i, place] of places.entries()) {
    // Digit i is typed before the click on place i, so a gap in the text names the culprit:
    // without the 4, it was place 3 that ended the typing.
    await page.keyboard.type(`${i}`);
    await page.locator(place).first().click({ force: true });
  }
  await page.keyboard.type('!');
  await page.keyboard.press('Escape');
  const text = await page.evaluate(() => __qv.store.docPage.shapes.a!.text?.paras);
  expect(text).toEqual([{ runs: [{ t: '0123456789!' }] }]);
});

test('what stands in a field is saved when the window closes', async ({ editor }) => {
  const { page, folder, host } = editor;
  const path = join(folder, 'plan.orvandel');
  await show(page, drawing({ a: box(3, 3) }));
  await page.evaluate(() => __qv.store.set('backstage', 'info'));
  await page.getByLabel('Title', { exact: true }).fill('Mine');
  await editor.answer(0, path);
  // Listening starts before the window closes, so that a quick exit is not missed.
  const ended = new Promise(done => host.once('exit', done));
  await page.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
  expect(open(path).props.title).toBe('Mine');
});

test('texts that are open in two windows of a drawing are both kept when the program ends', async ({ editor }) => {
  const { page, folder } = editor;
  const first = await show(page, drawing({ a: box(2, 2, 2, 1), b: box(5, 2, 2, 1) }));
  const other = await editor.opened(() => page.evaluate(() => __qv.run('newWindow')));
  const second = await handOn(other);
  await first.click([2, 2]);
  await page.keyboard.type('One');
  await second.click([5, 2]);
  await other.keyboard.type('Two');
  await editor.stop();
  const copies = join(folder, 'settings', 'AutoRecover');
  const [copy] = readdirSync(copies).filter(name => name.endsWith('.orvandel'));
  const { a, b } = open(join(copies, copy!)).pages[0]!.shapes;
  expect([a, b].map(shape => shape?.text?.paras[0]?.runs[0]?.t)).toEqual(['One', 'Two']);
});
