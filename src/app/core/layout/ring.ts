import type { Point } from '../types/index.ts';

export const TURN = 2 * Math.PI;

export interface OnRing {
  /** Radians, clockwise from the right. */
  angle: number;
  size: { w: number; h: number };
}

/** The least radius at which shapes on a ring, given in their order round it, keep the gap from their neighbours. */
export function clearRadius(ring: readonly OnRing[], gap: number): number {
  let radius = 0;
  ring.forEach((a, i) => {
    const b = ring[(i + 1) % ring.length]!;
    if (a === b) return;
    const dx = Math.abs(Math.cos(b.angle) - Math.cos(a.angle));
    const dy = Math.abs(Math.sin(b.angle) - Math.sin(a.angle));
    const besides = ((a.size.w + b.size.w) / 2 + gap) / dx;
    const below = ((a.size.h + b.size.h) / 2 + gap) / dy;
    radius = Math.max(radius, Math.min(besides, below));
  });
  return radius;
}

export const onCircle = (radius: number, angle: number): Point => ({
  x: radius * Math.cos(angle),
  y: radius * Math.sin(angle),
});
