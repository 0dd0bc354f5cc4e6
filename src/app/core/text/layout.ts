import { notBuilt } from '../../lib/not-built.ts';
import type { CharStyle, FieldContext, ParaStyle, RichText } from '../types/index.ts';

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
}

export interface TextLayout {
  lines: LayoutLine[];
  w: number;
  h: number;
  /** Nothing to see. */
  empty: boolean;
}

/** Breaks a text into lines in a box of w by h points. */
export function layoutText(
  _text: RichText,
  _char: CharStyle,
  _para: ParaStyle,
  _w: number,
  _h: number,
  _vAlign: string | undefined,
  _fields?: FieldContext,
  _wrap = true,
): TextLayout {
  return notBuilt('layoutText');
}
