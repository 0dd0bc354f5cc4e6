/*
 * Passes two linked layers to `reduceCrossings` and counts the crossings left in the order it
 * returns.
 */
import { expect, test } from 'vitest';
import { reduceCrossings } from './crossings.ts';

test('an order without crossings is found where sorting by neighbours alone gets stuck', () => {
  // Above 3, 5, 4, shapes 1 and 2 both average place 1, so sorting keeps one crossing; 0, 2, 1
  // above 3, 4, 5 has none.
  const links = [
    [0, 3],
    [1, 5],
    [2, 3],
    [2, 4],
  ] as const;
  const nodes = [0, 1, 2, 3, 4, 5];
  const [upper, lower] = reduceCrossings({
    shapes: 6,
    layers: [
      [0, 1, 2],
      [3, 4, 5],
    ],
    up: nodes.map(node => links.flatMap(([from, to]) => (to === node ? from : []))),
    down: nodes.map(node => links.flatMap(([from, to]) => (from === node ? to : []))),
  });
  const places = links.map(([from, to]) => [upper!.indexOf(from), lower!.indexOf(to)] as const);
  // Strict on both sides, so links that share an end don't count as crossed.
  const crossed = places.filter(([a, b]) => places.some(([c, d]) => a < c && b > d));
  expect(crossed).toEqual([]);
});
