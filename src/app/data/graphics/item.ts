import type { VNode } from 'preact';
import type { DataGraphicItem, ResolvedTheme } from '../../core/types/index.ts';

/** A data graphic's item as it is drawn on one shape. */
export interface DrawnItem {
  /** Inches; where it stands follows from these. */
  w: number;
  h: number;
  /** How much further the next item at the same place stands. */
  advance: number;
  /** How far the drawing reaches beyond its width and its height. */
  beyond?: { w?: number; h?: number };
  /** A text whose words are broken, for want of room. */
  inPieces?: boolean;
  style?: string;
  draw: () => VNode | (VNode | null)[];
}

export interface ItemContext {
  item: DataGraphicItem;
  value: string;
  /** The value in the format of its field. */
  shown: string;
  /** The name shown beside the value. */
  caption: string;
  theme: ResolvedTheme;
  /** Width of the shape. */
  width: number;
  /** How wide a text may be, where it stands within something. */
  room?: number;
  otherValue: (field: string) => string;
}
