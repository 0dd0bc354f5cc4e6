import { type Diagram, neighboursOf } from './diagram.ts';

/** With more links or shapes than this none is tried at other places. */
const MAX_SIFTED = 120;
const ROUNDS = 6;

/**
 * The shapes in an order round a ring: each after the one that leads to it where that can be, so that few links cross.
 * Begins with the first one as they stand now.
 */
export function ringOrder(diagram: Diagram): number[] {
  const { out, flowOrder } = diagram;
  const links = out.flatMap((next, node) => next.map(other => [node, other] as const));
  const followed = alongLinks(diagram);
  const isFew = links.length <= MAX_SIFTED && flowOrder.length <= MAX_SIFTED;
  const order = isFew && links.length > 0 ? sifted(followed, links) : followed;
  const first = order.indexOf(flowOrder[0]!);
  const turned = [...order.slice(first), ...order.slice(0, first)];
  // The way round in which more links lead on.
  const places = placesIn(turned);
  const forward = links.reduce((sum, [from, to]) => {
    const step = (places[to]! - places[from]! + turned.length) % turned.length;
    return sum + Math.sign(turned.length - 2 * step);
  }, 0);
  return forward >= 0 ? turned : [turned[0]!, ...turned.slice(1).reverse()];
}

function placesIn(order: readonly number[]): number[] {
  const places: number[] = [];
  for (const [i, node] of order.entries()) places[node] = i;
  return places;
}

/** From shape to shape along the links; of several ways on, the one that leads least far first. */
function alongLinks(diagram: Diagram): number[] {
  const { out, flowOrder } = diagram;
  const neighbours = neighboursOf(diagram);
  const order = new Set<number>();
  // Where they stand now says where the ring begins, and nothing else: laid out again, all stay.
  for (const start of [flowOrder[0]!, ...out.keys()]) {
    const waiting = [start];
    for (let node = waiting.pop(); node !== undefined; node = waiting.pop()) {
      if (order.has(node)) continue;
      order.add(node);
      const next = [...new Set([...out[node]!, ...neighbours[node]!])].filter(other => !order.has(other));
      waiting.push(...next.reverse());
    }
  }
  return [...order];
}

/** Moves single shapes to the places at which their links cross fewest others, and are shortest. */
function sifted(start: readonly number[], links: readonly (readonly [number, number])[]): number[] {
  let order = [...start];
  for (let round = 0; round < ROUNDS; round++) {
    let isBetter = false;
    for (const node of start) {
      const others = order.filter(other => other !== node);
      let best = order;
      let least = costOf(node, order, links);
      for (let i = 0; i < order.length; i++) {
        const tried = [...others.slice(0, i), node, ...others.slice(i)];
        const cost = costOf(node, tried, links);
        if (cost > least - 1e-9) continue;
        [best, least, isBetter] = [tried, cost, true];
      }
      order = best;
    }
    if (!isBetter) break;
  }
  return order;
}

/** How often the links of a shape cross others, and by less than one crossing, how far they reach. */
function costOf(node: number, order: readonly number[], links: readonly (readonly [number, number])[]): number {
  const places = placesIn(order);
  let cost = 0;
  for (const [a, b] of links) {
    if (a !== node && b !== node) continue;
    const [p, q] = [places[a]!, places[b]!].sort((x, y) => x - y) as [number, number];
    cost += Math.min(q - p, order.length - q + p) / (order.length * links.length);
    for (const [c, d] of links) {
      const [r, s] = [places[c]!, places[d]!];
      const isApart = r !== p && r !== q && s !== p && s !== q;
      if (isApart && (r > p && r < q) !== (s > p && s < q)) cost++;
    }
  }
  return cost;
}
