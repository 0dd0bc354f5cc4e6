import type { Point } from '../types/index.ts';
import type { Diagram } from './diagram.ts';
import { clearRadius, onCircle, TURN } from './ring.ts';

/** A ring, clockwise from the top in the order in which the shapes stand now, with equal gaps between them. */
export function circularPlace({ sizes, flowOrder, spacing }: Diagram): Point[] {
  const room = (node: number) => Math.max(sizes[node]!.w, sizes[node]!.h) + spacing;
  const length = flowOrder.reduce((sum, node) => sum + room(node), 0);
  let passed = -room(flowOrder[0]!) / 2;
  const ring = flowOrder.map(node => {
    const angle = -TURN / 4 + (TURN * (passed + room(node) / 2)) / length;
    passed += room(node);
    return { angle, size: sizes[node]! };
  });
  // The way across is shorter than the way round: on a small ring neighbours could touch.
  const radius = Math.max(length / TURN, clearRadius(ring, spacing / 4));
  const places: Point[] = [];
  for (const [i, node] of flowOrder.entries()) places[node] = onCircle(radius, ring[i]!.angle);
  return places;
}
