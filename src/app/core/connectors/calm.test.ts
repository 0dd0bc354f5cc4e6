/*
 * Gives a connector a way laid by hand, makes an edit that doesn't move the connector itself, and
 * checks how much of that way is left. The way has to replace the drawn route before the edit, as
 * the router compares with the page as it was then. The first test goes through the store's
 * preview and commit, the others through a plain edit.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { deleteShapes } from '../pages/delete.ts';
import { moveShapes } from '../pages/move.ts';
import { EditorStore } from '../store/store.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import { makeRoute } from './route/route.ts';

// `reserve` is no end of `no`, so both ends of that line count as still and its old way is weighed
// unchanged.
test('a connector keeps a way that is nearly as good while a shape beside it is nudged', () => {
  const doc = drawing({
    check: box(7.6, 1),
    ok: box(9.6, 1),
    reserve: box(9.6, 2.8),
    ask: box(7.6, 2.8),
    checked: line('check', 'ok'),
    yes: line('ok', 'reserve', { text: textOf('Yes') }),
    no: line('ok', 'ask', { text: textOf('No') }),
    paid: line('ask', 'reserve'),
  });
  const places = [
    [10.1, 1],
    [10.3, 1],
    [10.3, 1.9],
    [7.6, 1.9],
    [7.6, 2.425],
  ];
  const way = makeRoute(places.map(([x, y]) => ({ x: x!, y: y! })));
  Object.assign(doc.pages[0]!.shapes.no!, way);
  const store = new EditorStore();
  store.setDoc(doc);
  store.preview((_, page) => moveShapes(page, ['reserve'], 0, 0.08));
  store.commitPreview('Move');
  expect(store.docPage.shapes.no!.route).toEqual(way.route);
});

// From the left side of `a` to the top of `b` is 1.8 + 1.525 inches, and from its bottom to the
// right side of `b` 1.525 + 1.8, with one bend either way.
test('of two equally good ways a connector keeps the one that it has when its shape is nudged', () => {
  const doc = drawing({ a: box(8.5, 4.8), b: box(6.2, 6.7), ab: line('a', 'b') });
  const places = [
    [8, 4.8],
    [6.2, 4.8],
    [6.2, 6.325],
  ];
  const way = makeRoute(places.map(([x, y]) => ({ x: x!, y: y! })));
  Object.assign(doc.pages[0]!.shapes.ab!, way);
  const { ab } = edit(doc, (_, page) => moveShapes(page, ['a'], 0.1, 0)).shapes;
  // Only the heights are compared, since the first point goes along with `a` from x 8 to 8.1.
  expect(ab!.route!.map(({ y }) => y)).toEqual(way.route.map(({ y }) => y));
});

// The way runs above the columns at 0.6, while their tops are at 1.225. Without `ship` there is
// new room at the left of `carrier`, which alone is no reason to move.
test('a connector that runs clear of all others stays there when a shape beside its own is deleted', () => {
  const columns = [3.2, 4.8, 6.4].flatMap((x, i) => [
    [`top${i}`, box(x, 1.6)],
    [`low${i}`, box(x, 5.2)],
    [`down${i}`, line(`top${i}`, `low${i}`)],
  ]);
  const ends = { customer: box(1.35, 1.6), ship: box(8, 5.2), carrier: box(9.5, 5.2) };
  const doc = drawing({
    ...Object.fromEntries(columns),
    ...ends,
    parcel: line('ship', 'carrier'),
    goods: line('carrier', 'customer'),
  });
  const places = [
    [10, 5.2],
    [10.3, 5.2],
    [10.3, 0.6],
    [1.35, 0.6],
    [1.35, 1.225],
  ];
  const way = makeRoute(places.map(([x, y]) => ({ x: x!, y: y! })));
  Object.assign(doc.pages[0]!.shapes.goods!, way);
  expect(edit(doc, (_, page) => deleteShapes(page, ['ship'])).shapes.goods!.route).toEqual(way.route);
});

// The way is 0.205 + 0.9 + 3.58 + 1.5 = 6.185 inches long, where one from the left side of `meet`
// needs 4.9. Half of such a saving doesn't count, and a line that nobody touched has to gain more
// besides.
test('a connector that nobody touched does not take the place of a deleted step only because that is shorter', () => {
  const column = { shop: box(8.5, 1.25), call: box(8.5, 2.75), meet: box(8.5, 4.25) };
  const doc = drawing({ ...column, refused: box(5.6, 1.25), plan: box(5.6, 2.75), no: line('meet', 'refused') });
  const places = [
    [8.5, 4.625],
    [8.5, 4.83],
    [7.6, 4.83],
    [7.6, 1.25],
    [6.1, 1.25],
  ];
  const way = makeRoute(places.map(([x, y]) => ({ x: x!, y: y! })));
  Object.assign(doc.pages[0]!.shapes.no!, way);
  expect(edit(doc, (_, page) => deleteShapes(page, ['call'])).shapes.no!.route).toEqual(way.route);
});

test('a connector that nobody touched runs round a shape that grows into its way, not another way across others', () => {
  const column = { top: box(8, 1), middle: box(8, 3), low: box(8, 5) };
  const doc = drawing({
    ...column,
    ask: box(7, 7),
    start: box(4, 3),
    yes: line('ask', 'top'),
    on: line('start', 'middle'),
  });
  const places = [
    [7.5, 7],
    [8.8, 7],
    [8.8, 1],
    [8.5, 1],
  ];
  Object.assign(doc.pages[0]!.shapes.yes!, makeRoute(places.map(([x, y]) => ({ x: x!, y: y! }))));
  // `middle` now reaches from 7.5 to 9, over the leg at 8.8. Its left edge stays, and with it the
  // line from `start` that a way on that side would cross.
  const { yes } = edit(doc, (_, page) => Object.assign(page.shapes.middle!, { x: 8.25, w: 1.5 })).shapes;
  // The leg moves just past the new edge, 9 + 0.12, and both ends stay.
  expect(yes!.route!.map(({ x }) => x)).toEqual([7.5, 9.12, 9.12, 8.5]);
});
