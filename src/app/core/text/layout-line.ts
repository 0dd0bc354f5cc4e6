import type { CharStyle } from '../types/index.ts';
import type { Reading } from './reading.ts';

/** A piece of a line; lengths in points. */
export interface LineItem {
  x: number;
  text: string;
  s: CharStyle;
  w: number;
  /** The font size in effect. */
  size: number;
  /** Baseline shift, positive downwards. */
  shift: number;
  /** How it is read, where a line has parts that are read in different ways. */
  reading?: Reading;
  field?: boolean;
  tab?: { stop: number; align: string; at: number };
}

export interface LayoutLine {
  x: number;
  /** The baseline. */
  y: number;
  w: number;
  ascent: number;
  descent: number;
  runs: LineItem[];
  /** Index of the paragraph. */
  para: number;
  /** Extra width after each blank. */
  justify?: number;
  bullet?: { x: number; text: string; s: CharStyle };
  /** How the paragraph is read; missing where all of it is read from the left. */
  reading?: Reading;
  /** Stand before and after the text, so that signs at its ends are read as in the whole paragraph. */
  marks?: [before: string, after: string];
}
