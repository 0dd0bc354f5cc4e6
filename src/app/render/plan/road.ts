import { apply } from '../../core/geometry/matrix.ts';
import { flattenPath, pathNum, pointsToPath, segsToPath } from '../../core/geometry/path.ts';
import { polylineToSegs, smoothPolylineSegs } from '../../core/geometry/polyline.ts';
import { parentMatrix, routePoints, routeSegs, worldMatrix } from '../../core/model/frame.ts';
import type { Page, Point, Segments, Shape, SolutionData } from '../../core/types/index.ts';

export type RoadKind = 'road' | 'street' | 'highway' | 'bridge' | 'rail' | 'river' | 'roundabout';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /**
     * A road line, or a closed shape that is a roundabout; `t` is the width in inches, `nameAt` the part of its length at
     * which its name stands when that isn't the middle.
     */
    road?: { kind?: RoadKind; t?: number; nameAt?: number };
  }
}

/** The kinds that a road line can have. */
export const ROAD_KINDS: readonly (readonly [code: RoadKind, label: string])[] = [
  ['road', 'Road'],
  ['street', 'Street'],
  ['highway', 'Highway'],
  ['bridge', 'Bridge'],
  ['rail', 'Railway'],
  ['river', 'River'],
];

/** Widths in inches. */
export const ROAD_WIDTHS: readonly (readonly [code: string, label: string, width: number])[] = [
  ['narrow', 'Narrow', 0.15],
  ['standard', 'Standard', 0.3],
  ['wide', 'Wide', 0.45],
  ['xwide', 'Extra Wide', 0.6],
];

export interface Road {
  kind: RoadKind;
  /** Width in inches. */
  t: number;
}

/** The road that a visible shape is. */
export function roadOf(shape: Shape | undefined): Road | undefined {
  const road = shape?.sol?.road;
  if (!road || typeof road !== 'object' || shape?.hidden) return undefined;
  return { kind: road.kind || 'road', t: Math.max(0.02, Number(road.t) || 0.3) };
}

export const isRoad = (shape: Shape | undefined): shape is Shape & { sol: SolutionData } => roadOf(shape) !== undefined;

/** The way of a line in its parent's coordinates: bulged, smooth, or with its bends. */
export function lineSegs(line: Shape): Segments {
  const points = routePoints(line);
  if (line.arc) return routeSegs(line);
  return line.conn?.route === 'curved' && points.length > 2 ? smoothPolylineSegs(points) : polylineToSegs(points);
}

/** Points of the centre line of a closed road of width t, in its box. */
const ringPoints = ({ w, h }: Shape, t: number, count: number): Point[] => {
  const [rx, ry] = [Math.max(0.01, (w - t) / 2), Math.max(0.01, (h - t) / 2)];
  return Array.from({ length: count }, (_, k) => {
    const angle = (k / 48) * 2 * Math.PI;
    return { x: w / 2 + rx * Math.cos(angle), y: h / 2 + ry * Math.sin(angle) };
  });
};

/** The centre lines of a road in page coordinates, curves flattened; a closed one repeats its first point. */
export function roadCenterLines(page: Page, shape: Shape): Point[][] {
  const road = roadOf(shape);
  if (!road) return [];
  if (shape.kind !== 'line') {
    const toPage = worldMatrix(page, shape);
    return [ringPoints(shape, road.t, 49).map(p => apply(toPage, p))];
  }
  const toPage = parentMatrix(page, shape);
  return flattenPath(lineSegs(shape)).map(({ pts }) => pts.map(p => apply(toPage, p)));
}

/** The centre line of a road as path data in page coordinates. */
export function roadCenterPath(page: Page, shape: Shape): { d: string; closed: boolean } {
  if (shape.kind === 'line') return { d: segsToPath(lineSegs(shape), parentMatrix(page, shape)), closed: false };
  const toPage = worldMatrix(page, shape);
  const points = ringPoints(shape, roadOf(shape)?.t ?? 0.3, 48).map(p => apply(toPage, p));
  return { d: smoothPathD(points, true, true), closed: true };
}

/** Path data through the points, as a smooth curve or with corners. */
function smoothPathD(points: readonly Point[], smooth: boolean, closed: boolean): string {
  if (points.length < 2) return '';
  const end = closed ? 'Z' : '';
  if (!smooth || points.length < 3) return pointsToPath(points, closed);
  const at = (p: Point) => `${pathNum(p.x)} ${pathNum(p.y)}`;
  const first = points[0]!;
  const last = points.at(-1)!;
  const padded = closed ? [last, ...points, first, points[1]!] : [first, ...points, last];
  let d = `M${at(first)}`;
  for (let i = 1; i < padded.length - 2; i++) {
    const [before, from, to, after] = padded.slice(i - 1, i + 3) as [Point, Point, Point, Point];
    const c1 = { x: from.x + (to.x - before.x) / 6, y: from.y + (to.y - before.y) / 6 };
    const c2 = { x: to.x - (after.x - from.x) / 6, y: to.y - (after.y - from.y) / 6 };
    d += `C${at(c1)} ${at(c2)} ${at(to)}`;
  }
  return d + end;
}
