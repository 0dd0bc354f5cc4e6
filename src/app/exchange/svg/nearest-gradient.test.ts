/*
 * Feeds distances from a point to nearestGradient and checks which straight or round gradient
 * comes back.
 */
import { expect, test } from 'vitest';
import { type Course, nearestGradient } from './nearest-gradient.ts';

const around =
  (cx: number, cy: number, r: number): Course =>
  (x, y) =>
    Math.hypot(x - cx, y - cy) / r;

// Seen from -4 the rings are almost straight: 4.5 / 5 = 0.9 mid-box, growing by 1 / 5 across.
test.each<[string, Course, object]>([
  ['the middle', around(0.5, 0.5, 0.6), { kind: 'radial', focus: 'center' }],
  ['near a corner', around(0.1, 0.95, 1), { focus: 'bl' }],
  ['far outside', around(-4, 0.5, 5), { middle: expect.closeTo(0.9, 1), across: expect.closeTo(0.2, 1) }],
])('a gradient that begins in %s', (_, course, found) => {
  expect(nearestGradient(course)).toMatchObject(found);
});

// The box lies over 11 radii away, so no value falls within 0..1.
test('what shows only one colour has no gradient', () => {
  expect(nearestGradient(around(9, 9, 1))).toBeUndefined();
});
