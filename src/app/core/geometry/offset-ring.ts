import type { Point } from '../types/index.ts';
import { signedArea } from './polyline.ts';
import { pointDistance, unitVector } from './rect.ts';

/** A sharp corner moves by so many times the distance at most. */
export const LONGEST_MITER = 4;

type Ring = readonly Point[];

const isSame = (p: Point | undefined, q: Point | undefined): boolean => Boolean(p && q) && pointDistance(p!, q!) < 1e-9;

/** Without repeated points. */
export function distinct(points: Ring): Point[] {
  const ring = points.filter((p, i) => !isSame(points[i - 1], p));
  if (ring.length > 2 && isSame(ring[0], ring.at(-1))) ring.pop();
  return ring;
}

export const after = (ring: Ring, i: number): Point => ring[(i + 1) % ring.length]!;

/** For each side of a ring, from each point to the next, the vector of the length 1 that leads into the ring. */
export function inwards(ring: Ring): Point[] {
  const turned = signedArea(ring) > 0 ? 1 : -1;
  return ring.map((p, i) => unitVector({ x: turned * (p.y - after(ring, i).y), y: turned * (after(ring, i).x - p.x) }));
}

/** Moves every side of a ring inwards by the distance, or outwards when it is negative. */
export function offsetRing(points: Ring, distance: number): Point[] {
  const ring = distinct(points);
  if (ring.length < 3) return [...points];
  const sides = inwards(ring);
  return ring.map((p, i) => {
    const [a, c] = [sides.at(i - 1)!, sides[i]!];
    const b = unitVector({ x: a.x + c.x, y: a.y + c.y });
    const by = distance / Math.max(1 / LONGEST_MITER, b.x * a.x + b.y * a.y);
    return { x: p.x + by * b.x, y: p.y + by * b.y };
  });
}
