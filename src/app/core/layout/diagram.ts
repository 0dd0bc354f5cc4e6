import type { Point } from '../types/index.ts';

/**
 * What a placement arranges. Shapes are numbers from 0, in the order of the page. The flow runs down: widths lie across
 * it and heights along it, whatever direction the diagram takes in the end.
 */
export interface Diagram {
  sizes: readonly { w: number; h: number }[];
  /** What the texts of the connectors from a shape to another or back to itself cover, as text "from,to"; the largest. */
  labels: ReadonlyMap<string, { w: number; h: number }>;
  /** For each shape those that its connectors lead to, each once. */
  out: readonly (readonly number[])[];
  /** For each shape those whose connectors lead to it. */
  into: readonly (readonly number[])[];
  /** The shapes as they stand now: along the flow first, or across it first. */
  flowOrder: readonly number[];
  crossOrder: readonly number[];
  /** They stand in a ring, which says nothing of the flow but for its first shape. */
  isRound?: boolean;
  /** The order was asked for: neighbours are to stand in it. */
  isOrdered?: boolean;
  /** The shape in the middle; the one with most neighbours when missing. */
  center?: number;
  /** Inches between neighbours. */
  spacing: number;
  /** Inches between layers. */
  rankGap: number;
}

/** Gives the centre of every shape; only where they lie to each other matters. */
export type Placement = (diagram: Diagram) => Point[];

/** For each shape its neighbours, whichever way the connectors lead. */
export const neighboursOf = ({ out, into }: Pick<Diagram, 'out' | 'into'>): number[][] =>
  out.map((next, node) => [...new Set([...next, ...into[node]!])]);

/** A shape and what is reached from it, the nearest first. */
export function reachedFrom(start: number, next: readonly (readonly number[])[]): Set<number> {
  const reached = new Set([start]);
  // What joins while the loop runs is visited too.
  for (const node of reached) for (const other of next[node]!) reached.add(other);
  return reached;
}

/** How many links lead from a shape to each; 0 where none does. */
export function distancesFrom(start: number, neighbours: readonly (readonly number[])[]): number[] {
  const distances = neighbours.map(() => 0);
  const found = new Set([start]);
  // What joins while the loop runs is visited too.
  for (const node of found) {
    for (const next of neighbours[node]!) {
      if (!found.has(next)) distances[next] = distances[node]! + 1;
      found.add(next);
    }
  }
  return distances;
}

/** Inches from a shape to the text of a connector that leads back to it. */
export const LOOP = 0.35;

/** Inches between the texts of two connectors beside each other. */
const BETWEEN_TEXTS = 0.15;

/**
 * The width of a shape with room for the text of a connector that leads back to it, on either side, and for that of its
 * link with one above or below it, which stands there.
 */
export function columnOf({ sizes, labels, spacing }: Diagram, node: number, linked?: number): number {
  const loop = labels.get(`${node},${node}`);
  const texts = [labels.get(`${linked},${node}`), labels.get(`${node},${linked}`)].flatMap(text => text?.w ?? []);
  // The gap to the next shape is there for them too.
  const beside = loop ? 2 * (loop.w + LOOP) - spacing : 0;
  return Math.max(sizes[node]!.w + Math.max(0, beside), ...texts.map(w => w + BETWEEN_TEXTS - spacing));
}

/** A text leaves so much of its line to be seen, in inches. */
const BESIDE_LABEL = 0.4;

/** Inches from the side of a shape to a line that leads past it back to another. */
const LINE_BESIDE = 0.2;

/** Inches between shapes with links between them: the usual gap, or as many as the texts of these need on one of their sides. */
export function gapFor(
  { labels, sizes }: Diagram,
  usual: number,
  links: Iterable<readonly [from: number, to: number]>,
  side: 'w' | 'h' = 'h',
): number {
  let gap = usual;
  if (labels.size === 0) return gap;
  for (const [from, to] of links) {
    const [there, back] = [labels.get(`${from},${to}`), labels.get(`${to},${from}`)];
    for (const label of [there, back]) if (label) gap = Math.max(gap, label[side] + BESIDE_LABEL);
    if (!there || !back || side === 'w') continue;
    // Of two that have no room beside each other one stands in the middle, the other above it or below.
    const between = Math.max(sizes[from]!.w, sizes[to]!.w) / 2 + LINE_BESIDE;
    if ((there.w + back.w) / 2 + BETWEEN_TEXTS > between)
      gap = Math.max(gap, 3 * Math.max(there.h, back.h) + BESIDE_LABEL);
  }
  return gap;
}

/** The longest of some lengths, but for the few that are far longer than most. */
export function usualLength(lengths: readonly number[]): number {
  const sorted = lengths.toSorted((a, b) => a - b);
  const median = sorted[sorted.length >> 1] ?? 0;
  return sorted.findLast(length => length <= 2 * median) ?? median;
}
