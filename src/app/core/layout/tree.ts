import type { Point } from '../types/index.ts';
import { type Diagram, gapFor, roomOf } from './diagram.ts';
import type { Forest } from './forest.ts';
import { untangledForest } from './untangled.ts';

/** A hierarchy: every shape in the middle above those that hang below it. */
export function treePlace(diagram: Diagram): Point[] {
  const place = (forest: Forest) => placeTrees(diagram, forest);
  return place(untangledForest(diagram, place));
}

function placeTrees(diagram: Diagram, forest: Forest): Point[] {
  const { roots, children, depths, downwards } = forest;
  const { spacing } = diagram;
  const rowWidth = (nodes: readonly number[]) =>
    nodes.reduce((sum, node) => sum + widths[node]!, 0) + spacing * (nodes.length - 1);
  const widths: number[] = [];
  for (const node of downwards.toReversed()) widths[node] = Math.max(roomOf(diagram, node), rowWidth(children[node]!));

  const middles = bandMiddles(diagram, forest);
  const places: Point[] = [];
  const place = (node: number, left: number) => {
    places[node] = { x: left + widths[node]! / 2, y: middles[depths[node]!]! };
  };
  let left = 0;
  for (const root of roots) {
    place(root, left);
    left += widths[root]! + 2 * spacing;
  }
  for (const node of downwards) {
    let at = places[node]!.x - rowWidth(children[node]!) / 2;
    for (const child of children[node]!) {
      place(child, at);
      at += widths[child]! + spacing;
    }
  }
  return places;
}

/** Where the middle of each depth lies: it is as high as its highest shape. */
function bandMiddles(diagram: Diagram, { depths, children }: Forest): number[] {
  const { sizes } = diagram;
  const heights: number[] = [];
  const links: (readonly [number, number])[][] = depths.map(() => []);
  for (const [node, depth] of depths.entries()) {
    heights[depth] = Math.max(heights[depth] ?? 0, sizes[node]!.h);
    links[depth]!.push(...children[node]!.map(child => [node, child] as const));
  }
  let top = 0;
  return heights.map((height, depth) => {
    const middle = top + height / 2;
    top += height + gapFor(diagram, diagram.rankGap, links[depth]!);
    return middle;
  });
}

/** From the rightmost middle of a tree to the next tree, in inches. */
const TREE_STEP = 2;

/** A hierarchy as an indented list: every shape below the one before it, those that hang below it further in. */
export function compactPlace(diagram: Diagram): Point[] {
  const place = (forest: Forest) => placeLists(diagram, forest);
  return place(untangledForest(diagram, place));
}

function placeLists(diagram: Diagram, { roots, children }: Forest): Point[] {
  const { sizes, spacing } = diagram;
  const places: Point[] = [];
  let indent = 0;
  let lastMiddle = -Infinity;
  let right = -Infinity;
  const height = Math.max(...roots.map(root => sizes[root]!.h));
  for (const root of roots) {
    // In one row, so that the trees stay in their order when they are laid out again.
    let top = (height - sizes[root]!.h) / 2;
    const waiting = [{ node: root, left: indent }];
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const { node, left } = next;
      const { w, h } = sizes[node]!;
      places[node] = { x: left + w / 2, y: top + h / 2 };
      top += h + 0.6 * spacing;
      lastMiddle = Math.max(lastMiddle, left + w / 2);
      right = Math.max(right, left + w);
      const inner = left + Math.max(0.4, spacing) + w / 4;
      for (const child of children[node]!.toReversed()) waiting.push({ node: child, left: inner });
    }
    // Wide shapes need more room.
    indent = Math.max(lastMiddle + TREE_STEP, right + spacing);
  }
  return places;
}
