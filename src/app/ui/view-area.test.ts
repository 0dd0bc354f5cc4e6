/*
 * Checks where new shapes are put when nobody has chosen a place. Each test sets up the shared
 * store with a drawing whose page just fills the view, asks for places and compares the results.
 * Places depend on what is on the page, on the selection and on the scroll position, so the order
 * of the calls matters: an edit or a scroll changes what the next call gives.
 */
import { expect, test } from 'vitest';
import { rectInside, rectsIntersect } from '../core/geometry/rect.ts';
import { keptBounds } from '../core/model/bounds.ts';
import { store } from '../core/store/store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import type { Doc, Rect } from '../core/types/index.ts';
import { setViewport, visibleRect } from '../core/view/viewport.ts';
import { clearOfOthers, freePlace, pageInSight, viewCenter } from './view-area.ts';

function show(doc: Doc): void {
  // At zoom 1 this shows 11 by 8.5 inches, 96 pixels to the inch, so the middle of the view is
  // that of the page: 5.5, 4.25.
  setViewport(1056, 816);
  store.setDoc(doc);
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
}

/** Places boxes one after the other where the program would; gives them as they lie then. */
function place(count: number, w: number, h: number): Rect[] {
  // Each box is put on the page before the next place is asked for, or all would get the same one.
  // `freePlace` gives a centre, and the tests compare top-left corners.
  return Array.from({ length: count }, (_, i) => {
    const at = freePlace({ w, h });
    store.exec('Drop', (_, page) => {
      page.shapes[`n${i}`] = box(at.x, at.y, w, h)(`n${i}`, page);
      page.root.push(`n${i}`);
    });
    return { x: at.x - w / 2, y: at.y - h / 2, w, h };
  });
}

test('steps that are placed one after the other read from top to bottom, column by column', () => {
  show(drawing({}, { w: 11, h: 8.5 }));
  const [first, ...others] = place(6, 1, 0.75).map(({ x, y }) => [x, y]);
  expect(first).toEqual([5, 3.875]);
  // Rows are 0.75 + 0.5 = 1.25 apart. A fourth would end at 8.375, a mere 0.125 above the page's
  // edge, so a new column starts at 5 + 1 + 0.5 = 6.5.
  expect(others).toEqual([
    [5, 5.125],
    [5, 6.375],
    [6.5, 3.875],
    [6.5, 5.125],
    [6.5, 6.375],
  ]);
});

test('in a container that is too low for a second row they follow each other to the right', () => {
  // The lane reaches from 4.25 to 5.75. A box at 4.475 ends at 5.225, and the 0.525 left below it
  // is too little for another.
  const lane = box(5.5, 5, 9, 1.5, { cont: { kind: 'container', members: [], autoResize: 'none' } });
  show(drawing({ lane }, { w: 11, h: 8.5 }));
  expect(place(3, 1, 0.75).map(({ x, y }) => [x, y])).toEqual([
    [5, 4.475],
    [6.5, 4.475],
    [8, 4.475],
  ]);
});

test('a container that is selected takes in what is placed next, and others follow each other there', () => {
  const lane = (y: number) => box(5.5, y, 9, 1.5, { cont: { kind: 'swimlane', members: [], heading: 'left' } });
  show(drawing({ upper: lane(3.5), lower: lane(5) }, { w: 11, h: 8.5 }));
  store.select(['upper']);
  const steps = place(3, 1, 0.75);
  expect(steps[0]!.x).toBeLessThan(2);
  for (const [i, step] of steps.entries()) {
    // The lane spans x 1 to 10 and y 2.75 to 4.25; its first 0.3 inches hold the heading, which
    // steps must leave free.
    expect(rectInside(step, { x: 1.3, y: 2.75, w: 8.7, h: 1.5 })).toBe(true);
    expect(step.x).toBeGreaterThan(steps[i - 1] ? steps[i - 1]!.x + 1 : 0);
  }
  // A lane has no place in another one.
  const { y } = freePlace({ w: 1, h: 0.75, cont: {} });
  // For a master with `cont` the selection does not count and lanes are obstacles, so it lands
  // below the lower one, which ends at 5 + 0.75 = 5.75.
  expect(y).toBeGreaterThan(5.75);
});

test('new boxes hide nothing: they fill the view and the page, and then lie beside it, where the view follows', () => {
  // The floor covers the whole view and is no container, so it does not count as an obstacle.
  const floor = box(5.5, 4.25, 11, 8.5);
  const room = box(5.5, 4.25, 7, 5, { cont: { kind: 'container', members: [], autoResize: 'none' } });
  show(drawing({ floor, room, far: box(1, 1) }, { w: 11, h: 8.5 }));
  const boxes = place(40, 1.5, 1);
  const overlaps = boxes.filter((one, i) => boxes.slice(0, i).some(other => rectsIntersect(one, other)));
  expect(overlaps).toEqual([]);
  expect(rectInside(boxes.at(-1)!, visibleRect())).toBe(true);
});

test('pictures lie on the page in view, over others where there is no room, and what is seen ends with the page', () => {
  show(drawing({ photo: box(5.5, 4.25, 8.8, 6.8) }, { w: 11, h: 8.5 }));
  expect(freePlace({ w: 3, h: 2 }, true)).toEqual({ x: 5.5, y: 4.25 });
  expect(freePlace({ w: 3, h: 2 }).x).toBeGreaterThan(11);
  store.exec('Photo', (_, page) => {
    page.shapes.photo!.image = { asset: 'photo' };
  });
  // The place beside the page was out of sight and has been scrolled to, so the view goes back
  // first.
  store.scroll = { x: 0, y: 0 };
  expect(freePlace({ w: 3, h: 2 })).toEqual({ x: 5.5, y: 4.25 });
  store.scroll = { x: 5, y: -3 };
  // The view's middle is now 10.5, 1.25. A picture of 4 by 3 there would stick out at the right
  // and the top, so its corner is held at 7, 0.
  expect(freePlace({ w: 4, h: 3 }, true)).toEqual({ x: 9, y: 1.5 });
  expect(pageInSight()).toEqual({ x: 5, y: 0, w: 6, h: 5.5 });
});

test('what an edit puts in the middle of the view steps aside from what is there', () => {
  show(drawing({ there: box(5.5, 4.25, 3, 1) }, { w: 11, h: 8.5 }));
  const { x, y } = viewCenter();
  store.exec('Insert', (_, page) => {
    page.shapes.a = box(x - 1, y, 2, 1)('a', page);
    page.shapes.b = box(x + 1, y, 2, 1)('b', page);
    page.root.push('a', 'b');
    return clearOfOthers(page, ['a', 'b']);
  });
  const { there, a, b } = store.docPage.shapes;
  // Both move by the same distance, so the edit keeps its own arrangement.
  expect([b!.x - a!.x, b!.y - a!.y]).toEqual([2, 0]);
  for (const added of [a!, b!]) {
    expect(rectsIntersect(keptBounds(store.docPage, added), keptBounds(store.docPage, there!))).toBe(false);
  }
});

test('what stays in sight comes as near to the middle as others leave room', () => {
  show(drawing({ a: box(5.5, 4.25, 2, 1) }, { w: 11, h: 8.5 }));
  const { x, y } = freePlace({ w: 2, h: 0.5 }, true);
  // Either side will do. With 0 digits `closeTo` allows a difference below 0.5; boxes that just
  // touch have their centres 0.5 + 0.25 = 0.75 apart.
  expect([x, Math.abs(y - 4.25)]).toEqual([5.5, expect.closeTo(0.9, 0)]);
});
