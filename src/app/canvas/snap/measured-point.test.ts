import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { snapFull } from './snap-point.ts';

const circle = (more: Partial<Shape> = {}): Partial<Shape> => ({ geom: { t: 'preset', p: 'ellipse' }, ...more });

/** Where the end of a dimension goes, with a reach of a tenth of an inch. */
const measured = (doc: Doc, x: number, y: number, axis?: 'x' | 'y') => {
  store.setDoc(doc);
  store.zoom = 1;
  const { p } = snapFull(store.docPage, { x, y }, { measures: { axis, from: { x: 20, y: 20 } } });
  return [p.x, p.y].map(value => Number(value.toFixed(4)));
};

test('the ends of dimensions go to the faces of walls, whatever stands there or in line with them', () => {
  const wall: Partial<Shape> = { sol: { wall: { t: 0.1 } } };
  const doc = drawing({
    room: box(5, 5, 6, 4, { sol: { wallRoom: { t: 0.1 } } }),
    between: line([5, 3], [5, 7], wall),
    shelf: box(2.32, 4, 0.5, 1),
    // In another room, a little off the face.
    stranger: box(2.57, 1.5, 1, 0.5),
  });
  const places = [
    ['inside a face', 2.08, 5.5, 'x', 2.05],
    ['between a face and a shelf that stands off the wall', 2.065, 3.53, 'x', 2.05],
    ['at the corner of two walls', 4.93, 3.08, 'x', 4.95],
    ['at the shelf where no wall is near', 2.54, 4.2, 'x', 2.57],
  ] as const;
  for (const [where, x, y, axis, at] of places) expect(measured(doc, x, y, axis)[0], where).toBe(at);
  // From point to point a corner inside or outside is meant.
  expect([measured(doc, 4.93, 3.08), measured(doc, 1.97, 2.93)]).toEqual([
    [4.95, 3.05],
    [1.95, 2.95],
  ]);
});

test('the ends of dimensions go to the corners, edges and middles of parts', () => {
  const doc = drawing({
    plate: box(4, 3, 6, 4),
    small: box(2.5, 2.5, 0.12, 0.12, circle()),
    large: box(5, 3, 1, 1, circle()),
    rounded: box(12, 3, 6, 4, { geom: { t: 'preset', p: 'roundRect' } }),
  });
  expect(
    [
      [2.51, 2.51],
      [2.565, 2.5],
      [4.98, 3.02],
      [1.04, 1.01],
      [1.03, 4.4],
      [3.97, 5.02],
      [9.03, 1.02],
      [9.02, 1.9],
      [9.69, 1.64],
    ].map(([x, y]) => measured(doc, x!, y!)),
  ).toEqual([
    [2.5, 2.5],
    [2.56, 2.5],
    [5, 3],
    [1, 1],
    [1, 4.4],
    [4, 5],
    [9, 1],
    [9, 1.9],
    [9.6667, 1.6667],
  ]);
  // Any other place on a circle is as far from its middle.
  const [x, y] = measured(doc, 5.36, 3.34);
  expect(Math.hypot(x! - 5, y! - 3)).toBeCloseTo(0.5, 4);
});
