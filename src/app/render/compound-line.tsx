import type { VNode } from 'preact';
import { flattenPath } from '../core/geometry/path.ts';
import { signedArea } from '../core/geometry/polyline.ts';
import { pointDistance, unitVector } from '../core/geometry/rect.ts';
import type { Point, Segments } from '../core/types/index.ts';
import { distinctPoints, SAME_PLACE } from './polyline-points.ts';
import { round5 } from './round.ts';
import type { StrokeAttrs } from './stroke.tsx';

/**
 * The bands of a compound line, each from one offset to another in fractions of the line's width. Positive offsets lie
 * to the right of an open line, and outside a closed one.
 */
const COMPOUND_BANDS: Readonly<Record<string, readonly (readonly [from: number, to: number])[]>> = {
  double: [
    [-0.5, -1 / 6],
    [1 / 6, 0.5],
  ],
  triple: [
    [-0.5, -0.3],
    [-0.1, 0.1],
    [0.3, 0.5],
  ],
  thickThin: [
    [0, 0.5],
    [-0.5, -0.25],
  ],
  thinThick: [
    [-0.5, 0],
    [0.25, 0.5],
  ],
};

/** A path drawn as a compound line; `weight` in points. */
export const compoundPath = (key: string, segs: Segments, weight: number, kind: string, stroke: StrokeAttrs): VNode => (
  <path
    key={key}
    d={compoundOutline(segs, Math.max(weight, 1.5) / 72, kind)}
    fill={stroke.stroke}
    fill-opacity={stroke['stroke-opacity']}
    fill-rule="evenodd"
    stroke="none"
    pointer-events="none"
  />
);

/** The outlines of a compound line's bands as path data, to be filled by the even-odd rule. */
export function compoundOutline(segs: Segments, width: number, kind: string): string {
  const bands = COMPOUND_BANDS[kind];
  if (!bands) return '';
  let text = '';
  for (const line of flattenPath(segs, 0.004)) {
    const points = distinctPoints(line.pts);
    if (line.closed && points.length > 1 && pointDistance(points[0]!, points.at(-1)!) < SAME_PLACE) points.pop();
    if (points.length < 2) continue;
    const closed = line.closed && points.length > 2;
    const side = closed && signedArea(points) > 0 ? -width : width;
    for (const [from, to] of bands) {
      const inner = offsetPolyline(points, from * side, closed);
      const outer = offsetPolyline(points, to * side, closed);
      text += closed ? ring(inner) + ring(outer) : ring([...inner, ...outer.reverse()]);
    }
  }
  return text;
}

const ring = (points: readonly Point[]): string =>
  `${points.map(({ x, y }, i) => `${i ? 'L' : 'M'}${round5(x)} ${round5(y)}`).join('')}Z`;

/** The unit normal of a leg, to the right of its direction on the screen. */
const normal = (a: Point, b: Point): Point => unitVector({ x: a.y - b.y, y: b.x - a.x });

/** The points moved sideways; a sharp corner moves out four times the distance at most. */
function offsetPolyline(points: readonly Point[], distance: number, closed: boolean): Point[] {
  const last = points.length - 1;
  return points.map((p, i) => {
    const before = closed || i > 0 ? normal(points[i ? i - 1 : last]!, p) : undefined;
    const after = closed || i < last ? normal(p, points[i < last ? i + 1 : 0]!) : undefined;
    const one = before ?? after;
    if (!one) return p;
    let half = one;
    if (before && after) {
      const sum = { x: before.x + after.x, y: before.y + after.y };
      const length = Math.hypot(sum.x, sum.y);
      if (length >= 1e-9) half = { x: sum.x / length, y: sum.y / length };
    }
    const miter = Math.min(4, 1 / Math.max(0.25, half.x * one.x + half.y * one.y));
    return { x: p.x + half.x * distance * miter, y: p.y + half.y * distance * miter };
  });
}
