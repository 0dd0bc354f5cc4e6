import type { LinkWay } from '../connectors/meant-ways.ts';
import type { Point } from '../types/index.ts';
import { columnOf, type Diagram, gapFor } from './diagram.ts';
import type { Forest } from './forest.ts';
import { untangledForest } from './untangled.ts';

/** A hierarchy: every shape in the middle above those that hang below it, and one line to all of these that branches. */
export function treePlace(diagram: Diagram): { places: Point[]; ways: Map<string, LinkWay> } {
  const rooms: Rooms = {
    column: kept(diagram, (node, parent) => columnOf(diagram, node, parent)),
    // A link between neighbours runs from one to the next.
    gap: kept(diagram, (left, right) => gapFor(diagram, diagram.spacing, [[left, right]], 'w')),
  };
  const place = (forest: Forest) => placeTrees(diagram, forest, rooms);
  // A branch stays on its side, however high it stands.
  const forest = untangledForest({ ...diagram, siblingOrder: diagram.crossOrder }, place);
  return { places: place(forest), ways: hangingWays(diagram, forest) };
}

/** How the links to the shapes below one run, by the numbers of both. Texts need lines of their own. */
function hangingWays(diagram: Diagram, forest: Forest): Map<string, LinkWay> {
  const { turns } = bandsOf(diagram, forest);
  const ways = new Map<string, LinkWay>();
  for (const [node, below] of forest.children.entries()) {
    const links = below.map(child => `${node},${child}`);
    if (links.some(link => diagram.labels.has(link))) continue;
    for (const link of links) ways.set(link, { lanes: [], turns: [turns[forest.depths[node]!]!], hangs: true });
  }
  return ways;
}

type OfTwo = (one: number, other: number) => number;

interface Rooms {
  /** The width of a shape with the text of its link with the one above it, which is itself for a root. */
  column: OfTwo;
  /** Inches between neighbours. */
  gap: OfTwo;
}

/** The same function, which remembers what it gives: it is asked for every arrangement that is tried. */
function kept({ sizes }: Diagram, of: OfTwo): OfTwo {
  const known = new Map<number, number>();
  return (one, other) => {
    const key = one * sizes.length + other;
    const found = known.get(key) ?? of(one, other);
    known.set(key, found);
    return found;
  };
}

function placeTrees(diagram: Diagram, forest: Forest, { column, gap }: Rooms): Point[] {
  const { roots, children, depths, downwards } = forest;
  const gapAfter = (row: readonly number[], i: number) => (i + 1 < row.length ? gap(row[i]!, row[i + 1]!) : 0);
  const rowWidth = (row: readonly number[]) => row.reduce((sum, node, i) => sum + widths[node]! + gapAfter(row, i), 0);
  const widths: number[] = [];
  const parents: number[] = [];
  for (const [node, below] of children.entries()) for (const child of below) parents[child] = node;
  for (const node of downwards.toReversed()) {
    widths[node] = Math.max(column(node, parents[node] ?? node), rowWidth(children[node]!));
  }

  const { middles } = bandsOf(diagram, forest);
  const places: Point[] = [];
  const place = (node: number, left: number) => {
    places[node] = { x: left + widths[node]! / 2, y: middles[depths[node]!]! };
  };
  let left = 0;
  for (const root of roots) {
    place(root, left);
    left += widths[root]! + 2 * diagram.spacing;
  }
  for (const node of downwards) {
    let at = places[node]!.x - rowWidth(children[node]!) / 2;
    for (const [i, child] of children[node]!.entries()) {
      place(child, at);
      at += widths[child]! + gapAfter(children[node]!, i);
    }
  }
  return places;
}

/** Where the middle of each depth lies, which is as high as its highest shape, and the middle between it and the next. */
function bandsOf(diagram: Diagram, { depths, children }: Forest): { middles: number[]; turns: number[] } {
  const { sizes } = diagram;
  const heights: number[] = [];
  const links: (readonly [number, number])[][] = depths.map(() => []);
  for (const [node, depth] of depths.entries()) {
    heights[depth] = Math.max(heights[depth] ?? 0, sizes[node]!.h);
    links[depth]!.push(...children[node]!.map(child => [node, child] as const));
  }
  const middles: number[] = [];
  const turns: number[] = [];
  let top = 0;
  for (const [depth, height] of heights.entries()) {
    const gap = gapFor(diagram, diagram.rankGap, links[depth]!);
    middles.push(top + height / 2);
    turns.push(top + height + gap / 2);
    top += height + gap;
  }
  return { middles, turns };
}

/** From the rightmost middle of a tree to the next tree, in inches. */
const TREE_STEP = 2;

/** A hierarchy as an indented list: every shape below the one before it, those that hang below it further in. */
export function compactPlace(diagram: Diagram): { places: Point[]; ways: Map<string, LinkWay> } {
  const place = (forest: Forest) => placeLists(diagram, forest);
  const forest = untangledForest(diagram, place);
  const places = place(forest);
  return { places, ways: waysBeside(diagram, forest, places) };
}

/** Inches from the shapes that a link passes. */
const PASSING = 0.25;

/** How the links that belong to no tree run: right of what stands between, for on the left others lead to what hangs below. */
function waysBeside({ sizes, out }: Diagram, { children }: Forest, places: readonly Point[]): Map<string, LinkWay> {
  const above = (node: number) => places[node]!.y - sizes[node]!.h / 2 - PASSING;
  const ways = new Map<string, LinkWay>();
  for (const [from, next] of out.entries()) {
    for (const to of next) {
      if (children[from]!.includes(to)) continue;
      const [top, bottom] = [places[from]!.y, places[to]!.y].sort((a, b) => a - b) as [number, number];
      const right = places.reduce((most, { x, y }, node) => {
        return y < top || y > bottom ? most : Math.max(most, x + sizes[node]!.w / 2);
      }, 0);
      ways.set(`${from},${to}`, { lanes: [right + PASSING], turns: [above(from), above(to)] });
    }
  }
  return ways;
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
