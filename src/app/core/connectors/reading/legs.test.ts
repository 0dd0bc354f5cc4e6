/*
 * Checks how far two ways run on each other from their begin, with ways written as strings of
 * points.
 */
import { expect, test } from 'vitest';
import { sharedFromBegin, type Way } from './legs.ts';

const way = (points: string): Way =>
  points.split(' ').map(point => {
    const [x, y] = point.split(',').map(Number);
    return { x: x!, y: y! };
  });

// In the second row the first legs give min(2, 1) = 1, and counting ends there.
test.each([
  ['up to where they part', '0,0 2,0 2,3', '0,0 3,0', 2],
  ['not further, where they meet again', '0,0 2,0 2,3 5,3', '0,0 1,0 1,3 5,3', 1],
  ['all along', '0,0 2,0 2,3', '0,0 2,0 2,3', 5],
  ['nowhere in opposite directions', '0,0 2,0', '0,0 -2,0', 0],
  ['nowhere from other places', '0,0 2,0', '1,0 2,0', -1],
])('ways run together from their begin %s', (_, one, other, shared) => {
  expect(sharedFromBegin(way(one), way(other))).toBe(shared);
});
