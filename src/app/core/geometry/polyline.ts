import type { Point, Rect, Segments } from '../types/index.ts';
import { clamp, lerpPoint, pointDistance } from './rect.ts';

export function polylineToSegs(points: readonly Point[], closed = false): Segments {
  const segs: Segments = points.map((p, i) => [i === 0 ? 0 : 1, p.x, p.y]);
  if (closed) segs.push([3]);
  return segs;
}

/** An open path whose inner corners are rounded, each with half of its shorter leg at most. */
export function roundedPolylineSegs(points: readonly Point[], radius: number): Segments {
  if (points.length < 3 || !(radius > 0)) return polylineToSegs(points);
  const segs: Segments = [[0, points[0]!.x, points[0]!.y]];
  for (let i = 1; i < points.length - 1; i++) {
    const corner = points[i]!;
    const before = pointDistance(corner, points[i - 1]!);
    const after = pointDistance(corner, points[i + 1]!);
    const r = Math.min(radius, before / 2, after / 2);
    const p = lerpPoint(corner, points[i - 1]!, r / (before || 1));
    const q = lerpPoint(corner, points[i + 1]!, r / (after || 1));
    const c1 = lerpPoint(p, corner, 0.5523);
    const c2 = lerpPoint(q, corner, 0.5523);
    segs.push([1, p.x, p.y], [2, c1.x, c1.y, c2.x, c2.y, q.x, q.y]);
  }
  const last = points.at(-1)!;
  segs.push([1, last.x, last.y]);
  return segs;
}

/** Whether four points lead across once at right angles and then on in the first direction. */
function isStep([a, b, c, d, ...more]: readonly Point[]): boolean {
  if (!a || !b || !c || !d || more.length > 0) return false;
  const [first, across, last] = [
    { x: b.x - a.x, y: b.y - a.y },
    { x: c.x - b.x, y: c.y - b.y },
    { x: d.x - c.x, y: d.y - c.y },
  ];
  const isSquare = Math.abs(first.x * across.x + first.y * across.y) < 1e-6;
  return isSquare && Math.abs(first.x * last.y - first.y * last.x) < 1e-6 && first.x * last.x + first.y * last.y > 0;
}

/** An open smooth curve that the points pull towards themselves. Over a step it is one swing. */
export function smoothPolylineSegs(points: readonly Point[]): Segments {
  if (points.length < 3) return polylineToSegs(points);
  if (isStep(points)) {
    const [a, b, c, d] = points as [Point, Point, Point, Point];
    return [
      [0, a.x, a.y],
      [2, b.x, b.y, c.x, c.y, d.x, d.y],
    ];
  }
  const joints = [points[0]!];
  for (let i = 1; i < points.length - 2; i++) joints.push(lerpPoint(points[i]!, points[i + 1]!, 0.5));
  joints.push(points.at(-1)!);
  const segs: Segments = [[0, joints[0]!.x, joints[0]!.y]];
  for (let i = 1; i < joints.length; i++) {
    const c1 = lerpPoint(joints[i - 1]!, points[i]!, 0.66);
    const c2 = lerpPoint(joints[i]!, points[i]!, 0.66);
    segs.push([2, c1.x, c1.y, c2.x, c2.y, joints[i]!.x, joints[i]!.y]);
  }
  return segs;
}

/** Positive for a polygon that runs clockwise on the page. */
export function signedArea(polygon: readonly Point[]): number {
  let twice = 0;
  for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
    twice += polygon[j]!.x * polygon[i]!.y - polygon[i]!.x * polygon[j]!.y;
  }
  return twice / 2;
}

/** Even-odd. */
export function pointInPolygon(polygon: readonly Point[], p: Point): boolean {
  let inside = false;
  for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
    const a = polygon[i]!;
    const b = polygon[j]!;
    if (a.y < p.y !== b.y < p.y && p.x < ((b.x - a.x) * (p.y - a.y)) / (b.y - a.y || 1e-12) + a.x) inside = !inside;
  }
  return inside;
}

/** Whether the fill of closed outlines covers a point, as SVG counts it: one that runs the other way cuts a hole. */
export function isCovered(outlines: readonly (readonly Point[])[], p: Point): boolean {
  let turns = 0;
  for (const points of outlines) {
    for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
      const [a, b] = [points[j]!, points[i]!];
      if (a.y > p.y === b.y > p.y) continue;
      if (p.x < a.x + ((p.y - a.y) / (b.y - a.y)) * (b.x - a.x)) turns += b.y > a.y ? 1 : -1;
    }
  }
  return turns !== 0;
}

/** The nearest point of a segment, its parameter and its distance. */
export function projectOnSegment(p: Point, a: Point, b: Point): { p: Point; t: number; d: number } {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const squared = dx * dx + dy * dy;
  const t = squared ? clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / squared, 0, 1) : 0;
  const nearest = { x: a.x + dx * t, y: a.y + dy * t };
  return { p: nearest, t, d: pointDistance(p, nearest) };
}

export const distanceToSegment = (p: Point, a: Point, b: Point): number => projectOnSegment(p, a, b).d;

/** Infinity for fewer than two points. */
export function distanceToPolyline(p: Point, points: readonly Point[]): number {
  let nearest = Infinity;
  for (let i = 1; i < points.length; i++) nearest = Math.min(nearest, distanceToSegment(p, points[i - 1]!, points[i]!));
  return nearest;
}

export function polylineLength(points: readonly Point[]): number {
  let length = 0;
  for (let i = 1; i < points.length; i++) length += pointDistance(points[i - 1]!, points[i]!);
  return length;
}

/** The point at a fraction of the length, the direction of its leg and the leg's index. */
export function pointAtFraction(points: readonly Point[], fraction: number): { p: Point; dir: Point; seg: number } {
  if (points.length < 2) return { p: points[0] ?? { x: 0, y: 0 }, dir: { x: 1, y: 0 }, seg: 0 };
  let remaining = clamp(fraction, 0, 1) * polylineLength(points);
  for (let i = 1; ; i++) {
    const a = points[i - 1]!;
    const b = points[i]!;
    const length = pointDistance(a, b);
    if (length >= remaining || i === points.length - 1) {
      const s = length ? clamp(remaining / length, 0, 1) : 0;
      const dir = length ? { x: (b.x - a.x) / length, y: (b.y - a.y) / length } : { x: 1, y: 0 };
      return { p: lerpPoint(a, b, s), dir, seg: i - 1 };
    }
    remaining -= length;
  }
}

/** The fraction of the length at the point of the polyline nearest to a point. */
export function nearestFraction(points: readonly Point[], p: Point): number {
  const total = polylineLength(points) || 1;
  let best = { d: Infinity, at: 0.5 * total };
  let before = 0;
  for (let i = 1; i < points.length; i++) {
    const length = pointDistance(points[i - 1]!, points[i]!);
    const { d, t } = projectOnSegment(p, points[i - 1]!, points[i]!);
    if (d < best.d) best = { d, at: before + t * length };
    before += length;
  }
  return best.at / total;
}

/** Where two segments cross, or null; end points count. */
export function segmentIntersection(
  a1: Point,
  a2: Point,
  b1: Point,
  b2: Point,
): { t: number; u: number; p: Point } | null {
  const dx = a2.x - a1.x;
  const dy = a2.y - a1.y;
  const ex = b2.x - b1.x;
  const ey = b2.y - b1.y;
  const cross = dx * ey - dy * ex;
  if (Math.abs(cross) < 1e-12) return null;
  const fx = b1.x - a1.x;
  const fy = b1.y - a1.y;
  const t = (fx * ey - fy * ex) / cross;
  const u = (fx * dy - fy * dx) / cross;
  if (t < 0 || t > 1 || u < 0 || u > 1) return null;
  return { t, u, p: { x: a1.x + t * dx, y: a1.y + t * dy } };
}

/** Without duplicates and without middle points of straight runs; a point that turns back stays. */
export function dropRedundantPoints(points: readonly Point[], tolerance = 1e-6): Point[] {
  const kept: Point[] = [];
  for (const p of points) {
    const last = kept.at(-1);
    if (last && pointDistance(last, p) < tolerance) continue;
    const before = kept.at(-2);
    if (last && before) {
      const [ux, uy, vx, vy] = [last.x - before.x, last.y - before.y, p.x - last.x, p.y - last.y];
      if (Math.abs(ux * vy - uy * vx) < tolerance && ux * vx + uy * vy >= 0) {
        kept[kept.length - 1] = p;
        continue;
      }
    }
    kept.push(p);
  }
  return kept;
}

/** Whether the straight line between two points runs through a box. */
export const runsThrough = (a: Point, b: Point, box: Rect): boolean => partWithin(a, b, box) > 0;

/** How much of the straight line between two points lies within a box, from 0 to 1. */
export function partWithin(a: Point, b: Point, { x, y, w, h }: Rect): number {
  let [from, to] = [0, 1];
  for (const [start, way, low, high] of [
    [a.x, b.x - a.x, x, x + w],
    [a.y, b.y - a.y, y, y + h],
  ] as const) {
    if (Math.abs(way) < 1e-9) {
      if (start <= low || start >= high) return 0;
      continue;
    }
    const [p, q] = [(low - start) / way, (high - start) / way];
    from = Math.max(from, Math.min(p, q));
    to = Math.min(to, Math.max(p, q));
  }
  return Math.max(0, to - from);
}
