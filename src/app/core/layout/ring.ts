import type { Point } from '../types/index.ts';
import { type Diagram, gapFor } from './diagram.ts';

export const TURN = 2 * Math.PI;

export interface OnRing {
  node: number;
  /** Radians, clockwise from the right. */
  angle: number;
}

/** The least radius at which shapes on a ring keep the gap from each other, and linked ones what their link needs. */
export function clearRadius(diagram: Diagram, ring: readonly OnRing[], gap: number, linked = gap): number {
  const spots = ring.map(({ node, angle }) => ({ x: Math.cos(angle), y: Math.sin(angle), ...diagram.sizes[node]! }));
  let radius = 0;
  const keepApart = (i: number, j: number, w: number, h: number) => {
    const [a, b] = [spots[i]!, spots[j]!];
    const besides = ((a.w + b.w) / 2 + w) / Math.abs(b.x - a.x);
    const below = ((a.h + b.h) / 2 + h) / Math.abs(b.y - a.y);
    radius = Math.max(radius, Math.min(besides, below));
  };
  const places = new Map(ring.map(({ node }, i) => [node, i]));
  for (const [i, { node }] of ring.entries()) {
    for (let j = i + 1; j < ring.length; j++) keepApart(i, j, gap, gap);
    for (const other of diagram.out[node]!) {
      const [j, link] = [places.get(other), [[node, other]] as const];
      if (j !== undefined) keepApart(i, j, gapFor(diagram, linked, link, 'w'), gapFor(diagram, linked, link, 'h'));
    }
  }
  return radius;
}

export const onCircle = (radius: number, angle: number): Point => ({
  x: radius * Math.cos(angle),
  y: radius * Math.sin(angle),
});
