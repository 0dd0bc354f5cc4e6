import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { along, lineThrough, pointAlong } from './line.ts';
import { snapTargets } from './targets.ts';

/**
 * The place on a connector for a point that lies within a reach of it: along it as far as where the point was snapped to.
 * Nothing when there is none, or when the point is near its end.
 */
export function onConnector(
  page: Page,
  t: Point,
  snapped: Point,
  reach: number,
  exclude: ReadonlySet<string>,
): Point | undefined {
  let best: Point | undefined;
  let least = reach;
  const area = { x: t.x - reach, y: t.y - reach, w: 2 * reach, h: 2 * reach };
  for (const { shape } of snapTargets(page, area, exclude)) {
    if (shape.kind !== 'line' || !shape.conn) continue;
    const points = pageRoutePoints(page, shape);
    for (const [i, b] of points.slice(1).entries()) {
      const a = points[i]!;
      const length = pointDistance(a, b);
      const leg = lineThrough(a, b);
      const onLeg = (p: Point) => pointAlong(leg, Math.min(length, Math.max(0, along(leg, p))));
      const at = onLeg(snapped);
      const distance = pointDistance(onLeg(t), t);
      const isEnd = [points[0]!, points.at(-1)!].some(end => pointDistance(at, end) < reach);
      if (distance >= least || isEnd) continue;
      [best, least] = [at, distance];
    }
  }
  return best;
}
