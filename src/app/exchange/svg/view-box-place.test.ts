/*
 * Checks viewBoxPlace: at a scale of 0.2 the box takes 2 of 8 units across, thus 4 of 16, and 12
 * are left to share out.
 */
import { expect, test } from 'vitest';
import { viewBoxPlace } from './view-box-place.ts';

test.each([
  [null, [6, 0, 4, 2]],
  ['xMinYMid meet', [0, 0, 4, 2]],
  ['xMaxYMin', [12, 0, 4, 2]],
  ['none', [0, 0, 16, 2]],
])('a square view box in a wide drawing that is stretched, with %j', (wish, place) => {
  const size = { w: 8, h: 2, vb: [0, 0, 10, 10] as [number, number, number, number] };
  expect(Object.values(viewBoxPlace({ x: 0, y: 0, w: 16, h: 2 }, size, wish))).toEqual(place);
});
