import { pointDistance } from '../../geometry/rect.ts';
import type { Point } from '../../types/index.ts';

/** When an end moves further on its own, bends that were made for its old place make no sense any more. */
const FARTHEST = 0.5;
/** Inches that the legs at the ends keep, for an arrowhead. */
const LEAST_END = 0.1;

/** The routes that kept the bends of those before. */
const kept = new WeakSet<readonly Point[]>();

/** Whether a route has the bends that the user gave the line, though its ends have moved. */
export const keepsBends = (route: readonly Point[]): boolean => kept.has(route);

/** Remembers that a route has them. */
export function noteBends<T extends readonly Point[]>(route: T): T {
  kept.add(route);
  return route;
}

/** A route of level and upright legs between ends that moved a little: only the legs there follow. Null where one would turn. */
export function bentBetween(route: readonly Point[], from: Point, to: Point, farthest = FARTHEST): Point[] | null {
  const last = route.length - 1;
  if (last < 2 || Math.max(pointDistance(route[0]!, from), pointDistance(route[last]!, to)) > farthest) return null;
  const points = route.map(p => ({ ...p }));
  for (const [end, next, at] of [
    [0, 1, from],
    [last, last - 1, to],
  ] as const) {
    const [a, b] = [route[end]!, route[next]!];
    const across = Math.abs(a.y - b.y) < 1e-6 ? 'y' : Math.abs(a.x - b.x) < 1e-6 ? 'x' : undefined;
    if (!across) return null;
    points[end] = { ...at };
    points[next]![across] = at[across];
  }
  const isSame = points.slice(1).every((p, i) => {
    const [q, a, b] = [points[i]!, route[i]!, route[i + 1]!];
    const least = i === 0 || i === last - 1 ? LEAST_END : 0;
    const way = { x: b.x - a.x, y: b.y - a.y };
    const length = Math.hypot(way.x, way.y);
    return length < 1e-6 || ((p.x - q.x) * way.x + (p.y - q.y) * way.y) / length > least;
  });
  return isSame ? points : null;
}
