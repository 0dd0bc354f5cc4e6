import type { Point } from '../types/index.ts';

export const TURN = 2 * Math.PI;

export interface OnRing {
  /** Radians, clockwise from the right. */
  angle: number;
  size: { w: number; h: number };
}

/** The least radius at which shapes on a ring keep the gap from each other. */
export function clearRadius(ring: readonly OnRing[], gap: number): number {
  let radius = 0;
  const spots = ring.map(({ angle, size: { w, h } }) => ({ x: Math.cos(angle), y: Math.sin(angle), w, h }));
  for (const [i, a] of spots.entries()) {
    for (let j = i + 1; j < spots.length; j++) {
      const b = spots[j]!;
      const besides = ((a.w + b.w) / 2 + gap) / Math.abs(b.x - a.x);
      const below = ((a.h + b.h) / 2 + gap) / Math.abs(b.y - a.y);
      radius = Math.max(radius, Math.min(besides, below));
    }
  }
  return radius;
}

export const onCircle = (radius: number, angle: number): Point => ({
  x: radius * Math.cos(angle),
  y: radius * Math.sin(angle),
});
