/*
 * Checks through whole edits which bends a line holds on to when a shape at one of its ends moves
 * or gets another outline. In the first two tests the old turn has to survive a sideways nudge; in
 * the last two the old way no longer fits and has to go. Where the starting way matters, it is
 * written over the laid one before the edit.
 */
import { expect, test } from 'vitest';
import { distanceToPolyline } from '../../geometry/polyline.ts';
import { moveShapes } from '../../pages/move.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import { edit } from '../../testing/edit.ts';
import { makeRoute } from '../route/route.ts';

test('a line between two rows turns where it did when its shape is nudged, whatever stands near by', () => {
  const shapes = { a: box(2, 1, 1, 0.6), b: box(2.8, 5, 1, 0.6), beside: box(4.75, 4.75, 1, 0.6) };
  const doc = drawing({ ...shapes, ab: line('a', 'b') });
  const turnOf = ({ route }: { route?: readonly { y: number }[] }) => route![1]!.y;
  const moved = edit(doc, (_, page) => moveShapes(page, ['a'], 0.2, 0));
  expect(turnOf(moved.shapes.ab!)).toBeCloseTo(turnOf(doc.pages[0]!.shapes.ab!), 6);
});

test('a line turns where it did also when its end goes back to the middle of the nudged shape', () => {
  const doc = drawing({ a: box(8, 1, 1, 0.6), b: box(8.5, 5, 1, 0.6), ba: line('b', 'a') });
  // The line leaves 0.3 left of the middle of its shape and turns at 2.2. Halfway between the
  // edges at 4.7 and 1.3 would be 3, so a turn that stays at 2.2 comes from the old way.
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

test('a pipe does not keep bends that lead along the edge of its pump now, over the nozzle of another pipe', () => {
  const pin = (x: number, y: number, dir: { x: number; y: number }) => ({ x, y, dir });
  const left = pin(0, 0.5, { x: -1, y: 0 });
  const pipe = (from: string, to: string, point: number) => line({ shape: from, point: 0 }, { shape: to, point });
  const doc = drawing({
    valve: box(8.25, 6, 0.4, 0.24, { conns: [left] }),
    pump: box(7, 6.75, 0.5, 0.5, { conns: [pin(0.5, 0, { x: 0, y: -1 }), left] }),
    next: box(9.5, 5, 0.4, 0.24, { conns: [left] }),
    into: pipe('valve', 'pump', 1),
    out: pipe('pump', 'next', 0),
  });
  // This takes the valve's pin from y = 6 to 6.5, level with the top edge of the pump. A first leg
  // kept level would then run over the nozzle at (7, 6.5).
  const { route } = edit(doc, (_, page) => moveShapes(page, ['valve'], 0, 0.5)).shapes.into!;
  expect(distanceToPolyline({ x: 7, y: 6.5 }, route!)).toBeGreaterThan(0.04);
});

test('a line ends on the new outline of its shape, not where the old one was', () => {
  const geom = (p: string) => ({ t: 'preset' as const, p });
  const shapes = { a: box(2, 2), b: box(5, 2, 1, 1, { geom: geom('diagStripe') }), post: line([3.5, 0.5], [3.5, 2.3]) };
  const doc = drawing({ ...shapes, ab: line('a', 'b') });
  const way = [
    { x: 2, y: 2.375 },
    { x: 2, y: 2.6 },
    { x: 4.3, y: 2.6 },
    { x: 4.3, y: 2.25 },
    { x: 4.5, y: 2.25 },
  ];
  // The old end at (4.5, 2.25) lies on the left edge of the box, between two tips of the sun. Size
  // and stance stay the same, so only the new outline tells that this end can't be kept.
  Object.assign(doc.pages[0]!.shapes.ab!, makeRoute(way));
  const { end } = edit(doc, (_, page) => void Object.assign(page.shapes.b!, { geom: geom('sun') })).shapes.ab!;
  // The tips of its rays.
  expect([`${end!.x} ${end!.y}`]).toEqual([expect.stringMatching(/^(4.5 2|5 2.5|5 1.5|5.5 2)$/)]);
});
