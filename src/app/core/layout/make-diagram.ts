/*
 * Turns shapes and connectors into the numbered form that a placement works on, where a shape is
 * known by its index in nodeIds and boxes must follow the same order. For a horizontal flow,
 * widths and heights are swapped, so that a placement need not tell the directions apart. The
 * order comes from where the shapes stand, unless the options give a complete one.
 */
import type { Rect } from '../types/index.ts';
import type { Diagram } from './diagram.ts';
import type { LayoutGraph } from './graph.ts';
import type { Arranging } from './layout-options.ts';
import type { Size } from './line-texts.ts';
import { type Flow, standingOrder } from './standing-order.ts';

/** The largest text between two shapes, by their numbers. */
function labelsOf(
  { nodeIds, edges, loops }: LayoutGraph,
  texts: ReadonlyMap<string, Size>,
  sized: (size: Size) => Size,
) {
  const labels = new Map<string, Size>();
  if (texts.size === 0) return labels;
  const numbers = new Map(nodeIds.map((id, i) => [id, i]));
  for (const { a, b, c } of [...edges, ...loops]) {
    const text = texts.get(c);
    if (!text) continue;
    // The key has a direction: "0,1" and "1,0" are kept apart, and a loop has the same number
    // twice.
    const key = `${numbers.get(a)},${numbers.get(b)}`;
    const [{ w, h }, other] = [sized(text), labels.get(key) ?? { w: 0, h: 0 }];
    // Each side grows by itself: texts of 1 by 0.2 and 0.6 by 0.4 between the same shapes give 1
    // by 0.4.
    labels.set(key, { w: Math.max(w, other.w), h: Math.max(h, other.h) });
  }
  return labels;
}

/** What a placement arranges, from the shapes of a page. `texts` gives what the texts of the connectors cover. */
export function diagramOf(
  boxes: readonly Rect[],
  graph: LayoutGraph,
  { isHorizontal, isReversed }: Flow,
  options: Arranging,
  texts: ReadonlyMap<string, Size>,
): Diagram {
  const sized = ({ w, h }: Size) => (isHorizontal ? { w: h, h: w } : { w, h });
  const links = adjacency(graph);
  return {
    sizes: boxes.map(sized),
    labels: labelsOf(graph, texts, sized),
    ...links,
    ...standingOrder(boxes, links, { isHorizontal, isReversed }),
    ...(options.order && givenOrder(graph, options.order)),
    spacing: options.spacing,
    rankGap: options.rankGap,
  };
}

export function adjacency({ nodeIds, edges }: Pick<LayoutGraph, 'nodeIds' | 'edges'>): Pick<Diagram, 'out' | 'into'> {
  const numbers = new Map(nodeIds.map((id, i) => [id, i]));
  // Sets make several connectors between the same two shapes count as one link.
  const out = nodeIds.map(() => new Set<number>());
  const into = nodeIds.map(() => new Set<number>());
  for (const { a, b } of edges) {
    const [from, to] = [numbers.get(a)!, numbers.get(b)!];
    out[from]!.add(to);
    into[to]!.add(from);
  }
  return { out: out.map(set => [...set]), into: into.map(set => [...set]) };
}

/** The same for an order of ids; nothing unless it names all shapes. */
function givenOrder(graph: LayoutGraph, order: readonly string[]): Partial<Diagram> {
  const numbers = new Map(graph.nodeIds.map((id, i) => [id, i]));
  // Repeated ids count at their first place and unknown ones drop out; a shape left out makes the
  // lengths differ below.
  const flowOrder = [...new Set(order)].flatMap(id => numbers.get(id) ?? []);
  if (flowOrder.length !== graph.nodeIds.length) return {};
  const ranks: number[] = [];
  // Inverts the order: flowOrder 2, 0, 1 gives node 2 rank 0, node 0 rank 1 and node 1 rank 2, by
  // which the neighbours are then sorted.
  for (const [rank, node] of flowOrder.entries()) ranks[node] = rank;
  const { out, into } = adjacency(graph);
  const sorted = (lists: typeof out) => lists.map(list => [...list].sort((a, b) => ranks[a]! - ranks[b]!));
  return { isOrdered: true, flowOrder, crossOrder: flowOrder, out: sorted(out), into: sorted(into) };
}
