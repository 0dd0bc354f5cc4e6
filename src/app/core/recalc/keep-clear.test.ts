/*
 * Nudges a shape 0.2 sideways and checks that its connector still turns at the same height, first
 * on the route that the drawing gives it, then on one set by hand.
 */
import { expect, test } from 'vitest';
import { moveShapes } from '../pages/move.ts';
import { makeRoute } from '../routing/route.ts';
import { box, drawing, line } from '../testing/drawing.ts';
import { edit } from '../testing/edit.ts';

test('a line between two rows turns where it did when its shape is nudged, whatever stands near by', () => {
  const shapes = { a: box(2, 1, 1, 0.6), b: box(2.8, 5, 1, 0.6), beside: box(4.75, 4.75, 1, 0.6) };
  const doc = drawing({ ...shapes, ab: line('a', 'b') });
  const turnOf = ({ route }: { route?: readonly { y: number }[] }) => route![1]!.y;
  const moved = edit(doc, (_, page) => moveShapes(page, ['a'], 0.2, 0));
  expect(turnOf(moved.shapes.ab!)).toBeCloseTo(turnOf(doc.pages[0]!.shapes.ab!), 6);
});

test('a line turns where it did also when its end goes back to the middle of the nudged shape', () => {
  const doc = drawing({ a: box(8, 1, 1, 0.6), b: box(8.5, 5, 1, 0.6), ba: line('b', 'a') });
  // The way starts on the upper edge of b, 5 - 0.6 / 2 = 4.7, but at x 8.2 instead of its middle,
  // 8.5. The leg across lies at 2.2, which must outlast the nudge.
  const way = [
    { x: 8.2, y: 4.7 },
    { x: 8.2, y: 2.2 },
    { x: 8, y: 2.2 },
    { x: 8, y: 1.3 },
  ];
  Object.assign(doc.pages[0]!.shapes.ba!, makeRoute(way));
  const { route } = edit(doc, (_, page) => moveShapes(page, ['b'], 0.2, 0)).shapes.ba!;
  expect(route).toHaveLength(4);
  expect(route![1]!.y).toBeCloseTo(2.2, 6);
});
