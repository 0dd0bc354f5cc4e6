import { PATH_KIT } from '../../core/presets/path-kit.ts';
import type { Rect, ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { fittingSize } from '../text-width.ts';

/** What the calendars have in common. */

const { rect, line, P } = PATH_KIT;

export const INK = '#262626';
export const TODAY = '#d63b2f';

export const sheet = (w: number, h: number): ResolvedPath => fillPath(rect(0, 0, w, h), '#ffffff', true, true);

export const grid = (segs: Segments): ResolvedPath => strokePath(segs, '#9a9a9a', 0.5);

export const across = (y: number, w: number, from = 0): Segments => line({ x: from, y }, { x: w, y });

export const down = (x: number, from: number, to: number): Segments => line({ x, y: from }, { x, y: to });

/** The band with the title; nothing when it has no height. */
export const titleBand = (w: number, h: number): ResolvedPath[] => (h > 0 ? [P(rect(0, 0, w, h))] : []);

/** The title that a calendar gives itself, where there is room for it. */
export const ownTitle = (w: number, h: number, text: string, size: number, color: string): TextItem[] =>
  h > 0 ? [{ x: 0, y: 0, w, h, text, size: fittingSize(text, size, w, h), bold: true, color, isTitle: true }] : [];

/** The row with the names of the days. */
export const dayRow = (y: number, w: number, h: number): ResolvedPath =>
  fillPath(rect(0, y, w, h), '@var+70', true, true);

/** The name of a day in that row, over its column. */
export const dayHeading = (place: Rect, text: string, scale: number): TextItem => ({
  ...place,
  text,
  size: fittingSize(text, 8 * scale, place.w, place.h),
  bold: true,
  color: INK,
});

export const weekend = (x: number, y: number, w: number, h: number): ResolvedPath =>
  fillPath(rect(x, y, w, h), '#f4f4f4');

export const isWeekend = (weekday: number): boolean => weekday === 0 || weekday === 6;
