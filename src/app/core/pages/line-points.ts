import { pointsBounds } from '../geometry/rect.ts';
import type { Point, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

type Mapping = (p: Point) => Point;

export const shift =
  (dx: number, dy: number): Mapping =>
  p => ({ x: p.x + dx, y: p.y + dy });

/** Takes every point of a line through a mapping; its box stays as it was. */
export function mapLinePoints(line: Shape, mapping: Mapping): void {
  const { begin, end, route, conn } = plain(line);
  if (begin) line.begin = mapping(begin);
  if (end) line.end = mapping(end);
  if (route) line.route = route.map(mapping);
  if (conn?.manual) line.conn!.manual = conn.manual.map(mapping);
}

/** Makes the line's box that of its route, or of its two ends. */
export function refitLine(line: Shape): void {
  const { begin, end, route } = plain(line);
  const points = route ?? [begin, end].filter(p => p !== undefined);
  if (points.length > 0) Object.assign(line, pointsBounds(points));
}
