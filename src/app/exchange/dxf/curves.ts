import { arcSegments } from '../../core/geometry/curves.ts';
import { IDENTITY, multiplyMatrix } from '../../core/geometry/matrix.ts';
import { transformSegs } from '../../core/geometry/path.ts';
import type { Matrix, Point, Segments } from '../../core/types/index.ts';
import type { DxfObject } from './groups.ts';

/** A point of a polyline with the bulge of the part that follows it: the tangent of a quarter of its angle. */
export interface Vertex extends Point {
  b: number;
}

const MIRRORED: Matrix = [-1, 0, 0, 1, 0, 0];

/** From the plane that an entity lies in, at a height above it, to the drawing as seen from above. */
export function ocsMatrix(entity: DxfObject, elevation = 0): Matrix {
  const normal = [entity.num(210), entity.num(220), entity.num(230, 1)] as const;
  if (Math.abs(normal[0]) < 1e-9 && Math.abs(normal[1]) < 1e-9) return normal[2] < 0 ? MIRRORED : IDENTITY;
  const n = unit(normal);
  const isSteep = Math.abs(n[0]) < 1 / 64 && Math.abs(n[1]) < 1 / 64;
  const across = unit(cross(isSteep ? [0, 1, 0] : [0, 0, 1], n));
  const up = unit(cross(n, across));
  return [across[0], across[1], up[0], up[1], elevation * n[0], elevation * n[1]];
}

type Vector = readonly [x: number, y: number, z: number];

export const cross = ([a, b, c]: Vector, [x, y, z]: Vector): Vector => [b * z - c * y, c * x - a * z, a * y - b * x];

function unit(vector: Vector): Vector {
  const length = Math.hypot(...vector) || 1;
  return [vector[0] / length, vector[1] / length, vector[2] / length];
}

const TURN = 2 * Math.PI;

/** How far an arc turns counter-clockwise from one angle to another: more than nothing, and a full turn at most. */
export function arcSweep(start: number, end: number, fullTurn = TURN): number {
  const sweep = end - start;
  if (sweep > 1e-9 && sweep < fullTurn * (1 + 1e-6)) return Math.min(sweep, fullTurn);
  const rest = ((sweep % fullTurn) + fullTurn) % fullTurn;
  return rest > 1e-9 ? rest : fullTurn;
}

/** The same for angles in degrees; the sweep comes in radians. */
export const arcSweepOfDegrees = (start: number, end: number): number => (arcSweep(start, end, 360) * Math.PI) / 180;

/**
 * The part of the unit circle from one angle by a sweep, both in radians, taken through a matrix. The start isn't
 * emitted.
 */
export const arcSegs = (M: Matrix, start: number, sweep: number): Segments =>
  transformSegs(arcSegments(0, 0, 1, 1, start, sweep), M);

/** The same as a path of its own. */
export const arcPath = (M: Matrix, start: number, sweep: number): Segments => [
  ...transformSegs([[0, Math.cos(start), Math.sin(start)]], M),
  ...arcSegs(M, start, sweep),
];

export const circleMatrix = ({ x, y }: Point, radius: number): Matrix => [radius, 0, 0, radius, x, y];

/** An ellipse by its centre, the end of its longer axis from there, and its shorter axis as a part of that. */
export const ellipseMatrix = ({ x, y }: Point, axis: Point, ratio: number): Matrix =>
  multiplyMatrix([1, 0, 0, 1, x, y], [axis.x, axis.y, -axis.y * ratio, axis.x * ratio, 0, 0]);

/** A polyline whose parts may be arcs. */
export function bulgeSegs(vertices: readonly Vertex[], closed: boolean): Segments {
  const first = vertices[0]!;
  const segs: Segments = [[0, first.x, first.y]];
  const spans = closed ? vertices.length : vertices.length - 1;
  for (let i = 0; i < spans; i++) {
    const s = vertices[i]!;
    const t = vertices[i + 1] ?? first;
    if (Math.abs(s.b) <= 1e-9 || (s.x === t.x && s.y === t.y)) {
      segs.push([1, t.x, t.y]);
      continue;
    }
    const k = (1 - s.b * s.b) / (4 * s.b);
    const center = { x: (s.x + t.x) / 2 - (t.y - s.y) * k, y: (s.y + t.y) / 2 + (t.x - s.x) * k };
    const radius = Math.hypot(s.x - center.x, s.y - center.y);
    const start = Math.atan2(s.y - center.y, s.x - center.x);
    segs.push(...arcSegs(circleMatrix(center, radius), start, 4 * Math.atan(s.b)));
  }
  if (closed) segs.push([3]);
  return segs;
}

/** Points along a spline with the given degree, knots, control points and, if any, their weights. */
export function nurbsPoints(
  degree: number,
  knots: readonly number[],
  controls: readonly Point[],
  weights: readonly number[] | undefined,
  steps: number,
): Point[] {
  const count = controls.length;
  const from = knots[degree]!;
  const to = knots[count]!;
  if (!(to > from)) return [...controls];
  const points: Point[] = [];
  let span = degree;
  for (let step = 0; step <= steps; step++) {
    const at = from + ((to - from) * step) / steps;
    while (span < count - 1 && knots[span + 1]! <= at) span++;
    const near = Array.from({ length: degree + 1 }, (_, i) => {
      const { x, y } = controls[span - degree + i]!;
      const w = weights?.[span - degree + i] || 1;
      return [x * w, y * w, w] as [number, number, number];
    });
    for (let h = 1; h <= degree; h++) {
      for (let f = degree; f >= h; f--) {
        const m = f + span - degree;
        const width = knots[m + degree - h + 1]! - knots[m]!;
        const share = width ? (at - knots[m]!) / width : 0;
        for (const axis of [0, 1, 2] as const) {
          near[f]![axis] = (1 - share) * near[f - 1]![axis] + share * near[f]![axis];
        }
      }
    }
    const [x, y, w] = near[degree]!;
    points.push({ x: x / (w || 1), y: y / (w || 1) });
  }
  return points;
}

/** A smooth line through points. */
export function catmullRomSegs(points: readonly Point[], closed: boolean): Segments {
  const count = points.length;
  const at = (i: number) => points[closed ? (i + count) % count : Math.min(Math.max(i, 0), count - 1)]!;
  const segs: Segments = [[0, points[0]!.x, points[0]!.y]];
  for (let i = 0; i < (closed ? count : count - 1); i++) {
    const [before, from, to, after] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
    segs.push([
      2,
      from.x + (to.x - before.x) / 6,
      from.y + (to.y - before.y) / 6,
      to.x - (after.x - from.x) / 6,
      to.y - (after.y - from.y) / 6,
      to.x,
      to.y,
    ]);
  }
  if (closed) segs.push([3]);
  return segs;
}
