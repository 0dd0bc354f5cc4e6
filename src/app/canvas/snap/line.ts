import { unitVector } from '../../core/geometry/rect.ts';
import type { Point } from '../../core/types/index.ts';

/** An endless line through a point; the direction has length 1. */
export interface EndlessLine {
  a: Point;
  d: Point;
}

/** Lines that meet at less than about 4.6 degrees count as parallel. */
const PARALLEL = 0.08;

export function lineIntersection({ a, d }: EndlessLine, { a: b, d: e }: EndlessLine): Point | null {
  const cross = d.x * e.y - d.y * e.x;
  if (Math.abs(cross) < PARALLEL) return null;
  const t = ((b.x - a.x) * e.y - (b.y - a.y) * e.x) / cross;
  return { x: a.x + d.x * t, y: a.y + d.y * t };
}

export const lineThrough = (a: Point, b: Point): EndlessLine => ({
  a,
  d: unitVector({ x: b.x - a.x, y: b.y - a.y }),
});

/** How far along the line the point nearest to `p` lies. */
export const along = ({ a, d }: EndlessLine, p: Point): number => (p.x - a.x) * d.x + (p.y - a.y) * d.y;

export const pointAlong = ({ a, d }: EndlessLine, t: number): Point => ({ x: a.x + d.x * t, y: a.y + d.y * t });

export const distanceToLine = ({ a, d }: EndlessLine, p: Point): number =>
  Math.abs((p.x - a.x) * d.y - (p.y - a.y) * d.x);
