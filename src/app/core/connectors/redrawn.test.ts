/*
 * Checks that an edit to a page reroutes a connector only where it has to. A shared drawing is
 * given two hand-set routes that a fresh routing would not yield, so any needless rerouting shows
 * up as a difference. The tests then group, dissolve, number, annotate or add a background shape
 * through `edit`, and compare the page points before and after. `page` is the yardstick for most
 * of them, so an edit must leave `doc` itself unchanged.
 */
import { expect, test } from 'vitest';
import { pageRoutePoints } from '../model/bounds.ts';
import { groupShapes, ungroupShapes } from '../pages/group.ts';
import { rotateShapes } from '../pages/turn.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';
import type { Page } from '../types/index.ts';

/** Connectors that run as nobody would lay them now. */
const doc = drawing({ a: box(2, 2), b: box(6, 2), c: box(9, 2), ab: line('a', 'b'), bc: line('b', 'c') });
const [page] = doc.pages;
for (const [id, from, to] of [
  ['ab', 2.5, 5.5],
  ['bc', 6.5, 8.5],
] as const) {
  // For `ab` this gives (2.5,2), (2.9,2), (2.9,3), (5.5,3): a step down 0.4 after the start. Ends
  // and size are set along with the route so that they agree with it.
  const route = [from, from + 0.4, from + 0.4, to].map((x, i) => ({ x, y: [2, 2, 3, 3][i]! }));
  Object.assign(page!.shapes[id]!, { route, begin: route[0], end: route[3], x: from, y: 2, w: to - from, h: 1 });
}

/**
 * Page coordinates make a connector inside a group comparable with one outside; six decimals
 * absorb rounding from the conversion.
 */
const ways = (on: Page) =>
  ['ab', 'bc'].map(id => pageRoutePoints(on, on.shapes[id]!).map(({ x, y }) => [x.toFixed(6), y.toFixed(6)].join()));

test('connectors stay as they run when shapes are grouped, and when the group is dissolved again', () => {
  const grouped = edit(doc, (draft, on) => void groupShapes(draft, on, ['a', 'b', 'ab']));
  expect(ways(grouped)).toEqual(ways(page!));
  const [group] = grouped.root;
  // `edit` hands back a page, so it is put into a document again before the next edit.
  const apart = edit({ ...doc, pages: [grouped] }, (_, on) => void ungroupShapes(on, [group!]));
  expect(ways(apart)).toEqual(ways(page!));
  // The counter-check: turning the group must change the points, or the equalities above would
  // prove little.
  const turned = edit({ ...doc, pages: [grouped] }, (_, on) => rotateShapes(on, [group!], 90));
  expect(ways(turned)).not.toEqual(ways(page!));
});

test('a connector between shapes stays there when they are grouped, and when the group is dissolved again', () => {
  const start = drawing({
    a: box(2, 3),
    b: box(6, 3),
    above: box(4, 1),
    below: box(4, 5),
    through: line('above', 'below'),
  });
  const route = start.pages[0]!.shapes.through!.route;
  const grouped = edit(start, (draft, on) => void groupShapes(draft, on, ['a', 'b']));
  // `through` is not in the group, so its raw route can be compared directly.
  expect(grouped.shapes.through!.route).toEqual(route);
  const group = grouped.root.find(id => grouped.shapes[id]!.children)!;
  const apart = edit({ ...start, pages: [grouped] }, (_, on) => void ungroupShapes(on, [group]));
  expect(apart.shapes.through!.route).toEqual(route);
});

test('connectors stay as they run when their shapes are numbered', () => {
  const numbered = edit(doc, (_, on) => {
    for (const [i, id] of ['a', 'b', 'c'].entries())
      Object.assign(on.shapes[id]!, { text: { paras: [{ runs: [{ t: `${i}` }] }] }, sol: { numbered: `${i}` } });
  });
  expect(ways(numbered)).toEqual(ways(page!));
});

test('connectors stay as they run when their texts are moved, and when a diagram type notes something in them', () => {
  const noted = edit(doc, (_, on) => {
    on.shapes.ab!.sol = { dvConn: true };
    on.shapes.bc!.conn!.textPos = 0.3;
  });
  expect(ways(noted)).toEqual(ways(page!));
});

test('a new phase behind connectors leaves them as they run, but for one that its line would hide', () => {
  const withPhase = (w: number) =>
    edit(doc, (_, on) => {
      // With x at half of w the left edge lies at 0 and the right edge at w.
      on.shapes.phase = { ...page!.shapes.a!, id: 'phase', x: w / 2, y: 2.5, w, h: 5, sol: { cff: 'phase', dir: 'h' } };
      on.root.unshift('phase');
    });
  // An edge at 7.8 merely crosses the last leg of `bc`, which runs from 6.9 to 8.5.
  expect(ways(withPhase(7.8))).toEqual(ways(page!));
  // An edge at 6.9 falls exactly on the upright leg of `bc`, so that one has to move.
  expect(ways(withPhase(6.9))[1]).not.toBe(ways(page!)[1]);
});
