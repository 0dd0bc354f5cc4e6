/*
 * Builds small drawings of boxes and connectors, changes them with `edit`, and checks which
 * connectors take another way and which keep theirs. A box is given by its centre and is 1 by 0.75
 * inches unless it says otherwise, and the expected coordinates follow from that. Where a test
 * needs a route that the router would not lay, it writes that into the document before the edit
 * under test. Some tests fill `slots`, which all tests here share, and empty them again when they
 * finish.
 */
import { expect, onTestFinished, test } from 'vitest';
import { runsThrough } from '../geometry/polyline.ts';
import { inflateRect } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { moveShapes } from '../pages/move.ts';
import { slots } from '../slots.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Conn, Page, Shape } from '../types/index.ts';
import { update } from '../update.ts';
import { routeHitsObstacle } from './route/ortho.ts';
import { makeRoute } from './route/route.ts';

// The last row puts the centre of `c` at 1.375, so that it reaches from 1 to 1.75 and only its
// edge lies on the line at y 1.
test.each<[string, string[], number]>([
  ['on the page', [], 1],
  ['in a group', ['a', 'b', 'c', 'l'], 1],
  ['with its edge', [], 1.375],
])('a connector makes way for a shape that is moved onto it %s', (_, members, y) => {
  const shapes = { a: box(1, 1), b: box(7, 1), c: box(4, 4), l: line('a', 'b') };
  // The group is 8 by 6 around (4, 3), so its corner is at the page's origin and its members keep
  // the same numbers as on the page.
  const doc = drawing({ ...shapes, ...(members.length > 0 && { g: group(4, 3, 8, 6, members) }) });
  const page = edit(doc, (_, { shapes }) => {
    shapes.c!.y = y;
  });
  const { c, l } = page.shapes;
  // Route and bounds are both taken in page coordinates, or the grouped case would compare
  // different frames. The margin of 0.03 also rules out a way that just touches the shape.
  expect(routeHitsObstacle(pageRoutePoints(page, l!), [inflateRect(shapeBounds(page, c!), 0.03)])).toBe(false);
});

test('lines stay as they are when somebody draws by hand over them, and when that goes', () => {
  const doc = drawing({ a: box(1, 1), b: box(7, 4), l: line('a', 'b') });
  const ring = box(4, 2.5, 4, 2, { sol: { ink: { pen: 'red', pts: [] } } });
  // `box` gives a function that makes the shape for an id and a page; the id has to go into `root`
  // as well.
  const marked = edit(doc, (_, page) => {
    page.shapes.ring = ring('ring', page);
    page.root.push('ring');
  });
  const again = edit({ ...doc, pages: [marked] }, (_, { shapes }) => {
    shapes.ring!.x = 12;
  });
  expect([marked.shapes.l, again.shapes.l]).toEqual([doc.pages[0]!.shapes.l, doc.pages[0]!.shapes.l]);
});

test('a connector stays as it runs when a phase behind it goes, and shortens when that freed its way', () => {
  const phase = (y: number) => box(4, y, 7, 5, { sol: { cff: 'phase', dir: 'h' } });
  // This way is 1.125 + 6 + 1.125 = 8.25 long where its ends are 6 apart, so it counts as a detour
  // although it has only four points.
  const way = [
    { x: 1, y: 3.375 },
    { x: 1, y: 4.5 },
    { x: 7, y: 4.5 },
    { x: 7, y: 3.375 },
  ];
  const routeAfter = (y: number) => {
    const doc = drawing({ a: box(1, 3), b: box(7, 3), l: line('a', 'b'), phase: phase(y) });
    // `makeRoute` also gives the ends and the frame that belong to the points, so the line stays
    // consistent with its new route.
    Object.assign(doc.pages[0]!.shapes.l!, makeRoute(way));
    const page = edit(doc, (_, page) => {
      delete page.shapes.phase;
      page.root = page.root.filter(id => id !== 'phase');
    });
    return page.shapes.l!.route;
  };
  // At y 3 the phase reaches from 0.5 to 5.5, around both shapes and the whole way. At y 7 it
  // begins at 4.5, just where the long leg runs.
  expect(routeAfter(3)).toEqual(way);
  expect(routeAfter(7)).toHaveLength(2);
});

test('a rail stays straight when a part comes near, and so keeps the wires that end on it', () => {
  const conn = { route: 'rightAngle', dynamic: true } as const;
  const doc = drawing({ a: box(4, 2), rail: line([1, 1], [1, 6], { conn }), rung: line([1, 2], 'a'), c: box(4, 4) });
  // At 1.45 the box reaches from 0.95 to 1.95 and so covers the rail at x 1. The rail is spared
  // because it is glued to nothing and has two points.
  const { rail } = edit(doc, (_, { shapes }) => {
    shapes.c!.x = 1.45;
  }).shapes;
  expect(rail!.route).toHaveLength(2);
});

test('a connector goes round the name of another shape, also of one that is moved there', () => {
  // With `c` at y 1.5 the name lies between 1.9 and 2.1, across the straight way at y 2, while the
  // box ends at 1.875. Only the name can force the connector aside.
  const nameOf = ({ x, y }: Shape) => ({ x: x - 0.4, y: y + 0.4, w: 0.8, h: 0.2 });
  slots.besideBounds = (_, __, shape) => (shape.id === 'c' ? nameOf(shape) : null);
  // Runs after a failed test too, so that the names don't reach the tests that follow.
  onTestFinished(() => {
    delete slots.besideBounds;
  });
  const isStruck = ({ shapes }: Page) => routeHitsObstacle(shapes.l!.route!, [nameOf(shapes.c!)]);
  const doc = drawing({ a: box(1, 2), b: box(7, 2), c: box(4, 1.5), l: line('a', 'b') });
  expect(isStruck(doc.pages[0]!)).toBe(false);
  const apart = drawing({ a: box(1, 2), b: box(7, 2), c: box(4, 5), l: line('a', 'b') });
  const page = edit(apart, (_, { shapes }) => {
    shapes.c!.y = 1.5;
  });
  expect(isStruck(page)).toBe(false);
});

test('texts that fill the gaps between shapes send no connector through a shape', () => {
  // Across all of the page: nothing leads round them.
  slots.besideBounds = (_, __, { id, y }) => (id === 'c' ? { x: -20, y: y + 0.45, w: 60, h: 0.2 } : null);
  onTestFinished(() => {
    delete slots.besideBounds;
  });
  const doc = drawing({ a: box(4, 1), c: box(4, 3, 2, 0.75), b: box(4, 5), l: line('a', 'b') });
  const { c, l } = doc.pages[0]!.shapes;
  // Every way from `a` to `b` has to cross the text below `c`, so only the shape itself is
  // checked.
  expect(routeHitsObstacle(l!.route!, [shapeBounds(doc.pages[0]!, c!)])).toBe(false);
});

test('a connector leaves elsewhere when its shape shows data where it ran', () => {
  const dataOf = ({ x, y }: Shape) => ({ x: x - 0.6, y: y + 0.4, w: 1.2, h: 0.3 });
  slots.dataBoxes = (doc, _, shape) => (doc.dataGraphics[shape.dg ?? '']?.items.length ? [dataOf(shape)] : []);
  onTestFinished(() => {
    delete slots.dataBoxes;
  });
  const doc = drawing({ a: box(4, 1, 1, 0.75, { dg: 'g' }), b: box(4, 4), l: line('a', 'b') });
  // A data graphic without items gives no boxes, so the connector starts out straight. The edit
  // then adds an item and touches no shape.
  const bare = update(doc, doc => void Object.assign(doc.dataGraphics, { g: { id: 'g', name: 'G', items: [] } }));
  const { shapes } = edit(bare, ({ dataGraphics }) => {
    dataGraphics.g!.items.push({ id: 'i', kind: 'text', field: 'IP' });
  });
  expect(bare.pages[0]!.shapes.l!.route).toHaveLength(2);
  expect(routeHitsObstacle(shapes.l!.route!, [dataOf(shapes.a!)])).toBe(false);
});

test('a way shaped by hand or by a layout goes round a shape that is put onto it, and not round one that it led through', () => {
  const way = [
    { x: 1.5, y: 1 },
    { x: 3, y: 1 },
    { x: 3, y: 5 },
    { x: 4.5, y: 5 },
  ];
  // Route and bends get copies of their own, so that a change to one reaches neither the other nor
  // `way`.
  const shape = (page: Page) => {
    page.shapes.l!.route = structuredClone(way);
    page.shapes.l!.conn!.manual = structuredClone(way);
  };
  const ends = [
    { shape: 'a', point: 3 },
    { shape: 'b', point: 1 },
  ] as const;
  const doc = update(drawing({ a: box(1, 1), b: box(5, 5), c: box(8, 3), l: line(...ends) }), doc =>
    shape(doc.pages[0]!),
  );
  expect(edit(doc, (_, page) => moveShapes(page, ['c'], -5, 0)).shapes.l!.route).not.toEqual(way);
  // Here `c` covers the upright at x 3 before the edit begins. Moved to 3.1 it still does, so it
  // is not newly in the way and the bends stay.
  const through = update(doc, doc => {
    doc.pages[0]!.shapes.c!.x = 3;
  });
  expect(edit(through, (_, page) => moveShapes(page, ['c'], 0.1, 0)).shapes.l!.route).toEqual(way);
});

test('a connector that was saved without a route lets shapes near it move', () => {
  const doc = drawing({ a: box(1, 1), b: box(7, 1), c: box(4, 1.2), l: line('a', 'b') });
  // An empty route has no first or last point and no legs, which the search for lines near a moved
  // shape has to bear.
  const saved = update(doc, ({ pages }) => {
    pages[0]!.shapes.l!.route = [];
  });
  const page = edit(saved, (_, { shapes }) => {
    shapes.c!.y = 5;
  });
  expect(page.shapes.c!.y).toBe(5);
});

test('a connector runs into a note that follows its end', () => {
  const note = box(6, 1, 1.5, 0.5, { fx: { PinX: 'Sheet.3!EndX', PinY: 'Sheet.3!EndY' } });
  const doc = drawing({ s1: box(1, 1), s2: box(7, 1), s3: line('s1', 's2'), s4: note });
  const page = edit(doc, (_, { shapes }) => {
    shapes.s2!.x = 8;
  });
  const { s3, s4 } = page.shapes;
  // The left side of `s2` is now at 7.5, and the note comes to lie over the line's end there. Two
  // points mean that the line did not go round it.
  expect([s3!.route, s4]).toMatchObject([{ length: 2 }, { x: 7.5, y: 1 }]);
});

test('a line between rows runs beside others again when the copy that was put over its shape has been dragged away', () => {
  const rows = { conns: [0.25, 0.4].map(y => ({ x: 1, y, dir: { x: 1, y: 0 } })) };
  const doc = drawing({
    top: box(3, 1.5, 2.4, 1.5, rows),
    middle: box(3, 4, 2.4, 1.5, rows),
    bottom: box(3, 6.5, 2.4, 1.5, rows),
    a: line({ shape: 'top', point: 0 }, { shape: 'middle', point: 1 }),
    b: line({ shape: 'middle', point: 0 }, { shape: 'bottom', point: 1 }),
  });
  const first = doc.pages[0]!;
  const copied = edit(doc, (_, page) => {
    page.shapes.copy = box(3.25, 4.25, 2.4, 1.5)('copy', page);
    page.root.push('copy');
  });
  const { shapes } = edit({ ...doc, pages: [copied] }, (_, page) => moveShapes(page, ['copy'], 4, 4));
  // The second point of each route is its first corner, so this is the gap between the two upright
  // legs.
  const uprights = ({ a, b }: Page['shapes']) => Math.abs(a!.route![1]!.x - b!.route![1]!.x);
  expect([uprights(first.shapes), uprights(shapes)]).toEqual([0.1, 0.1].map(gap => expect.closeTo(gap)));
});

test('a slanted line goes round a shape that is moved onto it, not beside it, and runs as before when that has passed', () => {
  const state = (x: number, y: number) => box(x, y, 1.6, 0.9);
  const shapes = { a: state(3.8, 1), b: state(1.4, 4), c: state(1.4, 2.5) };
  const start = drawing({ ...shapes, ab: line('a', 'b', { conn: { route: 'straight', dynamic: true } as Conn }) });
  const straight = start.pages[0]!.shapes.ab!.route!;
  const page = edit(start, (_, page) => moveShapes(page, ['c'], 0.5, 0.25));
  const [c, way] = [shapeBounds(page, page.shapes.c!), page.shapes.ab!.route!];
  // Each leg is tested itself, since the bounds of a slanted one would also cover places that it
  // passes by.
  expect(way.slice(1).some((p, i) => runsThrough(way[i]!, p, c))).toBe(false);
  // Both steps start from where `c` stands in the line's way, at x 1.9: to 1.6 on one side and to
  // 4.6 on the other.
  for (const x of [-0.3, 2.7]) {
    const passed = edit({ ...start, pages: [page] }, (_, draft) => moveShapes(draft, ['c'], x, 0));
    expect(passed.shapes.ab!.route).toEqual(straight);
  }
});

test('a line that joins nothing stays as it was drawn when a shape comes onto it', () => {
  const drawn = line([1, 2], [7, 4], { conn: { route: 'rightAngle', dynamic: true } });
  const doc = drawing({ a: box(4, 1), drawn });
  // `toBe` asks for the same object: the line must not even be written again with equal values.
  expect(edit(doc, (_, page) => moveShapes(page, ['a'], 0, 1.2)).shapes.drawn).toBe(doc.pages[0]!.shapes.drawn);
});
