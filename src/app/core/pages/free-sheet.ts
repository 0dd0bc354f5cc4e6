import { rectsIntersect } from '../geometry/rect.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Rect } from '../types/index.ts';
import { original } from '../update.ts';

/** No more than this part of a sheet is given up for what lies at one of its edges. */
const MOST = 0.25;

/** The sheet without the narrowest strip at one of its edges that holds a mark; undefined for a mark in its middle. */
export function sheetBeside({ x, y, w, h }: Rect, mark: Rect): Rect | undefined {
  const cuts = [
    { part: (mark.y + mark.h - y) / h, left: (by: number) => ({ x, y: y + by * h, w, h: h - by * h }) },
    { part: (y + h - mark.y) / h, left: (by: number) => ({ x, y, w, h: h - by * h }) },
    { part: (mark.x + mark.w - x) / w, left: (by: number) => ({ x: x + by * w, y, w: w - by * w, h }) },
    { part: (x + w - mark.x) / w, left: (by: number) => ({ x, y, w: w - by * w, h }) },
  ];
  const [least] = cuts.sort((a, b) => a.part - b.part);
  return least!.part <= MOST ? least!.left(Math.max(0, least!.part)) : undefined;
}

/** The marks on the pages behind a page that lie on one of its sheets: titles, bands of colour, logos. */
export const marksOn = (doc: Doc, page: Page, { x, y, w, h }: Rect): Rect[] =>
  (slots.marksBehind?.(original(doc), page, { w, h }) ?? []).map(mark => ({ ...mark, x: mark.x + x, y: mark.y + y }));

/** What some marks leave of a sheet for a drawing. */
export const freeOf = (marks: readonly Rect[], sheet: Rect): Rect =>
  marks.reduce((free, mark) => (rectsIntersect(mark, free) && sheetBeside(free, mark)) || free, sheet);
