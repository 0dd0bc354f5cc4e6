import { flattenPath } from '../geometry/path.ts';
import { nearestFraction, pointAtFraction, smoothPolylineSegs } from '../geometry/polyline.ts';
import { pointDistance } from '../geometry/rect.ts';
import type { Point, Shape } from '../types/index.ts';
import { routePoints, routeSegs } from './frame.ts';

/** Inches. */
const TOLERANCE = 0.01;
/** Inches from the line within which a text stands on it. */
const ON_LINE = 0.02;

/** The line as it is drawn, on which the place of its text is counted, in the coordinates of its parent. */
export function labelWay(line: Shape): readonly Point[] {
  const points = routePoints(line);
  if (!line.arc && (line.conn?.route !== 'curved' || points.length < 3)) return points;
  const segs = line.arc ? routeSegs(line) : smoothPolylineSegs(points);
  return flattenPath(segs, TOLERANCE)[0]?.pts ?? points;
}

/** The middle of a line's text, in the coordinates of its parent. */
export function labelPoint(line: Shape): Point {
  const { textPos = 0.5, textOffset = { x: 0, y: 0 } } = line.conn ?? {};
  const { p } = pointAtFraction(labelWay(line), textPos);
  return { x: p.x + textOffset.x, y: p.y + textOffset.y };
}

/** Puts the middle of a line's text at a point of its parent. */
export function putLabel(line: Shape, p: Point): void {
  const way = labelWay(line);
  const textPos = nearestFraction(way, p);
  const on = pointAtFraction(way, textPos).p;
  line.conn!.textPos = textPos;
  if (pointDistance(p, on) > ON_LINE) line.conn!.textOffset = { x: p.x - on.x, y: p.y - on.y };
}
