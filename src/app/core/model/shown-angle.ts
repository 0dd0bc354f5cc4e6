import type { Page, Point, Shape } from '../types/index.ts';
import { pageRoutePoints } from './bounds.ts';

/** Counter-clockwise degrees of the straight way from one point to another. */
export const wayAngle = (from: Point, to: Point): number =>
  (-Math.atan2(to.y - from.y, to.x - from.x) * 180) / Math.PI + 0;

/** What the user reads as a shape's angle, in degrees: its own, and a line's from its begin to its end on the page. */
export function shownAngle(page: Page, shape: Shape): number {
  if (shape.kind !== 'line') return shape.angle ?? 0;
  const points = pageRoutePoints(page, shape);
  const [begin, end] = [points[0], points.at(-1)];
  return begin && end ? wayAngle(begin, end) : 0;
}
