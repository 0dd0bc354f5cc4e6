/*
 * Checks how `filledTogether` turns paths that are filled as one into paths to paint one by one.
 * The results are probed by counting how often the outlines run around a point, and compared as
 * whole paths where order and strokes matter.
 */
import { expect, test } from 'vitest';
import type { PathSpec, Point } from '../types/index.ts';
import { filledTogether } from './even-odd.ts';
import { flattenPath, parsePath } from './path.ts';

/** How often an outline runs around a point; filled is where that isn't 0. */
function turnsAround({ segs }: PathSpec, { x, y }: Point): number {
  let turns = 0;
  for (const { pts } of flattenPath(segs)) {
    for (const [i, a] of pts.entries()) {
      const b = pts[(i + 1) % pts.length]!;
      // Counting a level on one side only makes a corner on it count once, and skips flat edges,
      // which would divide by zero below.
      if (a.y <= y === b.y <= y) continue;
      if (a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x) > x) turns += a.y < b.y ? 1 : -1;
    }
  }
  return turns;
}

/**
 * Three nested squares that run the same way round, so merely joining their outlines would fill
 * the inner ones instead of leaving holes.
 */
const [outer, inner, core] = ['M0 0H9V9H0Z', 'M2 2H7V7H2Z', 'M4 4H5V5H4Z'];

// Looked at in the middle and near the edge.
test.each([
  ['a ring', [outer, inner], ' .#', 1],
  ['a ring within one path', [outer + inner], ' .#', 1],
  ['a ring around something', [outer, inner, core], '#.#', 1],
  ['a ring whose edges cross', ['M1.9 4.5L0 0H9V9H0ZM1.5 2H7V7H1.5Z'], ' .#', 1],
  ['areas that cross', ['M0 0H6V9H0Z', 'M3 3H9V6H3Z'], ' .#', 1],
  ['areas side by side', ['M0 0H3V9H0Z', 'M3 0H9V9H3Z'], '#.#', 2],
])('areas filled together leave holes in each other: %s', (_, texts, shown, count) => {
  const paths = filledTogether(texts.map(text => ({ segs: parsePath(text), fill: true, stroke: true })));
  const isFilled = (at: number) => paths.some(path => turnsAround(path, { x: at, y: at }) !== 0);
  // The middle stands before the dot and the edge behind it: " .#" is empty at 4.5 and filled at
  // 1.
  expect([4.5, 1].map(at => (isFilled(at) ? '#' : ' ')).join('.')).toBe(shown);
  expect(paths).toHaveLength(count);
});

test('no fill hides a line of a path before it', () => {
  const flap = { segs: parsePath('M0 0L4 4L9 0'), fill: false, stroke: true };
  const sheet = { segs: parsePath(outer), fill: true, stroke: true };
  // The sheet covers the flap's lines, so the flap has to come after it although it was given
  // first.
  expect(filledTogether([flap, sheet])).toEqual([sheet, flap]);
});

test('an edge that isn’t drawn stays so when its area becomes a hole', () => {
  const [ring, ...edges] = filledTogether([
    { segs: parsePath(outer), fill: true, stroke: true },
    { segs: parsePath(inner), fill: true, stroke: false },
    { segs: parsePath(core), fill: false, stroke: true },
  ]);
  expect(ring).toMatchObject({ fill: true, stroke: false });
  // Once the ring is painted without a stroke, the drawn lines follow as paths of their own, and
  // the inner square has none.
  expect(edges).toEqual([outer, core].map(text => ({ segs: parsePath(text), fill: false, stroke: true })));
});
