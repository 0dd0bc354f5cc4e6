import type { Point } from '../types/index.ts';
import type { Diagram } from './diagram.ts';

const TURN = 2 * Math.PI;

/** A ring, clockwise from the top in the order in which the shapes stand now, with equal gaps between them. */
export function circularPlace({ sizes, flowOrder, spacing }: Diagram): Point[] {
  const room = (node: number) => Math.max(sizes[node]!.w, sizes[node]!.h) + spacing;
  const length = flowOrder.reduce((sum, node) => sum + room(node), 0);
  let passed = -room(flowOrder[0]!) / 2;
  const directions = flowOrder.map(node => {
    const angle = -TURN / 4 + (TURN * (passed + room(node) / 2)) / length;
    passed += room(node);
    return { x: Math.cos(angle), y: Math.sin(angle) };
  });

  // The way across is shorter than the way round: on a small ring neighbours could touch.
  let radius = length / TURN;
  directions.forEach((a, i) => {
    const next = (i + 1) % directions.length;
    if (next === i) return;
    const b = directions[next]!;
    const [p, q] = [sizes[flowOrder[i]!]!, sizes[flowOrder[next]!]!];
    const apart = (size: 'w' | 'h', way: number) => ((p[size] + q[size]) / 2 + spacing / 4) / Math.abs(way);
    radius = Math.max(radius, Math.min(apart('w', b.x - a.x), apart('h', b.y - a.y)));
  });

  const places: Point[] = [];
  flowOrder.forEach((node, i) => {
    const { x, y } = directions[i]!;
    places[node] = { x: radius * x, y: radius * y };
  });
  return places;
}
