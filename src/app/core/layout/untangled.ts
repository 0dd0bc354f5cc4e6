import { pointDistance, pointsBounds } from '../geometry/rect.ts';
import type { Point } from '../types/index.ts';
import type { Diagram } from './diagram.ts';
import { type Forest, type Growing, spanningForest } from './forest.ts';

/** With more shapes than this, or more links, all stay in their order; so do those of which too many hang below one. */
const [MAX_TRIED, MAX_SIBLINGS] = [120, 12];

/**
 * The trees of a diagram. Where links that belong to no tree cross others, shapes that hang below the same one change
 * places. `place` gives the middles of the shapes.
 */
export function untangledForest(diagram: Diagram & Growing, place: (forest: Forest) => Point[]): Forest {
  const { out, isOrdered } = diagram;
  let forest = spanningForest(diagram);
  const links = out.flatMap((next, node) =>
    next.filter(to => node < to || !out[to]!.includes(node)).map(to => [node, to] as const),
  );
  const isTree = links.length === out.length - forest.roots.length;
  if (isTree || isOrdered || Math.max(links.length, out.length) > MAX_TRIED) return forest;
  const costOf = (trees: Forest) => {
    const isInTree = ([a, b]: (typeof links)[0]) => trees.children[a]!.includes(b) || trees.children[b]!.includes(a);
    const others = links.filter(link => !isInTree(link));
    return tangle(others, [...others, ...links.filter(isInTree)], place(trees));
  };
  let least = costOf(forest);
  const improve = () => {
    // However the shapes stood before: laid out again, they stay.
    const flowOrder = [...new Set([...forest.roots, ...forest.downwards])];
    for (const siblings of [forest.roots, ...forest.children]) {
      if (siblings.length > MAX_SIBLINGS) continue;
      for (const node of siblings) {
        for (const at of siblings.keys()) {
          if (siblings[at] === node) continue;
          const trees = spanningForest({
            ...diagram,
            flowOrder: withMoved(flowOrder, siblings, node, at),
            siblingOrder: undefined,
          });
          const cost = costOf(trees);
          if (cost > least - 1e-6) continue;
          [forest, least] = [trees, cost];
          return true;
        }
      }
    }
    return false;
  };
  while (least >= 1 && improve());
  return forest;
}

/** An order in which one of some siblings has another place among them. */
function withMoved(order: readonly number[], siblings: readonly number[], node: number, at: number): number[] {
  const others = siblings.filter(other => other !== node);
  const now = [...others.slice(0, at), node, ...others.slice(at)];
  let next = 0;
  return order.map(one => (siblings.includes(one) ? now[next++]! : one));
}

type Links = readonly (readonly [from: number, to: number])[];

/** How often straight lines for some links cross any, and by less than one crossing, how far they reach. `all` begins with them. */
function tangle(some: Links, all: Links, places: readonly Point[]): number {
  let crossings = 0;
  let length = 0;
  for (const [i, [a, b]] of some.entries()) {
    const [p, q] = [places[a]!, places[b]!];
    length += pointDistance(p, q);
    for (let j = i + 1; j < all.length; j++) {
      const [c, d] = all[j]!;
      if (a === c || a === d || b === c || b === d) continue;
      const [r, s] = [places[c]!, places[d]!];
      if (sideOf(p, q, r) * sideOf(p, q, s) < 0 && sideOf(r, s, p) * sideOf(r, s, q) < 0) crossings++;
    }
  }
  const { w, h } = pointsBounds(places);
  return crossings + length / (some.length * (w + h + 1));
}

/** Above 0 for points on one side of the line through two others, below 0 on the other. */
const sideOf = (from: Point, to: Point, { x, y }: Point): number =>
  (to.x - from.x) * (y - from.y) - (to.y - from.y) * (x - from.x);
