/*
 * Works out where the boxes of a pivot diagram go, without touching a page. One pass from the
 * leaves up measures how much room each subtree needs across the flow; a second from the top down
 * hands out that room and steps along the flow. Both reckon in `across` and `down`, so the same
 * code serves all four directions, and only `at` turns the result into x and y.
 */
import type { Rect } from '../../core/types/index.ts';
import type { PivotDirection } from './pivot-data.ts';
import type { PivotNode } from './pivot-tree.ts';

/** The middle and the size of a node's shape, and of the shape that names its breakdown. */
export interface PivotPlace {
  node: Rect;
  breakdown?: Rect;
}

const BREAK = { w: 1.3, h: 0.32 };
/** Between a node and its breakdown, and between that and the nodes below. */
const GAP_DOWN = 0.35;

/** Places all nodes around the top one, which stands at the origin. */
export function placePivotTree(
  top: PivotNode,
  dir: PivotDirection,
  sizeOf: (node: PivotNode) => { w: number; h: number },
): Map<PivotNode, PivotPlace> {
  const isSideways = dir === 'lr' || dir === 'rl';
  const gap = isSideways ? 0.25 : 0.3;
  const turned = ({ w, h }: { w: number; h: number }) => (isSideways ? { across: h, down: w } : { across: w, down: h });
  const breakSize = turned(BREAK);

  const spans = new Map<PivotNode, number>();
  const widthOf = (nodes: readonly PivotNode[]) =>
    nodes.reduce((sum, node) => sum + spans.get(node)!, 0) + gap * Math.max(0, nodes.length - 1);
  const measure = (node: PivotNode) => {
    node.children.forEach(measure);
    const own = turned(sizeOf(node)).across;
    const hasBreak = node.column !== undefined && !node.isCollapsed;
    // Two children 1.7 wide with a gap of 0.3 need 3.7, so their parent of 1.7 gets 3.7 as well. A
    // breakdown whose values are all hidden still needs room for its own box.
    spans.set(node, Math.max(own, widthOf(node.children), hasBreak ? breakSize.across : 0));
  };
  measure(top);

  const places = new Map<PivotNode, PivotPlace>();
  const center = spans.get(top)! / 2;
  const middle = turned(sizeOf(top)).down / 2;
  const sign = dir === 'bt' || dir === 'rl' ? -1 : 1;
  const at = (across: number, down: number, size: { w: number; h: number }): Rect => {
    const [a, d] = [across - center, sign * (down - middle)];
    return { ...(isSideways ? { x: d, y: a } : { x: a, y: d }), w: size.w, h: size.h };
  };
  const place = (node: PivotNode, start: number, from: number) => {
    const size = sizeOf(node);
    const { down } = turned(size);
    const span = spans.get(node)!;
    const across = start + span / 2;
    const placed: PivotPlace = { node: at(across, from + down / 2, size) };
    places.set(node, placed);
    if (node.column === undefined || node.isCollapsed) return;
    const below = from + down + GAP_DOWN;
    placed.breakdown = at(across, below + breakSize.down / 2, BREAK);
    // Centres the children when the node or its breakdown is wider than they are; otherwise this
    // is `start` itself.
    let next = start + (span - widthOf(node.children)) / 2;
    for (const child of node.children) {
      place(child, next, below + breakSize.down + GAP_DOWN);
      next += spans.get(child)! + gap;
    }
  };
  place(top, 0, 0);
  return places;
}
