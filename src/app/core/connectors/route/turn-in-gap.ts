import { inflateRect, pointInRect, rectsIntersect } from '../../geometry/rect.ts';
import type { Rect } from '../../types/index.ts';
import { distanceAlong, OBSTACLE_MARGIN, ROUTE_STUB } from './ortho.ts';
import { axisDir, type RoutePort } from './port.ts';

/**
 * A place where a line may begin. Where another shape stands close before that side, but not straight ahead, the line can
 * turn halfway to it and run through the gap. At its end it needs the room for an arrowhead.
 */
export function turningInGap(port: RoutePort, own: Rect | undefined, obstacles: readonly Rect[]): RoutePort {
  const { p, dir, depth = 0 } = port;
  if (!dir || !own || depth > 1e-6) return port;
  const { x, y } = axisDir(dir);
  const reach = ROUTE_STUB + OBSTACLE_MARGIN;
  const before = { ...own, x: own.x + x * reach, y: own.y + y * reach };
  const near = obstacles.filter(r => rectsIntersect(before, r, -0.01));
  const tip = { x: p.x + x * ROUTE_STUB, y: p.y + y * ROUTE_STUB };
  if (near.some(r => pointInRect(inflateRect(r, OBSTACLE_MARGIN), tip))) return port;
  const stub = Math.min(...near.map(r => distanceAlong(p, { x, y }, r))) / 2;
  return stub >= OBSTACLE_MARGIN && stub < ROUTE_STUB ? { ...port, stub } : port;
}
