import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { loadOrvandel } from '../../src/app/files/package/native-package.ts';
import { test as base } from './fixture.ts';
import { show } from './hand.ts';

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
  await page.waitForFunction(() => __qv.store.filePath && document.activeElement?.matches('.text-editor'));
  await page.keyboard.type(' two');
  await page.keyboard.press('Control+s');
  await expect.poll(() => open(path).pages[0]!.shapes.a!.text?.paras).toEqual([{ runs: [{ t: 'One two' }] }]);
});

test('what stands in a field is saved when the window closes', async ({ editor }) => {
  const { page, folder, host } = editor;
  const path = join(folder, 'plan.orvandel');
  await show(page, drawing({ a: box(3, 3) }));
  await page.evaluate(() => __qv.store.set('backstage', 'info'));
  await page.getByLabel('Title', { exact: true }).fill('Mine');
  await editor.answer(0, path);
  const ended = new Promise(done => host.once('exit', done));
  await page.close({ runBeforeUnload: true });
  expect(await ended).toBe(0);
  expect(open(path).props.title).toBe('Mine');
});
