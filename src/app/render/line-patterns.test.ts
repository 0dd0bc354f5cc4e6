/*
 * Checks which pattern number is chosen for lists of lengths, from none at all to pairs that
 * repeat.
 */
import { expect, test } from 'vitest';
import { nearestPattern } from './line-patterns.ts';

test.each([
  [[], 1],
  [[0, 0], 1],
  [[6, 3], 2],
  [[1.5], 18],
  [[3, 3, 3, 3], 11],
  [[5, 2.5, 1, 2.5], 4],
  [[0, 3], 10],
  [[9, 1, 1, 1, 1, 1, 1, 1], 5],
])('dashes of %j line widths have the pattern %i', (lengths, pattern) => {
  expect(nearestPattern(lengths)).toBe(pattern);
});
