import type { Point, RouteStyle } from '../types/index.ts';
import type { LayerAlign } from './layered.ts';

export interface LayoutOptions {
  /** The shapes to lay out, all top-level shapes when missing. */
  ids?: readonly string[];
  /** Inches between neighbours, the page's own spacing when missing. */
  spacing?: number;
  /** Inches between layers. */
  rankGap?: number;
  /** Where a shape stands in its layer: "start" is its top, or its left side when the diagram runs across the page. */
  align?: LayerAlign;
  /** What every dynamic connector between the shapes becomes; else only straight ones that would run through a shape change. */
  connectors?: RouteStyle | 'keep';
  /** The top-left corner of the arranged shapes. */
  origin?: Point;
  /** All the shapes in the order in which neighbours are to stand, in place of how they stand now. */
  order?: readonly string[];
  /** The shape in the middle of a radial layout, in place of the one with most neighbours. */
  center?: string;
}

/** The same, with the gaps that are kept. */
export type Arranging = LayoutOptions & { spacing: number; rankGap: number };
