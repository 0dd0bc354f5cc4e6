import { type Cubic, cubicAt, cubicPart } from '../core/geometry/curves.ts';
import { pointDistance } from '../core/geometry/rect.ts';
import type { Point, Segments } from '../core/types/index.ts';

/** The curve with the given place in a path; nothing for another segment. */
function curveAt(segs: Segments, i: number): Cubic | undefined {
  const before = segs[i - 1];
  const curve = segs[i];
  if (curve?.[0] !== 2 || !before || before[0] === 3) return undefined;
  const [x, y] = before.slice(-2) as [number, number];
  const [, ax, ay, bx, by, ex, ey] = curve;
  return [
    { x, y },
    { x: ax, y: ay },
    { x: bx, y: by },
    { x: ex, y: ey },
  ];
}

const STEPS = 20;

/** Where a curve that leads away from a point is `distance` away from it, as its parameter. */
function parameterAt(curve: Cubic, from: Point, distance: number): number {
  const along = (axis: 'x' | 'y', t: number) =>
    cubicAt(curve[0][axis], curve[1][axis], curve[2][axis], curve[3][axis], t);
  let [near, far] = [0, 1];
  for (let i = 0; i < STEPS; i++) {
    const t = (near + far) / 2;
    if (pointDistance(from, { x: along('x', t), y: along('y', t) }) < distance) near = t;
    else far = t;
  }
  return far;
}

/**
 * The path without what lies within `by` of its start or its end, and the point where it was cut; nothing unless curves
 * alone lead out of there.
 */
export function cutCurve(segs: Segments, at: 'start' | 'end', by: number): { segs: Segments; cut: Point } | undefined {
  const [first, step] = at === 'start' ? [1, 1] : [segs.length - 1, -1];
  let tip: Point | undefined;
  for (let i = first; ; i += step) {
    const forward = curveAt(segs, i);
    if (!forward) return undefined;
    const curve: Cubic = at === 'start' ? forward : cubicPart(forward, 1, 0);
    tip ??= curve[0];
    if (pointDistance(tip, curve[3]) <= by) continue;
    const [cut, a, b, rest] = cubicPart(curve, parameterAt(curve, tip, by), 1);
    if (at === 'end') return { cut, segs: [...segs.slice(0, i), [2, b.x, b.y, a.x, a.y, cut.x, cut.y]] };
    return { cut, segs: [[0, cut.x, cut.y], [2, a.x, a.y, b.x, b.y, rest.x, rest.y], ...segs.slice(i + 1)] };
  }
}
