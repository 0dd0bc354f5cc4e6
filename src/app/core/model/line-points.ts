import { pointsBounds } from '../geometry/rect.ts';
import type { Point, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

type Mapping = (p: Point) => Point;

export const shift =
  (dx: number, dy: number): Mapping =>
  p => ({ x: p.x + dx, y: p.y + dy });

/** What changes in a line when every point of it is taken through a mapping; its box stays as it was. */
export function mappedPoints({ begin, end, route, former, conn }: Shape, mapping: Mapping): Partial<Shape> {
  return {
    ...(begin && { begin: mapping(begin) }),
    ...(end && { end: mapping(end) }),
    ...(route && { route: route.map(mapping) }),
    ...(former && { former: { ...former, route: former.route.map(mapping) } }),
    ...(conn?.manual && { conn: { ...conn, manual: conn.manual.map(mapping) } }),
  };
}

/** The same for a line of a draft. */
export function mapLinePoints(line: Shape, mapping: Mapping): void {
  Object.assign(line, mappedPoints(plain(line), mapping));
}

/** Makes the line's box that of its route, or of its two ends. */
export function refitLine(line: Shape): void {
  const { begin, end, route } = plain(line);
  const points = route ?? [begin, end].filter(p => p !== undefined);
  if (points.length > 0) Object.assign(line, pointsBounds(points));
}
