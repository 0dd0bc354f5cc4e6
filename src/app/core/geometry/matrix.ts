import { rounded } from '../../lib/round.ts';
import type { Matrix, Point } from '../types/index.ts';

export const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];

/** A·B: B is applied to a point first. */
export function multiplyMatrix(A: Matrix, B: Matrix): Matrix {
  const [a, b, c, d, e, f] = A;
  const [a2, b2, c2, d2, e2, f2] = B;
  return [a * a2 + c * b2, b * a2 + d * b2, a * c2 + c * d2, b * c2 + d * d2, a * e2 + c * f2 + e, b * e2 + d * f2 + f];
}

export const translateMatrix = (dx: number, dy: number): Matrix => [1, 0, 0, 1, dx, dy];

export const scaleMatrix = (sx: number, sy = sx): Matrix => [sx, 0, 0, sy, 0, 0];

/** Degrees; a positive angle turns counter-clockwise on the screen. */
export function rotateMatrix(degrees: number): Matrix {
  const angle = (-degrees * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return [cos, sin, -sin, cos, 0, 0];
}

/** Turns about a point. */
export const rotateAbout = (degrees: number, { x, y }: Point): Matrix =>
  multiplyMatrix(translateMatrix(x, y), multiplyMatrix(rotateMatrix(degrees), translateMatrix(-x, -y)));

export function apply(M: Matrix, p: Point): Point {
  return { x: M[0] * p.x + M[2] * p.y + M[4], y: M[1] * p.x + M[3] * p.y + M[5] };
}

/** The linear part only. */
export function applyToVector(M: Matrix, v: Point): Point {
  return { x: M[0] * v.x + M[2] * v.y, y: M[1] * v.x + M[3] * v.y };
}

/** How much a matrix enlarges, all in all. */
export const enlargement = ([a, b, c, d]: Matrix): number => Math.sqrt(Math.abs(a * d - b * c));

/** Never fails: a matrix without an inverse gives very large numbers. */
export function invertMatrix(M: Matrix): Matrix {
  const [a, b, c, d, e, f] = M;
  const det = a * d - b * c || 1e-12;
  return [d / det, -b / det, -c / det, a / det, (c * f - d * e) / det, (b * e - a * f) / det];
}

/** The text of an SVG transform. */
export function svgMatrix(M: Matrix): string {
  return `matrix(${M.map(value => rounded(value, 6)).join(' ')})`;
}
