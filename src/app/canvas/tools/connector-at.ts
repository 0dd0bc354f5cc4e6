import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { pointInRect } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isRelation } from '../../core/model/glued-lines.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { ppi } from '../../core/view/viewport.ts';
import { allTargets, type Target } from '../snap/targets.ts';

/** Canvas pixels within which a connector is split by what is dropped on it. */
const SPLIT_REACH = 6;

/** The connectors at a place that take something in, the nearest first. */
export function connectorsAt(page: Page, q: Point, reach = SPLIT_REACH / ppi()): string[] {
  const takesIn = ({ shape, bounds }: Target) =>
    shape.conn?.dynamic && !isRelation(shape) && pointInRect(bounds, q, reach) && !isOnLockedLayer(page, shape);
  return allTargets(page)
    .flatMap(target => {
      if (!takesIn(target)) return [];
      const distance = distanceToPolyline(q, pageRoutePoints(page, target.shape));
      return distance < reach ? [{ id: target.shape.id, distance }] : [];
    })
    .sort((a, b) => a.distance - b.distance)
    .map(({ id }) => id);
}

export const connectorAt = (page: Page, q: Point): string | undefined => connectorsAt(page, q)[0];
