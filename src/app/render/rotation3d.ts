import type { Effects, Point, Segment, Segments } from '../core/types/index.ts';
import { round5 } from './round.ts';

export type Rotation3D = NonNullable<Effects['rot3d']>;

/** Whether the shape is turned out of the page at all. */
export const isTurned = (rot: Rotation3D | undefined): rot is Rotation3D => Boolean(rot && (rot.x || rot.y || rot.z));

const radians = (degrees = 0) => (degrees * Math.PI) / 180;

/** The flat part of the rotation: [a, b, c, d] of an SVG matrix. */
function turn(rot: Rotation3D): [number, number, number, number] {
  const [ax, ay, az] = [radians(rot.x), radians(rot.y), radians(rot.z)];
  return [
    Math.cos(az) * Math.cos(ay) - Math.sin(az) * Math.sin(ay) * Math.sin(ax),
    Math.sin(az) * Math.cos(ay) + Math.cos(az) * Math.sin(ay) * Math.sin(ax),
    -Math.sin(az) * Math.cos(ax),
    Math.cos(az) * Math.cos(ax),
  ];
}

/** The SVG transform that shows a box of w by h turned about its centre, without perspective. */
export function rot3dMatrix(rot: Rotation3D, w: number, h: number): string {
  const [a, b, c, d] = turn(rot);
  const e = w / 2 - (a * w + c * h) / 2;
  const f = h / 2 - (b * w + d * h) / 2;
  return `matrix(${[a, b, c, d, e, f].map(round5).join(' ')})`;
}

/** The path turned about the centre of its box and seen in perspective; `perspective` is the angle of view. */
export function projectSegs(segs: Segments, rot: Rotation3D, w: number, h: number): Segments {
  const [a, b, c, d] = turn(rot);
  const [ax, ay] = [radians(rot.x), radians(rot.y)];
  const eye = Math.max(w, h, 0.01) / 2 / Math.tan(radians(Math.min(rot.perspective ?? 0, 120)) / 2);
  const project = (x: number, y: number): Point => {
    const [u, v] = [x - w / 2, y - h / 2];
    const depth = v * Math.sin(ax) - u * Math.sin(ay) * Math.cos(ax);
    const scale = eye / Math.max(eye + depth, eye / 5);
    return { x: w / 2 + (a * u + c * v) * scale, y: h / 2 + (b * u + d * v) * scale };
  };
  return segs.map((seg): Segment => {
    if (seg[0] === 3) return seg;
    const p = project(seg[1], seg[2]);
    if (seg[0] !== 2) return [seg[0], p.x, p.y];
    const q = project(seg[3], seg[4]);
    const end = project(seg[5], seg[6]);
    return [2, p.x, p.y, q.x, q.y, end.x, end.y];
  });
}
