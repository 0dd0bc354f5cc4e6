import { apply } from '../geometry/matrix.ts';
import { centerOf, unionRect } from '../geometry/rect.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { parentMatrix, routePoints, shapeBounds } from './frame.ts';

const kept = new WeakMap<Shape, Rect>();

/**
 * `shapeBounds` on a plain page, kept with the records of lines and turned shapes. Those of members change with their
 * groups, and those of upright boxes are sooner made than found.
 */
export function keptBounds(page: Page, shape: Shape): Rect {
  if (shape.parent || (shape.kind !== 'line' && !shape.angle)) return shapeBounds(page, shape);
  let bounds = kept.get(shape);
  if (!bounds) {
    bounds = shapeBounds(page, shape);
    kept.set(shape, bounds);
  }
  return bounds;
}

/** The rectangle around shapes in page coordinates; null when none of them exists. */
export function boundsOfIds(page: Page, ids: Iterable<string>): Rect | null {
  let bounds: Rect | null = null;
  for (const id of ids) {
    const shape = page.shapes[id];
    if (shape) bounds = unionRect(bounds, shapeBounds(page, shape));
  }
  return bounds;
}

/** The centre of the rectangle around shapes; the origin when none of them exists. */
export function centerOfIds(page: Page, ids: Iterable<string>): Point {
  return centerOf(boundsOfIds(page, ids) ?? { x: 0, y: 0, w: 0, h: 0 });
}

/** A line's route in page coordinates. */
export function pageRoutePoints(page: Page, line: Shape): Point[] {
  const M = parentMatrix(page, line);
  return routePoints(line).map(p => apply(M, p));
}

/** The same on a plain page, only to be read: the record's own points where these are the page's. */
export const routeOnPage = (page: Page, line: Shape): readonly Point[] =>
  line.parent ? pageRoutePoints(page, line) : routePoints(line);
