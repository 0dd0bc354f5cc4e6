/*
 * Lists the pens and line widths on offer; each preset is an `InkPen` with a name, built by one of
 * two helpers.
 */
import type { InkPen } from '../../core/store/state.ts';

export interface PresetPen extends InkPen {
  name: string;
}

/**
 * Opacity 1 is opaque: a stroke's transparency becomes 1 - opacity, so 0.9 gives about 0.1.
 */
const pen = (id: string, name: string, color: string, width: number, opacity = 1): PresetPen => ({
  id,
  name,
  color,
  width,
  opacity,
});

/**
 * Ids begin with `hl`, else `addInkStroke` puts `hl-` before them.
 */
const highlighter = (id: string, name: string, color: string, opacity: number): PresetPen => ({
  ...pen(id, name, color, 12, opacity),
  highlighter: true,
});

/** The pens that are offered ready to use. */
export const INK_PENS: readonly PresetPen[] = [
  pen('pen-black', 'Pen: Black, 1½ pt', '#262626', 1.5),
  pen('pen-blue', 'Pen: Blue, 1½ pt', '#1f5fbf', 1.5),
  pen('pen-red', 'Pen: Red, 1½ pt', '#d13438', 1.5),
  pen('pen-green', 'Pen: Green, 1½ pt', '#2e8b57', 1.5),
  pen('pencil', 'Pencil: Gray, ¾ pt', '#6b6b6b', 0.75, 0.9),
  highlighter('hl-yellow', 'Highlighter: Yellow, 12 pt', '#ffe600', 0.45),
  highlighter('hl-green', 'Highlighter: Green, 12 pt', '#7cfc00', 0.4),
];

/** Points. */
export const INK_THICKNESSES: readonly number[] = [0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6, 8, 12, 18];
