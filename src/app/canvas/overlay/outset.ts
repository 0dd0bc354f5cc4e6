import { unitVector } from '../../core/geometry/rect.ts';
import type { Point } from '../../core/types/index.ts';

/** The corners of a box as it stands. */
export type Frame = readonly [nw: Point, ne: Point, se: Point, sw: Point];

const wayOf = (p: Point, q: Point): Point => ({ x: q.x - p.x, y: q.y - p.y });

/** A frame around another one: so far from its sides, and from its top and bottom. */
export function outset([nw, ne, se, sw]: Frame, dx: number, dy = dx): Frame {
  const [across, down] = [unitVector(wayOf(nw, ne)), unitVector(wayOf(nw, sw))];
  const moved = (p: Point, x: number, y: number): Point => ({
    x: p.x + across.x * x * dx + down.x * y * dy,
    y: p.y + across.y * x * dx + down.y * y * dy,
  });
  return [moved(nw, -1, -1), moved(ne, 1, -1), moved(se, 1, 1), moved(sw, -1, 1)];
}
