import { cubicAt } from '../../core/geometry/curves.ts';
import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import type { Point, Segment, Segments } from '../../core/types/index.ts';
import { endOf } from './outline.ts';

/** New points keep a twentieth of the segment away from its ends. */
export const innerParameter = (p: Point, a: Point, b: Point): number => clamp(projectOnSegment(p, a, b).t, 0.05, 0.95);

export const cubic = (c1: Point, c2: Point, end: Point): Segment => [2, c1.x, c1.y, c2.x, c2.y, end.x, end.y];

/** The point of a line or a curve at a parameter, given where it begins. */
export function pointOn(seg: Segment, from: Point, t: number): Point {
  if (seg[0] === 2)
    return { x: cubicAt(from.x, seg[1], seg[3], seg[5], t), y: cubicAt(from.y, seg[2], seg[4], seg[6], t) };
  return lerpPoint(from, endOf(seg) ?? from, t);
}

/** The segment in two parts that meet at the parameter. */
export function splitSegment(seg: Segment, from: Point, t: number): [Segment, Segment] {
  if (seg[0] !== 2) {
    const { x, y } = pointOn(seg, from, t);
    return [[1, x, y], seg];
  }
  const p1 = { x: seg[1], y: seg[2] };
  const p2 = { x: seg[3], y: seg[4] };
  const p3 = { x: seg[5], y: seg[6] };
  const a = lerpPoint(from, p1, t);
  const b = lerpPoint(p1, p2, t);
  const c = lerpPoint(p2, p3, t);
  const d = lerpPoint(a, b, t);
  const e = lerpPoint(b, c, t);
  return [cubic(a, d, lerpPoint(d, e, t)), cubic(e, c, p3)];
}

/** Points of a curve that are tried for the nearest one. */
const SAMPLES = 32;

/** The inner point of a path nearest to a point: its segment and its parameter there. */
export function nearestInner(segs: Segments, p: Point): { seg: number; t: number; distance: number } | null {
  let best: { seg: number; t: number; distance: number } | null = null;
  segs.forEach((seg, i) => {
    const from = endOf(segs[i - 1]);
    if (!from || seg[0] === 0 || seg[0] === 3) return;
    const parameters =
      seg[0] === 1
        ? [innerParameter(p, from, endOf(seg)!)]
        : Array.from({ length: SAMPLES - 1 }, (_, k) => (k + 1) / SAMPLES);
    for (const t of parameters) {
      const distance = pointDistance(p, pointOn(seg, from, t));
      if (!best || distance < best.distance) best = { seg: i, t, distance };
    }
  });
  return best;
}
