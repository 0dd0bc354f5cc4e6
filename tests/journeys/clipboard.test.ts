import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { box, drawing } from '../../src/app/core/testing/drawing.ts';
import { test as base } from './fixture.ts';
import { show } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

/** Place and text of the shapes. */
const shapes = (page: Page) =>
  page.evaluate(() =>
    Object.values(__qv.store.docPage.shapes).map(({ x, y, text }) => [
      Number(x.toFixed(1)),
      Number(y.toFixed(1)),
      text?.paras.map(({ runs }) => runs.map(({ t }) => t).join('')).join('\n'),
    ]),
  );

test('shapes and text go from window to window, and to other programs', async ({ editor }) => {
  const { page } = editor;
  const hand = await show(page, drawing({ a: box(2, 2, 1, 1, 'Copied'), b: box(4, 2, 1, 1, 'Other') }));
  await hand.click([2, 2]);
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Control+v');
  await expect.poll(() => shapes(page)).toContainEqual([2.3, 2.3, 'Copied']);

  // The window pastes its own shapes while their picture, which others get, is still being made.
  const others = () =>
    page.evaluate(async () => {
      const [item] = await navigator.clipboard.read();
      if (!item?.types.includes('image/png')) return item?.types;
      const picture = await createImageBitmap(await item.getType('image/png'));
      return [await (await item.getType('text/plain')).text(), picture.width, picture.height];
    });
  await expect.poll(others).toEqual(['Copied', expect.closeTo(165, -1), expect.closeTo(165, -1)]);

  const second = await editor.opened(() => page.evaluate(() => __qv.run('newWindow')));
  await second.bringToFront();
  const there = await show(second, drawing({}));
  await there.click([3, 3], 'right');
  await second.getByRole('menuitem', { name: /^Paste Ctrl/ }).click();
  await expect.poll(() => shapes(second)).toEqual([[3, 3, 'Copied']]);

  // A part of a text is no shape, even when a shape with that text was copied before.
  await there.doubleClick([3, 3]);
  await second.keyboard.press('Control+c');
  await second.keyboard.press('Escape');
  await there.click([7, 7]);
  await second.keyboard.press('Control+v');
  await expect.poll(async () => (await shapes(second)).length).toBe(2);
  // Letters that were white on their shape would be seen nowhere on the page.
  expect(
    await second.evaluate(() => [__qv.store.primary?.beh?.isTextBox, __qv.store.primary?.text?.paras[0]?.runs]),
  ).toEqual([true, [{ t: 'Copied' }]]);
  await page.bringToFront();
  await hand.click([7, 7]);
  await page.keyboard.press('Control+v');
  await expect.poll(() => page.evaluate(() => __qv.store.primary?.text?.paras[0]?.runs)).toEqual([{ t: 'Copied' }]);
});
