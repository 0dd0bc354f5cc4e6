import { rounded } from '../round.ts';

/** Gives a point of a figure as it stands in the path text. */
export type PointText = (x: number, y: number) => string;

/** Left, top, right, bottom; not always in that order. */
export type Box = readonly [number, number, number, number];

export function svgNumber(value: number): string {
  return Number.isFinite(value) ? String(rounded(value, 3)) : '0';
}

/** Lines through points given as x and y in turn. */
export function linesText(at: PointText, points: readonly number[], first = 'M'): string {
  let text = '';
  for (let i = 0; i + 1 < points.length; i += 2) text += (i ? 'L' : first) + at(points[i]!, points[i + 1]!);
  return text;
}

/** Cubic curves, one for each three points; what is left over is dropped. */
export function curvesText(at: PointText, points: readonly number[]): string {
  let text = '';
  for (let i = 0; i + 5 < points.length; i += 6) {
    const handles = `${at(points[i]!, points[i + 1]!)} ${at(points[i + 2]!, points[i + 3]!)}`;
    text += `C${handles} ${at(points[i + 4]!, points[i + 5]!)}`;
  }
  return text;
}

export function boxText(at: PointText, [left, top, right, bottom]: Box): string {
  return `${linesText(at, [left, top, right, top, right, bottom, left, bottom])}Z`;
}

/** A box with corners rounded by quarter ellipses; with infinite radii the ellipse in the box. */
export function roundBoxText(at: PointText, box: Box, radiusX: number, radiusY: number): string {
  const left = Math.min(box[0], box[2]);
  const right = Math.max(box[0], box[2]);
  const top = Math.min(box[1], box[3]);
  const bottom = Math.max(box[1], box[3]);
  const rx = Math.min(Math.abs(radiusX), (right - left) / 2);
  const ry = Math.min(Math.abs(radiusY), (bottom - top) / 2);
  const hx = rx * (1 - 0.5523);
  const hy = ry * (1 - 0.5523);
  return [
    `M${at(left + rx, top)}L${at(right - rx, top)}`,
    curvesText(at, [right - hx, top, right, top + hy, right, top + ry]),
    `L${at(right, bottom - ry)}`,
    curvesText(at, [right, bottom - hy, right - hx, bottom, right - rx, bottom]),
    `L${at(left + rx, bottom)}`,
    curvesText(at, [left + hx, bottom, left, bottom - hy, left, bottom - ry]),
    `L${at(left, top + ry)}`,
    curvesText(at, [left, top + hy, left + hx, top, left + rx, top]),
    'Z',
  ].join('');
}

export interface Arc {
  center: [number, number];
  start: [number, number];
  end: [number, number];
  /** Points of the cubic curves after the start, as x and y in turn. */
  curves: number[];
}

/**
 * The arc of the ellipse in a box between the directions of two points; null when the box is flat. `turn` is 1 where
 * angles grow from the x axis towards the y axis, else -1.
 */
export function arcOf(box: Box, from: readonly number[], to: readonly number[], turn: 1 | -1): Arc | null {
  const [left, top, right, bottom] = box;
  const [cx, cy] = [(left + right) / 2, (top + bottom) / 2];
  const [rx, ry] = [Math.abs(right - left) / 2, Math.abs(bottom - top) / 2];
  if (!rx || !ry) return null;
  const angle = ([x = 0, y = 0]: readonly number[]) => Math.atan2((y - cy) / ry, (x - cx) / rx);
  const begin = angle(from);
  let sweep = turn * (angle(to) - begin);
  while (sweep <= 1e-9) sweep += 2 * Math.PI;

  const pieces = Math.max(2, Math.ceil(sweep / (Math.PI / 2)));
  const step = (turn * sweep) / pieces;
  const handle = (4 / 3) * Math.tan(step / 4);
  const on = (a: number): [number, number] => [cx + rx * Math.cos(a), cy + ry * Math.sin(a)];
  const curves: number[] = [];
  for (let i = 0; i < pieces; i++) {
    const a = begin + i * step;
    const b = a + step;
    const [ax, ay] = on(a);
    const [bx, by] = on(b);
    curves.push(ax - handle * rx * Math.sin(a), ay + handle * ry * Math.cos(a));
    curves.push(bx + handle * rx * Math.sin(b), by - handle * ry * Math.cos(b), bx, by);
  }
  return { center: [cx, cy], start: on(begin), end: on(begin + turn * sweep), curves };
}
