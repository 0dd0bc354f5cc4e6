import type { Point, Segment, Segments } from '../types/index.ts';

export function cubicAt(p0: number, c1: number, c2: number, p3: number, t: number): number {
  const u = 1 - t;
  return u * u * u * p0 + 3 * u * u * t * c1 + 3 * u * t * t * c2 + t * t * t * p3;
}

/** A curve by its start, two control points and its end. */
export type Cubic = readonly [Point, Point, Point, Point];

/** The part of a curve between two parameters; backwards when the second is less. */
export function cubicPart(curve: Cubic, from: number, to: number): Cubic {
  const blossom = (r: number, s: number, t: number): Point => {
    const along = (axis: 'x' | 'y') => {
      const [a, b, c, d] = curve.map(p => p[axis]) as [number, number, number, number];
      const mix = (p: number, q: number, k: number) => p + (q - p) * k;
      const [ab, bc, cd] = [mix(a, b, r), mix(b, c, r), mix(c, d, r)];
      return mix(mix(ab, bc, s), mix(bc, cd, s), t);
    };
    return { x: along('x'), y: along('y') };
  };
  return [blossom(from, from, from), blossom(from, from, to), blossom(from, to, to), blossom(to, to, to)];
}

/** Parameters strictly between 0 and 1 at which the coordinate turns round. */
export function cubicExtrema(p0: number, c1: number, c2: number, p3: number): number[] {
  const A = -p0 + 3 * c1 - 3 * c2 + p3;
  const B = 2 * (p0 - 2 * c1 + c2);
  const C = c1 - p0;
  const roots: number[] = [];
  if (Math.abs(A) < 1e-12) {
    if (Math.abs(B) > 1e-12) roots.push(-C / B);
  } else {
    const discriminant = B * B - 4 * A * C;
    if (discriminant >= 0) {
      const root = Math.sqrt(discriminant);
      roots.push((-B + root) / (2 * A), (-B - root) / (2 * A));
    }
  }
  return roots.filter(t => t > 0 && t < 1);
}

/**
 * An elliptical arc as cubics, the start point not emitted. Angles in radians; a positive sweep runs clockwise on the
 * screen. There is always at least one segment.
 */
export function arcSegments(
  cx: number,
  cy: number,
  rx: number,
  ry: number,
  start: number,
  sweep: number,
  rotation = 0,
): Segments {
  const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
  const step = sweep / count;
  const pull = (4 / 3) * Math.tan(step / 4);
  const cos = Math.cos(rotation);
  const sin = Math.sin(rotation);
  const place = (u: number, v: number): [number, number] => [
    cx + rx * u * cos - ry * v * sin,
    cy + rx * u * sin + ry * v * cos,
  ];
  return Array.from({ length: count }, (_, k): Segment => {
    const from = start + k * step;
    const to = start + (k + 1) * step;
    return [
      2,
      ...place(Math.cos(from) - pull * Math.sin(from), Math.sin(from) + pull * Math.cos(from)),
      ...place(Math.cos(to) + pull * Math.sin(to), Math.sin(to) - pull * Math.cos(to)),
      ...place(Math.cos(to), Math.sin(to)),
    ];
  });
}

/** Makes the last segment end exactly at the given point; without segments there is a line to it. */
function endAt(segs: Segments, p: Point): Segments {
  const last = segs.at(-1);
  if (last?.[0] !== 2) return [[1, p.x, p.y]];
  last[5] = p.x;
  last[6] = p.y;
  return segs;
}

const signedAngle = (ux: number, uy: number, vx: number, vy: number) =>
  Math.atan2(ux * vy - uy * vx, ux * vx + uy * vy);

/** The arc of an SVG path as cubics, the start point not emitted; the rotation in degrees. */
export function arcToCubics(
  from: Point,
  rx: number,
  ry: number,
  rotation: number,
  largeArc: boolean,
  sweep: boolean,
  to: Point,
): Segments {
  const straight: Segments = [[1, to.x, to.y]];
  if (!rx || !ry || !Number.isFinite(rx) || !Number.isFinite(ry) || (from.x === to.x && from.y === to.y)) {
    return straight;
  }
  let a = Math.abs(rx);
  let b = Math.abs(ry);
  const phi = (rotation * Math.PI) / 180;
  const cos = Math.cos(phi);
  const sin = Math.sin(phi);
  const hx = (from.x - to.x) / 2;
  const hy = (from.y - to.y) / 2;
  const x1 = cos * hx + sin * hy;
  const y1 = -sin * hx + cos * hy;
  const excess = (x1 * x1) / (a * a) + (y1 * y1) / (b * b);
  if (excess > 1) {
    a *= Math.sqrt(excess);
    b *= Math.sqrt(excess);
  }
  const reach = a * a * y1 * y1 + b * b * x1 * x1;
  const factor = Math.sqrt(Math.max(0, (a * a * b * b - reach) / reach)) * (largeArc === sweep ? -1 : 1);
  const ux = (factor * a * y1) / b;
  const uy = (-factor * b * x1) / a;
  const cx = cos * ux - sin * uy + (from.x + to.x) / 2;
  const cy = sin * ux + cos * uy + (from.y + to.y) / 2;
  const start = signedAngle(1, 0, (x1 - ux) / a, (y1 - uy) / b);
  let turn = signedAngle((x1 - ux) / a, (y1 - uy) / b, (-x1 - ux) / a, (-y1 - uy) / b);
  if (!sweep && turn > 0) turn -= 2 * Math.PI;
  if (sweep && turn < 0) turn += 2 * Math.PI;
  if (![cx, cy, a, b, start, turn].every(Number.isFinite)) return straight;
  return endAt(arcSegments(cx, cy, a, b, start, turn, phi), to);
}

/** Into the range from 0 up to a full turn. */
const positiveAngle = (angle: number) => ((angle % (2 * Math.PI)) + 2 * Math.PI) % (2 * Math.PI);

/**
 * The elliptical arc from `begin` through `middle` to `end` as cubics, the start point not emitted. `angle` (radians) is
 * that of the ellipse's major axis, `ratio` that of its axes.
 */
export function arcThroughPoints(begin: Point, middle: Point, end: Point, angle: number, ratio: number): Segments {
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const intoFrame = (p: Point): Point => ({ x: p.x * cos + p.y * sin, y: (-p.x * sin + p.y * cos) * ratio });
  const p1 = intoFrame(begin);
  const p2 = intoFrame(middle);
  const p3 = intoFrame(end);
  const D = 2 * (p1.x * (p2.y - p3.y) + p2.x * (p3.y - p1.y) + p3.x * (p1.y - p2.y));
  if (!(Math.abs(D) >= 1e-12) || !ratio) return [[1, end.x, end.y]];
  const s1 = p1.x * p1.x + p1.y * p1.y;
  const s2 = p2.x * p2.x + p2.y * p2.y;
  const s3 = p3.x * p3.x + p3.y * p3.y;
  const ux = (s1 * (p2.y - p3.y) + s2 * (p3.y - p1.y) + s3 * (p1.y - p2.y)) / D;
  const uy = (s1 * (p3.x - p2.x) + s2 * (p1.x - p3.x) + s3 * (p2.x - p1.x)) / D;
  const radius = Math.hypot(p1.x - ux, p1.y - uy);
  const a1 = Math.atan2(p1.y - uy, p1.x - ux);
  let sweep = positiveAngle(Math.atan2(p3.y - uy, p3.x - ux) - a1);
  if (positiveAngle(Math.atan2(p2.y - uy, p2.x - ux) - a1) > sweep) sweep -= 2 * Math.PI;
  const outOfFrame = (x: number, y: number): [number, number] => [
    x * cos - (y / ratio) * sin,
    x * sin + (y / ratio) * cos,
  ];
  const segs = arcSegments(ux, uy, radius, radius, a1, sweep).map((seg): Segment => {
    if (seg[0] !== 2) return seg;
    return [2, ...outOfFrame(seg[1], seg[2]), ...outOfFrame(seg[3], seg[4]), ...outOfFrame(seg[5], seg[6])];
  });
  return endAt(segs, end);
}
