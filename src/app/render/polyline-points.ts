import { pointDistance } from '../core/geometry/rect.ts';
import type { Point } from '../core/types/index.ts';

export const SAME_PLACE = 1e-7;

/** The points of a line without those that repeat the one before. */
export function distinctPoints(points: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const p of points) if (!kept.length || pointDistance(kept.at(-1)!, p) >= SAME_PLACE) kept.push(p);
  return kept;
}
