/*
 * Lays out three unlinked steps in one lane, turns their places back into boxes, orders those anew
 * and lays them out again.
 */
import { expect, test } from 'vitest';
import type { Point } from '../types/index.ts';
import { lanePlace } from './in-lanes.ts';
import { standingOrder } from './standing-order.ts';

test('steps that need several rows of a lane stay in them when they are laid out again', () => {
  const size = { w: 1, h: 1 };
  const lane = { middle: 2, breadth: 3 };
  const links = { out: [[], [], []], into: [[], [], []] };
  const laidOut = (places: readonly Point[]) => {
    const boxes = places.map(({ x, y }) => ({ x: x - 0.5, y: y - 0.5, ...size }));
    const orders = standingOrder(boxes, links, { isHorizontal: false, isReversed: false });
    const diagram = { sizes: [size, size, size], labels: new Map(), ...links, ...orders, spacing: 0.5, rankGap: 1 };
    return lanePlace(diagram, [lane, lane, lane]);
  };
  const once = laidOut([1, 2, 3].map(x => ({ x, y: 1 })));
  // Two steps and their gap take 2.5 of the breadth 3; a third would need 4, so it starts a row at
  // 1 + 1.
  expect(once.map(({ y }) => y)).toEqual([0.5, 0.5, 2.5]);
  expect(laidOut(once)).toEqual(once);
});
