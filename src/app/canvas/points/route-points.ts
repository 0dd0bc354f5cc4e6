/*
 * Moves, adds and removes the points between the two ends of a line. Each edit reads the route
 * through `routePoints`, builds a new array from it and hands that to `setRoute`, which stores it
 * and refits the line. Page points go through `intoFrame` first, and an index that isn't an inner
 * one changes nothing.
 */
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { intoFrame, routePoints } from '../../core/model/frame.ts';
import { refitLine } from '../../core/model/line-points.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { innerParameter } from './segments.ts';

/*
 * The inner points of a line. Its ends are moved by their own handles.
 */

function setRoute(line: Shape, route: Point[]): void {
  line.route = route.map(({ x, y }) => ({ x, y }));
  // The ends are filled in only where the line has none; ends that are there stay as they are.
  line.begin ??= { ...line.route[0]! };
  line.end ??= { ...line.route.at(-1)! };
  refitLine(line);
}

const isInner = (route: readonly Point[], i: number): boolean => i > 0 && i < route.length - 1;

export function moveRoutePoint(page: Page, line: Shape, i: number, p: Point): void {
  const route = routePoints(plain(line));
  if (isInner(route, i)) setRoute(line, route.with(i, intoFrame(page, line, p)));
}

/** Adds a point where the line is nearest to it; gives its index. */
export function insertRoutePoint(page: Page, line: Shape, p: Point): number {
  const route = routePoints(plain(line));
  const point = intoFrame(page, line, p);
  let nearest = Infinity;
  let at = 1;
  for (let i = 1; i < route.length; i++) {
    const [a, b] = [route[i - 1]!, route[i]!];
    const distance = pointDistance(point, lerpPoint(a, b, innerParameter(point, a, b)));
    if (distance >= nearest) continue;
    nearest = distance;
    // `i` is where the segment ends, so a point nearest to the stretch from 1 to 2 goes in at 2,
    // between them.
    at = i;
  }
  setRoute(line, route.toSpliced(at, 0, point));
  return at;
}

export function deleteRoutePoint(line: Shape, i: number): boolean {
  const route = routePoints(plain(line));
  if (!isInner(route, i)) return false;
  setRoute(line, route.toSpliced(i, 1));
  return true;
}
