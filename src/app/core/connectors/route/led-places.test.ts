/*
 * Checks where a connector ends on figures whose connection points are corners or tips, or lie
 * under a part of the figure. A helper draws the figure, a small box aside of it and a line
 * between them, then reads the end from the finished page as parts of the figure's bounds. The
 * drawn triangle and the star are compared in page inches instead.
 */
import { expect, test } from 'vitest';
import { shapeBounds } from '../../model/frame.ts';
import { box, drawing, line } from '../../testing/drawing.ts';
import type { Segments, Shape } from '../../types/index.ts';

/** Where on its box, as parts of this, a line ends that comes to a built-in figure from aside of the middle of a side. */
function endAt(preset: string, [x, y]: [number, number], more: Partial<Shape> = {}, point?: number): number[] {
  const geom = { t: 'preset' as const, p: preset };
  // An id alone leaves the place free; a point number glues the line to that connection point.
  const end = point === undefined ? 'figure' : { shape: 'figure', point };
  const doc = drawing({
    figure: box(5, 5, 1, 1, { ...more, geom }),
    from: box(5 + x, 5 + y, 0.3, 0.3),
    line: line('from', end),
  });
  const page = doc.pages[0]!;
  const bounds = shapeBounds(page, page.shapes.figure!);
  const { x: endX, y: endY } = page.shapes.line!.end!;
  return [(endX - bounds.x) / bounds.w, (endY - bounds.y) / bounds.h].map(part => Math.round(part * 100) / 100);
}

const [ABOVE, RIGHT, BELOW] = [
  [0.6, -2],
  [2, 0.6],
  [-0.6, 2],
] as const satisfies [number, number][];

// For the homePlate, 0.32 of the width 1.4 is 0.45 inch: the middle of a bottom side 0.9 inch
// long, which ends where the tip begins.
test.each<[string, [number, number], [number, number], Partial<Shape>?]>([
  ['hexagon', [...ABOVE], [0.5, 0]],
  // Straight down it would meet the corner.
  ['hexagon', [0.25, -2], [0.5, 0]],
  ['hexagon', [...RIGHT], [1, 0.5]],
  ['hexagon', [...RIGHT], [1, 0.5], { angle: 90 }],
  ['octagon', [...RIGHT], [1, 0.5]],
  ['decagon', [...RIGHT], [1, 0.5]],
  ['triangle', [...BELOW], [0.5, 1]],
  ['triangle', [...ABOVE], [0.5, 0], { flipY: true }],
  ['homePlate', [...BELOW], [0.32, 1], { w: 1.4 }],
  ['flowChartDelay', [...ABOVE], [0.5, 0]],
  // Tips stay.
  ['rightArrow', [...BELOW], [0.5, 1]],
])('a line to a %s from %j ends in the middle of the side', (preset, from, end, more) => {
  expect(endAt(preset, from, more)).toEqual(end);
});

test('a line ends on the outline of a drawn triangle, not beside it', () => {
  const paths = [{ segs: [[0, 0.5, 0], [1, 1, 1], [1, 0, 1], [3]] as Segments }];
  const triangle = box(5, 2, 1, 1, { geom: { t: 'path', paths } });
  const { ab } = drawing({ a: box(1, 2), triangle, ab: line('a', 'triangle') }).pages[0]!.shapes;
  // The box begins at x 4.5, but halfway down the slanted side lies a quarter of the width further
  // in.
  expect(ab!.end).toEqual({ x: 4.75, y: 2 });
});

test('a line that is glued to a corner stays there', () => {
  expect(endAt('hexagon', [...ABOVE], {}, 5)).toEqual([0.75, 0]);
});

test.each(['can', 'flowChartMagneticDisk'])('no line runs over the lid of a cylinder (%s)', preset => {
  expect(endAt(preset, [...ABOVE], {}, 0)).toEqual([0.5, 0]);
});

test('a line to a turned star ends there, though the star leaves a gap level with its begin', () => {
  const star = box(2.75, 1.75, 1.34, 1.26, { angle: 45, geom: { t: 'preset', p: 'star5' } });
  const { ab } = drawing({ a: box(1, 1, 1, 0.6), star, ab: line('a', 'star') }).pages[0]!.shapes;
  // The turned box reaches left to about 1.83, so an x over 2 puts the end well within its bounds.
  expect(ab!.end!.x).toBeGreaterThan(2);
});
