import type { Point } from '../types/index.ts';
import { type Diagram, neighboursOf } from './diagram.ts';

const TURN = 2 * Math.PI;

/** A map: the shape with most neighbours in the middle, the others on rings round it by their distance. */
export function radialPlace(diagram: Diagram): Point[] {
  const { sizes, flowOrder, spacing, rankGap } = diagram;
  const neighbours = neighboursOf(diagram);
  const center = flowOrder.reduce((best, node) => (neighbours[node]!.length > neighbours[best]!.length ? node : best));
  const { children, outwards } = search(neighbours, center);

  // A shape needs as much of the turn as the shapes at the ends of its branches.
  const leaves: number[] = [];
  const leavesOf = (nodes: readonly number[]) => nodes.reduce((sum, node) => sum + leaves[node]!, 0);
  for (const node of outwards.toReversed()) leaves[node] = leavesOf(children[node]!) || 1;

  const largest = Math.max(...sizes.map(({ w, h }) => Math.max(w, h)));
  const step = largest + rankGap;
  const first = Math.max(step, (children[center]!.length * (largest + spacing)) / TURN);
  // A first ring that had to grow beyond the second one's place pushes the others out.
  const pushed = first < 2 * step ? 0 : first - step;
  const radiusOf = (depth: number) => (depth === 1 ? first : depth * step + pushed);

  const places: Point[] = [];
  places[center] = { x: 0, y: 0 };
  const wedges = new Map([[center, { from: -TURN / 4, angle: TURN, depth: 0 }]]);
  for (const node of outwards) {
    const { from, angle, depth } = wedges.get(node)!;
    const share = angle / leavesOf(children[node]!);
    const radius = radiusOf(depth + 1);
    let at = from;
    for (const child of children[node]!) {
      const own = share * leaves[child]!;
      const middle = at + own / 2;
      places[child] = { x: radius * Math.cos(middle), y: radius * Math.sin(middle) };
      wedges.set(child, { from: at, angle: own, depth: depth + 1 });
      at += own;
    }
  }

  // What nothing connects to the middle stands in a row below.
  const lowest = Math.max(...outwards.map(node => places[node]!.y));
  const y = Math.max(3 * step, lowest + step);
  let right: number | undefined;
  for (const node of flowOrder) {
    if (places[node]) continue;
    const half = sizes[node]!.w / 2;
    const x = right === undefined ? 0 : right + spacing + half;
    places[node] = { x, y };
    right = x + half;
  }
  return places;
}

/** The shapes that can be reached from one, nearest first, and for each those that are reached through it. */
function search(neighbours: readonly number[][], start: number): { children: number[][]; outwards: number[] } {
  const children: number[][] = neighbours.map(() => []);
  const reached = new Set([start]);
  for (const node of reached) {
    children[node] = neighbours[node]!.filter(other => !reached.has(other));
    for (const child of children[node]) reached.add(child);
  }
  return { children, outwards: [...reached] };
}
