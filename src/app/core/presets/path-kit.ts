import { arcSegments } from '../geometry/curves.ts';
import { polylineToSegs } from '../geometry/polyline.ts';
import type { ConnPoint, Point, ResolvedPath, Segments, Tone } from '../types/index.ts';

/** The midpoints of the sides: top, right, bottom, left. */
export const SIDE_CONNECTIONS: [ConnPoint, ConnPoint, ConnPoint, ConnPoint] = [
  { x: 0.5, y: 0, dir: { x: 0, y: -1 } },
  { x: 1, y: 0.5, dir: { x: 1, y: 0 } },
  { x: 0.5, y: 1, dir: { x: 0, y: 1 } },
  { x: 0, y: 0.5, dir: { x: -1, y: 0 } },
];

export const rectSegs = (x: number, y: number, w: number, h: number): Segments => [
  [0, x, y],
  [1, x + w, y],
  [1, x + w, y + h],
  [1, x, y + h],
  [3],
];

/** A rectangle with rounded corners; the radius is limited to half of the shorter side. */
export function roundRectSegs(x: number, y: number, w: number, h: number, radius: number): Segments {
  const r = Math.min(radius, w / 2, h / 2);
  if (!(r > 0)) return rectSegs(x, y, w, h);
  const corner = (cx: number, cy: number, start: number) => arcSegments(cx, cy, r, r, start, Math.PI / 2);
  return [
    [0, x + r, y],
    [1, x + w - r, y],
    ...corner(x + w - r, y + r, -Math.PI / 2),
    [1, x + w, y + h - r],
    ...corner(x + w - r, y + h - r, 0),
    [1, x + r, y + h],
    ...corner(x + r, y + h - r, Math.PI / 2),
    [1, x, y + r],
    ...corner(x + r, y + r, Math.PI),
    [3],
  ];
}

/** An open line through the points; lists joined together are one path of several lines. */
const openPolylineSegs = (...points: Point[]): Segments => polylineToSegs(points);

const ellipseSegs = (cx: number, cy: number, rx: number, ry: number): Segments => [
  [0, cx + rx, cy],
  ...arcSegments(cx, cy, rx, ry, 0, 2 * Math.PI),
  [3],
];

export const makePath = (segs: Segments, tone: Tone = 'norm', fill = true, stroke = true): ResolvedPath => ({
  segs,
  fill,
  stroke,
  tone,
});

/** What drawing procedures build their paths with, in inches of the shape's box. */
export const PATH_KIT = {
  rect: rectSegs,
  rrect: roundRectSegs,
  line: openPolylineSegs,
  ellipse: ellipseSegs,
  P: makePath,
  sides: SIDE_CONNECTIONS,
};
