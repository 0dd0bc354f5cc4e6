/*
 * Draws, connects, moves and resizes shapes with a real pointer and keyboard, then reads the model
 * from the page. Coordinates given to the hand are those of the drawing, so a drag can be compared
 * directly with the pins and sizes that come out. Shapes are compared in the order in which the
 * page holds them, and connectors appear as the ids at their two ends. Results are polled, since
 * the program may still be at work when an input returns.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test as base } from './fixture.ts';
import { handOn } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

/** The keys of the tools. */
const TOOLS = { pointer: '1', connector: '3', rect: '8' };

const choose = (page: Page, tool: keyof typeof TOOLS) => page.keyboard.press(`Control+${TOOLS[tool]}`);

/** Pin, size and text of the shapes, or the ends of the connectors. */
const drawing = (page: Page) =>
  page.evaluate(() =>
    Object.values(__qv.store.docPage.shapes).map(({ x, y, w, h, conn, text }) =>
      conn
        ? [conn.begin?.shape, conn.end?.shape]
        : [x, y, w, h, ...(text?.paras[0]?.runs.map(run => run.t) ?? [])].map(value =>
            typeof value === 'number' ? Number(value.toFixed(2)) : value,
          ),
    ),
  );

test('two boxes are drawn, connected, moved and named, and undone to the start', async ({ editor: { page } }) => {
  const { drag, doubleClick } = await handOn(page);
  await choose(page, 'rect');
  await drag([1, 1], [2.5, 2]);
  await drag([5, 1], [6.5, 2]);
  await choose(page, 'connector');
  // Both ends lie inside a box, so the connector joins s1 and s2 and doesn't end on the bare page.
  await drag([2.3, 1.5], [5.3, 1.6]);
  await choose(page, 'pointer');
  // The grip is off the middle, but only the distance counts: 3 down takes the pin from 1.5 to
  // 4.5.
  await drag([5.8, 1.8], [5.8, 4.8]);
  await doubleClick([1.75, 1.5]);
  await page.keyboard.type('Start');
  await page.keyboard.press('Escape');
  await expect
    .poll(() => drawing(page))
    .toEqual([
      [1.75, 1.5, 1.5, 1, 'Start'],
      [5.75, 4.5, 1.5, 1],
      ['s1', 's2'],
    ]);
  // Two boxes, a connector, a move and a text make five steps, and nothing may be left to undo
  // after them.
  for (let step = 0; step < 5; step++) await page.keyboard.press('Control+z');
  await expect.poll(() => drawing(page)).toEqual([]);
  expect(await page.evaluate(() => __qv.store.canUndo)).toBe(false);
});

test('arrows around a shape connect it to quick shapes and to what is dropped on them', async ({
  editor: { page },
}) => {
  const { drag, moveTo } = await handOn(page);
  await choose(page, 'rect');
  await drag([4, 3], [5, 4]);
  await choose(page, 'pointer');
  // The pointer rests on the shape first, and the arrow is measured only then.
  const onto = async (direction: string) => {
    await moveTo([4.5, 3.5], 4);
    const { x, y, width, height } = (await page.locator(`[data-dir=${direction}]`).boundingBox())!;
    await page.mouse.move(x + width / 2, y + height / 2, { steps: 12 });
  };
  const offered = page.locator('.mini-quick-shapes');
  // Who has passed an arrow finds nothing in the way.
  await onto('down');
  await moveTo([4.5, 6], 12);
  await expect.poll(() => offered.count()).toBe(0);
  await onto('down');
  await offered.getByRole('button', { name: 'Circle' }).click();
  await expect
    .poll(() => drawing(page))
    .toEqual([
      [4.5, 3.5, 1, 1],
      [4.5, 5, 1, 1],
      ['s1', 's2'],
    ]);

  // The button stays down from the stencil to the arrow, so letting go there is a drop.
  await page.getByRole('option', { name: 'Square' }).first().hover();
  await page.mouse.down();
  await onto('right');
  await page.mouse.up();
  // The first three entries are the box, the circle and their connector. The square lands 1.5 to
  // the right of the box, at 6, as the circle landed 1.5 below it.
  await expect
    .poll(async () => (await drawing(page)).slice(3))
    .toEqual([
      [6, 3.5, 1, 1],
      ['s1', 's4'],
    ]);

  // The second half of a double-click means nothing to the connector that came there.
  await onto('left');
  for (const clickCount of [1, 2]) {
    await page.mouse.down({ clickCount });
    await page.mouse.up({ clickCount });
  }
  await expect
    .poll(async () => (await drawing(page)).slice(5))
    .toEqual([
      [3, 3.5, 1, 1],
      ['s1', 's6'],
    ]);
  // No text is being edited, and the new shape, not its connector, is selected.
  expect(await page.evaluate(() => [__qv.store.editing, __qv.store.sel])).toEqual([null, ['s6']]);
});

test('a shape from a stencil goes into a connector, is sized in proportion and lines up', async ({ editor }) => {
  const { page } = editor;
  const { drag, moveTo } = await handOn(page);
  await choose(page, 'rect');
  await drag([1, 1], [2, 2]);
  await drag([8, 1], [9, 2]);
  await choose(page, 'connector');
  await drag([1.8, 1.5], [8.2, 1.5]);
  await choose(page, 'pointer');

  await page.getByRole('option', { name: 'Circle' }).first().hover();
  await page.mouse.down();
  await moveTo([5, 1.5], 8);
  await page.mouse.up();
  // The old connector now ends at the circle s4, and a new one leads on from there to s2.
  await expect
    .poll(async () => (await drawing(page)).slice(-3))
    .toEqual([
      ['s1', 's4'],
      [5, 1.5, 1, 1],
      ['s4', 's2'],
    ]);

  await page.keyboard.down('Shift');
  // Pulls the right edge by 0.5 while the left one stays at 4.5, so the pin moves to 5.25 and
  // Shift makes the height 1.5 too.
  await drag([5.5, 1.5], [6, 1.5]);
  await page.keyboard.up('Shift');
  await drag([5.25, 1.5], [5.25, 4.5]);
  // At 1.78 the left edge would be at 1.03; it lines up with the first box at 1, which puts the
  // pin at 1.75.
  await drag([5.25, 4.5], [1.78, 4.5]);
  await expect.poll(async () => (await drawing(page)).at(-2)).toEqual([1.75, 4.5, 1.5, 1.5]);
});
