import { lerpPoint } from '../core/geometry/rect.ts';
import type { Point } from '../core/types/index.ts';

/** Where a stretch crosses the level or the upright through a point. A line from there to the point is straight. */
export function straightOnto(a: Point, b: Point, other: Point): Point[] {
  const along = (axis: 'x' | 'y') => {
    const t = (other[axis] - a[axis]) / (b[axis] - a[axis]);
    return t >= 0 && t <= 1 ? [lerpPoint(a, b, t)] : [];
  };
  return [...along('x'), ...along('y')];
}
