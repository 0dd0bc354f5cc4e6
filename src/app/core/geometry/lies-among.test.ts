/*
 * Lays each path over a filled square from 0 to 10 and an unfilled line at y 25, and checks which
 * of the three places is reported.
 */
import { expect, test } from 'vitest';
import { placeAmong } from './lies-among.ts';
import { parsePath } from './path.ts';

test.each([
  ['M2 2H8V8H2Z', 'within', 'wholly in the area'],
  ['M0 0H5V5H0Z', 'within', 'in a corner of the area'],
  ['M10 0H15V10H10Z', 'beside', 'along its edge'],
  ['M8 2H15V5H8Z', 'over', 'across its edge'],
  ['M-5 -5H15V15H-5Z', 'over', 'around it'],
  ['M2 22H8V28H2Z', 'over', 'on a line'],
  ['M2 26H8V28H2Z', 'beside', 'beside the line'],
])('%s lies %s: %s', (path, place) => {
  const below = [
    { segs: parsePath('M0 0H10V10H0Z'), fill: true },
    { segs: parsePath('M0 25H10'), fill: false },
  ];
  expect(placeAmong(parsePath(path), below)).toBe(place);
});
