import type { Point, Rect } from '../types/index.ts';

export const pointDistance = (p: Point, q: Point): number => Math.hypot(q.x - p.x, q.y - p.y);

export const lerpPoint = (p: Point, q: Point, t: number): Point => ({
  x: p.x + (q.x - p.x) * t,
  y: p.y + (q.y - p.y) * t,
});

/** The vector with the length 1; a zero vector stays. */
export function unitVector({ x, y }: Point): Point {
  const length = Math.hypot(x, y) || 1;
  return { x: x / length, y: y / length };
}

export const clamp = (v: number, lo: number, hi: number): number => (v < lo ? lo : Math.min(v, hi));

export const centerOf = ({ x, y, w, h }: Rect): Point => ({ x: x + w / 2, y: y + h / 2 });

type MaybeRect = Rect | null | undefined;

/** The smallest rectangle covering both; when one is missing, the other as it is. */
export function unionRect(r1: Rect, r2: MaybeRect): Rect;
export function unionRect(r1: MaybeRect, r2: Rect): Rect;
export function unionRect(r1: MaybeRect, r2: MaybeRect): Rect | null;
export function unionRect(r1: MaybeRect, r2: MaybeRect): Rect | null {
  if (!r1 || !r2) return r1 ?? r2 ?? null;
  const x = Math.min(r1.x, r2.x);
  const y = Math.min(r1.y, r2.y);
  return { x, y, w: Math.max(r1.x + r1.w, r2.x + r2.w) - x, h: Math.max(r1.y + r1.h, r2.y + r2.h) - y };
}

/** No points give an empty rectangle at the origin. */
export function pointsBounds(points: readonly Point[]): Rect {
  if (points.length === 0) return { x: 0, y: 0, w: 0, h: 0 };
  let x0 = Infinity;
  let y0 = Infinity;
  let x1 = -Infinity;
  let y1 = -Infinity;
  for (const { x, y } of points) {
    if (x < x0) x0 = x;
    if (x > x1) x1 = x;
    if (y < y0) y0 = y;
    if (y > y1) y1 = y;
  }
  return { x: x0, y: y0, w: x1 - x0, h: y1 - y0 };
}

/** The edge counts as inside. */
export const pointInRect = (r: Rect, p: Point, tol = 0): boolean =>
  p.x >= r.x - tol && p.x <= r.x + r.w + tol && p.y >= r.y - tol && p.y <= r.y + r.h + tol;

/** Whether no side of one differs from that of the other by the tolerance. */
export const isSameRect = (r1: Rect, r2: Rect, tol: number): boolean =>
  Math.abs(r1.x - r2.x) < tol &&
  Math.abs(r1.y - r2.y) < tol &&
  Math.abs(r1.w - r2.w) < tol &&
  Math.abs(r1.h - r2.h) < tol;

/** Rectangles that only touch don't intersect. */
export const rectsIntersect = (r1: Rect, r2: Rect, tol = 0): boolean =>
  r1.x - tol < r2.x + r2.w && r2.x - tol < r1.x + r1.w && r1.y - tol < r2.y + r2.h && r2.y - tol < r1.y + r1.h;

export const rectInside = (inner: Rect, outer: Rect, tol = 0): boolean =>
  inner.x >= outer.x - tol &&
  inner.y >= outer.y - tol &&
  inner.x + inner.w <= outer.x + outer.w + tol &&
  inner.y + inner.h <= outer.y + outer.h + tol;

export const inflateRect = (r: Rect, m: number): Rect => ({ x: r.x - m, y: r.y - m, w: r.w + 2 * m, h: r.h + 2 * m });
