/*
 * Types into shapes and lines with real input and checks the stored text, the undo steps and the
 * picture. `show` puts a drawing on the page and returns a hand that clicks at positions in it;
 * `texts` reads back what the store holds. The tests that read `texts` end the typing first, with
 * F2 or Escape.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { box, drawing, line } from '../../src/app/core/testing/drawing.ts';
import { test as base } from './fixture.ts';
import { show } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false, autoZoomText: false } } } });

/**
 * One entry for each shape, with a list of runs for each paragraph: a plain run is its string, a
 * styled one `[text, style]`. A shape without text gives undefined.
 */
const texts = (page: Page) =>
  page.evaluate(() =>
    Object.values(__qv.store.docPage.shapes).map(({ text }) =>
      text?.paras.map(({ runs }) => runs.map(({ t, s }) => (s ? [t, s] : t))),
    ),
  );

test('a text is typed, corrected, formatted with the ribbon and undone', async ({ editor: { page } }) => {
  const hand = await show(page, drawing({ a: box(3, 3, 2), b: box(6, 3, 2) }));
  const { keyboard } = page;
  await hand.click([3, 3]);
  // Corrected while typing: `teh` becomes `The`, `(c)` becomes `©`, and the straight quotes of the
  // next line turn into curly ones.
  await keyboard.type('teh first (c) line');
  await keyboard.press('Enter');
  await keyboard.type('and "more"');
  // Selects the second line only, so the first must stay without style.
  await keyboard.press('Shift+Home');
  const size = page.getByLabel('Font Size', { exact: true }).first();
  await size.click();
  await size.fill('18');
  // Enter takes the size and gives the keys back to the text, with the line still selected for
  // bold and italic.
  await keyboard.press('Enter');
  const bold = page.getByRole('button', { name: /^Bold/ }).first();
  await bold.click();
  await keyboard.press('Control+i');
  await expect.poll(() => bold.getAttribute('aria-pressed')).toBe('true');
  await keyboard.press('Control+Home');
  // The button follows the caret, which is now in the unstyled first line.
  await expect.poll(() => bold.getAttribute('aria-pressed')).toBe('false');
  await hand.doubleClick([6, 3]);
  await keyboard.type('other');
  await keyboard.press('F2');

  const style = { size: 18, bold: true, italic: true };
  await expect.poll(() => texts(page)).toEqual([[['The first © line'], [['And “more”', style]]], [['other']]]);
  // Each stay in a shape is one step, formatting included: the first undo empties `b`, the second
  // `a`.
  await keyboard.press('Control+z');
  await keyboard.press('Control+z');
  await expect.poll(() => texts(page)).toEqual([undefined, undefined]);

  // Only the first of the two steps is redone, so `b` is still without text at the end.
  await keyboard.press('Control+y');
  await hand.doubleClick([3, 3]);
  await page.getByRole('button', { name: /^Clear Formatting/ }).click();
  await keyboard.press('F2');
  await expect.poll(() => texts(page)).toEqual([[['The first © line'], ['And “more”']], undefined]);
});

test('the text tool writes on the shape or the line that is clicked', async ({ editor: { page } }) => {
  const hand = await show(page, drawing({ a: box(3, 3, 2, 1, 'shape'), l: line([2, 5], [5, 5]) }));
  await page.evaluate(() => __qv.run('tool.text'));
  await hand.click([3, 3]);
  await page.keyboard.type('!');
  await page.evaluate(() => __qv.run('tool.text'));
  // The middle of the line from (2, 5) to (5, 5).
  await hand.click([3.5, 5]);
  await page.keyboard.type('line');
  await page.keyboard.press('Escape');
  await expect.poll(() => texts(page)).toEqual([[['shape!']], [['line']]]);
});

test('a size typed in the small toolbar of a menu is taken', async ({ editor: { page } }) => {
  const hand = await show(page, drawing({ a: box(3, 3, 2, 1, 'text') }));
  await hand.click([3, 3], 'right');
  const size = page.getByTestId('mini-toolbar').getByTestId('font-size');
  await size.fill('18');
  await size.press('Enter');
  // The size goes to the style of the whole shape, as no text is open.
  await expect.poll(() => page.evaluate(() => __qv.store.docPage.shapes.a!.style?.char?.size)).toBe(18);
  await expect.poll(() => page.getByTestId('mini-toolbar').count()).toBe(0);
});

test('what an input method composes is touched by nothing, and is one step', async ({ editor: { page, context } }) => {
  const hand = await show(page, drawing({ a: box(3, 3, 2, 1, 'teh') }));
  await hand.doubleClick([3, 3]);
  await page.keyboard.press('End');
  const text = page.getByTestId('text-editor');
  const input = await context.newCDPSession(page);
  const compose = (text: string) =>
    input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });

  // The handle refers to the live list in the page, so records made after this call are in it when
  // `jsonValue` reads it.
  const changes = await page.evaluateHandle(() => {
    const found: string[] = [];
    const block = document.querySelector('[data-testid=text-editor] > div')!;
    const note = (records: MutationRecord[]) =>
      found.push(...records.map(({ type, target }) => `${type} ${target.textContent}`));
    new MutationObserver(note).observe(block, {
      subtree: true,
      childList: true,
      attributes: true,
      characterData: true,
    });
    return found;
  });
  await compose('に');
  // Code 229 marks a key that the input method handles, so this Escape must not close the text.
  await input.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Escape', windowsVirtualKeyCode: 229 });
  await compose('にほん ');
  await page.evaluate(() => __qv.store.emit());
  // Neither the Escape nor the call to `emit` may leave a record: the two in the list are the
  // compositions themselves.
  expect(await changes.jsonValue()).toEqual(['characterData tehに', 'characterData tehにほん ']);
  await input.send('Input.insertText', { text: '日本 ' });
  await expect.poll(() => text.textContent()).toBe('teh日本 ');
  // `にほん` and its replacement by `日本` go in one undo.
  await page.keyboard.press('Control+z');
  await expect.poll(() => text.textContent()).toBe('teh');
});

test('nothing moves when a text is opened or closed', async ({ editor: { page } }) => {
  const white = { fill: { color: '#ffffff' }, char: { color: '#000000' } };
  const shapes = {
    plain: box(2, 1.5, 1.5, 1, {
      text: { paras: [{ runs: [{ t: 'Some words on well-known lines' }] }] },
      style: white,
    }),
    turned: box(5, 1.5, 1.5, 1, {
      text: { paras: [{ runs: [{ t: 'Turned text' }] }] },
      style: white,
      angle: 90,
      flipX: true,
    }),
    large: box(2, 4, 2, 1, { text: { paras: [{ runs: [{ t: 'Large', s: { size: 30 } }] }] }, style: white }),
    label: line([4, 4], [7, 4], { text: { paras: [{ runs: [{ t: 'on a line' }] }] } }),
    above: line([4, 5], [7, 5], { text: { paras: [{ runs: [{ t: 'above' }] }] }, style: { block: { vAlign: 'top' } } }),
  };
  await show(page, drawing(shapes));
  // What only says that a shape is selected or edited.
  await page.addStyleTag({ content: '.canvas :is(.selection, .overlay) { display: none }' });
  const picture = async () => (await page.getByTestId('canvas').screenshot()).toString('base64');
  /** How many pixels of two pictures are clearly different. */
  const difference = (a: string, b: string) =>
    page.evaluate(
      async pictures => {
        const [one, other] = await Promise.all(
          pictures.map(async data => {
            const bytes = Uint8Array.from(atob(data), letter => letter.charCodeAt(0));
            const image = await createImageBitmap(new Blob([bytes]));
            const surface = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
            surface.drawImage(image, 0, 0);
            return surface.getImageData(0, 0, image.width, image.height).data;
          }),
        );
        // Counts colour channels that differ by more than 80 of 255: a pixel that turns from black
        // to white adds three, a slight change of smoothing nothing.
        return one!.reduce((sum, value, i) => sum + Number(Math.abs(value - other![i]!) > 80), 0);
      },
      [a, b],
    );

  for (const zoom of [1, 1.5]) {
    await page.evaluate(zoom => __qv.view.zoomTo(zoom, { x: 0, y: 0 }), zoom);
    // While the view moves, the browser draws it less sharply.
    await expect.poll(() => page.locator('.sheet[style*=will-change]').count()).toBe(0);
    const drawn = await picture();
    for (const id of Object.keys(shapes)) {
      await page.evaluate(id => __qv.store.set('editing', { id, select: 'end' }), id);
      // The id and the zoom stand on both sides so that a failure names its case.
      expect([id, zoom, await difference(drawn, await picture())]).toEqual([id, zoom, 0]);
      await page.keyboard.press('Escape');
    }
    // Compared once more, since the last text was closed only after its own picture was taken.
    expect(await difference(drawn, await picture())).toBe(0);
  }
});
