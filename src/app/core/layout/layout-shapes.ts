import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page, Point, RouteStyle } from '../types/index.ts';

export interface LayoutOptions {
  /** The shapes to lay out, all top-level shapes when missing. */
  ids?: readonly string[];
  /** Inches between neighbours, the page's own spacing when missing. */
  spacing?: number;
  /** Inches between layers. */
  rankGap?: number;
  /** Where a shape stands in its layer. */
  align?: 'start' | 'center' | 'end';
  /** What every dynamic connector between the shapes becomes. */
  connectors?: RouteStyle | 'keep';
  /** The top-left corner of the arranged shapes. */
  origin?: Point;
  /** False keeps the page's size. */
  resizePage?: boolean;
}

/**
 * Arranges the connected shapes of a draft page. `style` is "flow", "tree" or "compact" with a direction such as "-tb",
 * or "radial", "circular" or "grid". False, and nothing done, when there is nothing to arrange.
 */
export function layoutShapes(_doc: Doc, _page: Page, _style: string, _options: LayoutOptions = {}): boolean {
  return notBuilt('layoutShapes');
}
