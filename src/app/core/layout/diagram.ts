import type { Point } from '../types/index.ts';

/**
 * What a placement arranges. Shapes are numbers from 0, in the order of the page. The flow runs down: widths lie across
 * it and heights along it, whatever direction the diagram takes in the end.
 */
export interface Diagram {
  sizes: readonly { w: number; h: number }[];
  /** For each shape those that its connectors lead to, each once. */
  out: readonly (readonly number[])[];
  /** For each shape those whose connectors lead to it. */
  into: readonly (readonly number[])[];
  /** The shapes as they stand now: along the flow first, or across it first. */
  flowOrder: readonly number[];
  crossOrder: readonly number[];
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
export const neighboursOf = ({ out, into }: Diagram): number[][] =>
  out.map((next, node) => [...new Set([...next, ...into[node]!])]);
