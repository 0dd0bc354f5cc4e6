import type { Point } from '../../../core/types/index.ts';

/** What a row that draws a spline says beside its end point. */
export interface SplineEnds {
  /** Its cells A, B, C and D: the second last knot and its weight, the first knot and its weight. */
  a: number;
  b: number;
  c: number;
  d: number;
}

/** Turns the coordinates of a formula, which may be fractions of the size, into inches. */
export interface FormulaScale {
  width: number;
  height: number;
  masterX: number;
  masterY: number;
}

const LIST = /^\s*(?:NURBS|POLYLINE)\(([^)]*)\)/i;

/** The numbers of a formula such as POLYLINE(1,1,0,0,2,1); none when it is something else. */
export function formulaNumbers(formula: string): number[] {
  const list = LIST.exec(formula)?.[1];
  return list === undefined ? [] : list.split(',').map(text => Number.parseFloat(text) || 0);
}

/** The factors of the x and y coordinates of a formula; type 0 means fractions of the size. */
export const formulaFactors = (xType: number, yType: number, scale: FormulaScale): [number, number] => [
  xType === 0 ? scale.width : scale.masterX,
  yType === 0 ? scale.height : scale.masterY,
];

/** More points say nothing that could be seen. */
const MOST_SAMPLES = 100_000;

/** Points along a spline, without its start; the last is the end. */
export function sampleNurbs(formula: string, start: Point, end: Point, ends: SplineEnds, scale: FormulaScale): Point[] {
  const [lastKnot = 0, rawDegree = 0, xType = 0, yType = 0, ...values] = formulaNumbers(formula);
  if (!rawDegree && !values.length) return [end];
  const degree = Math.min(7, Math.max(1, Math.floor(rawDegree)));
  const [fx, fy] = formulaFactors(xType, yType, scale);

  const points = [start];
  const knots = [ends.c];
  const weights = [ends.d || 1];
  for (let i = 0; i + 3 < values.length; i += 4) {
    points.push({ x: values[i]! * fx, y: values[i + 1]! * fy });
    knots.push(values[i + 2]!);
    weights.push(values[i + 3]!);
  }
  points.push(end);
  knots.push(ends.a, lastKnot);
  weights.push(ends.b || 1);
  for (let i = 1; i < knots.length; i++) knots[i] = Math.max(knots[i]!, knots[i - 1]!);
  while (knots.length < points.length + degree + 1) knots.push(knots.at(-1)!);

  const from = knots[degree]!;
  const to = knots[points.length]!;
  if (!(to > from)) return [end];
  const count = Math.min(MOST_SAMPLES, Math.max(8, 8 * points.length));
  const samples: Point[] = [];
  // The span moves on with the parameter, so that long splines take no longer for each point.
  let span = degree;
  for (let i = 1; i < count; i++) {
    const t = from + ((to - from) * i) / count;
    while (span < points.length - 1 && knots[span + 1]! <= t) span++;
    samples.push(pointAt(t, span, degree, points, knots, weights));
  }
  samples.push(end);
  return samples;
}

/** De Boor's algorithm on the weighted points. */
function pointAt(
  t: number,
  span: number,
  degree: number,
  points: readonly Point[],
  knots: readonly number[],
  weights: readonly number[],
): Point {
  const last = points.at(-1)!;
  const d = Array.from({ length: degree + 1 }, (_, j): [number, number, number] => {
    const at = span - degree + j;
    const { x, y } = points[at] ?? last;
    const w = weights[at] ?? 1;
    return [x * w, y * w, w];
  });
  for (let r = 1; r <= degree; r++) {
    for (let j = degree; j >= r; j--) {
      const low = knots[span - degree + j]!;
      const width = (knots[j + 1 + span - r] ?? low) - low;
      const k = width ? (t - low) / width : 0;
      d[j] = [0, 1, 2].map(axis => (1 - k) * d[j - 1]![axis]! + k * d[j]![axis]!) as [number, number, number];
    }
  }
  const [x, y, w] = d[degree]!;
  return { x: x / (w || 1), y: y / (w || 1) };
}
