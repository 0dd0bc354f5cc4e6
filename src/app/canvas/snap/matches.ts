import type { AXES } from '../../core/geometry/axes.ts';
import type { Rect } from '../../core/types/index.ts';
import type { Target } from './targets.ts';

/** A way to bring edges or middles of several boxes in line with those of others. */
export interface Match {
  offset: number;
  /** Where the first of them comes to lie, and on what. */
  at: number;
  reference: Target;
  /** How many lie in line then. */
  count: number;
}

/** Offsets that differ by less are the same, in inches. */
const SAME = 1e-3;

const placesOf = (box: Rect, at: 'x' | 'y', size: 'w' | 'h') => [box[at], box[at] + box[size] / 2, box[at] + box[size]];

/** How far boxes that move together are from lying in line with targets on an axis, edge with edge and middle with middle. */
export function matches(
  boxes: readonly Rect[],
  targets: readonly Target[],
  [at, size]: (typeof AXES)['x' | 'y'],
  reach: number,
): Match[] {
  const found = new Map<number, Match>();
  for (const reference of targets) {
    const there = placesOf(reference.bounds, at, size);
    for (const box of boxes) {
      for (const [i, place] of placesOf(box, at, size).entries()) {
        const offset = there[i]! - place;
        if (Math.abs(offset) >= reach) continue;
        const key = Math.round(offset / SAME);
        const known = found.get(key);
        if (known) known.count++;
        else found.set(key, { offset, at: there[i]!, reference, count: 1 });
      }
    }
  }
  return [...found.values()];
}
