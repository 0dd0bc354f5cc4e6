/*
 * Works on a floor plan and then on a class shape with real pointer and keyboard input, in one
 * drawing. Masters are dropped by script at fixed places, and the later clicks and drags are aimed
 * at those places, so the steps depend on their order. Results are read from the store and from
 * the text on the canvas, mostly by polling.
 */
import { join } from 'node:path';
import { expect } from 'vitest';
import { test as base } from './fixture.ts';
import { handOn } from './hand.ts';

const test = base.extend({ options: { settings: { app: { startScreen: false } } } });

test('a room is drawn, widened, grouped and copied with its door, and a class gets rows', async ({ editor }) => {
  const { page } = editor;
  const hand = await handOn(page);
  await page.evaluate(() => {
    const { store, view, STENCILS, dropMaster } = __qv;
    // Zoom and scroll are fixed before anything is dropped, so that the pointer positions below do
    // not depend on how the window opened.
    view.zoomTo(1);
    store.set('scroll', { x: 0, y: 0 });
    const masters = STENCILS.flatMap(stencil => stencil.masters);
    for (const [id, x, y] of [
      ['fp.room', 3, 3],
      ['fp.space', 3, 3],
      ['fp.door', 4.5, 3],
    ] as const) {
      dropMaster(masters.find(master => master.id === id)!, { x, y });
    }
  });
  /** Where the doors lie, in tenths of an inch, and what the space says. */
  const plan = () =>
    page.evaluate(() => {
      const { store, geo } = __qv;
      const { docPage: page } = store;
      const doors = Object.values(page.shapes).filter(({ sol }) => sol?.opening);
      // The middle of the door's lower edge, taken through its world matrix, so a door inside a
      // group still gives its place on the page: 4.5, 3 becomes '45,30'.
      const places = doors.map(door => geo.apply(geo.worldMatrix(page, door), { x: door.w / 2, y: door.h }));
      return [
        places.map(({ x, y }) => [Math.round(x * 10), Math.round(y * 10)].join()),
        document.querySelector('[data-testid=canvas]')!.textContent.match(/[\d.]+ sq\. in\./)?.[0],
      ];
    });
  await expect.poll(plan).toEqual([['45,30'], '6.8 sq. in.']);

  // By its wall just beside the door, then by the handle in the middle of the right side, which the door leaves free.
  await hand.click([4.5, 2.45]);
  await hand.drag([4.5, 3], [5.5, 3]);
  // The wall moved one inch and took the door along. The area grew by 2.4, which is one inch times
  // the inner height of the room.
  await expect.poll(plan).toEqual([['55,30'], '9.2 sq. in.']);
  await hand.drag([5.2, 3], [5.3, 3.6]);
  // The pull is 0.1 across and 0.6 down, yet the door stays at 5.5 across and ends at 3.5 down: it
  // slides along its wall and does not leave it.
  await expect.poll(async () => (await plan())[0]).toEqual(['55,35']);

  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+g');
  await page.keyboard.press('Control+d');
  await expect.poll(async () => (await plan())[0]).toHaveLength(2);
  await expect.poll(() => page.locator('[data-testid=canvas] .walls').count()).toBe(2);

  await page.evaluate(() => {
    const master = __qv.STENCILS.flatMap(stencil => stencil.masters).find(({ id }) => id === 'uml.class')!;
    __qv.dropMaster(master, { x: 8, y: 3 });
  });
  await hand.doubleClick([8, 2.8]);
  await page.keyboard.type('- number : int');
  await page.keyboard.press('Control+Enter');
  await page.keyboard.type('- date : Date');
  await editor.answer(join(editor.folder, 'flat.orvandel'));
  await page.keyboard.press('Control+s');
  // Saving must leave the focus in the row being edited, because the next keys go wherever the
  // focus is and have to turn Date into DateTime.
  await page.waitForFunction(
    () => __qv.store.filePath !== null && !__qv.store.dirty && document.activeElement?.matches('.uml-row'),
  );
  await page.keyboard.type('Time');
  await page.keyboard.press('Enter');
  const typed = await page.evaluate(() => __qv.store.primary!.sol!.uml!.attrs);
  expect(typed).toContain('- date : DateTime');
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  const attributes = await page.evaluate(() => __qv.store.primary!.sol!.uml!.attrs);
  expect(attributes).toEqual(expect.arrayContaining(['- number : int']));
  expect(attributes).not.toContain('- date : Date');
});
