import type { Point } from '../types/index.ts';
import { type Diagram, gapFor } from './diagram.ts';
import { clearRadius, onCircle, TURN } from './ring.ts';
import { ringOrder } from './ring-order.ts';

/** A ring, clockwise from the top in the order in which the connectors lead, with equal gaps between the shapes. */
export function circularPlace(diagram: Diagram): Point[] {
  const { sizes, spacing } = diagram;
  const order = diagram.isOrdered ? diagram.flowOrder : ringOrder(diagram);
  const widest = (node: number) => Math.max(sizes[node]!.w, sizes[node]!.h);
  const steps = order.map((node, i) => {
    const next = order[(i + 1) % order.length]!;
    return (widest(node) + widest(next)) / 2 + gapFor(diagram, spacing, [[node, next]], 'w');
  });
  const length = steps.reduce((sum, step) => sum + step, 0);
  let passed = 0;
  const ring = order.map((node, i) => {
    const angle = -TURN / 4 + (TURN * passed) / length;
    passed += steps[i]!;
    return { node, angle };
  });
  // The way across is shorter than the way round: on a small ring neighbours could touch.
  const radius = Math.max(length / TURN, clearRadius(diagram, ring, spacing / 4, 0.4 * spacing));
  const places: Point[] = [];
  for (const [i, node] of order.entries()) places[node] = onCircle(radius, ring[i]!.angle);
  return places;
}
