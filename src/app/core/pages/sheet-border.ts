import { clamp } from '../geometry/rect.ts';
import { isPageSized, PAPER, paperOfSize, sheetSize } from '../model/paper.ts';
import type { Doc, Master, Page, Point } from '../types/index.ts';
import { setSheet } from './sheet.ts';

export interface Placed extends Point {
  w: number;
  h: number;
}

/**
 * Where the border of a sheet lies that is let go at a point of a draft page, and how large it is there. A page whose sheets
 * are smaller gets the paper of the border.
 */
export function layBorder(doc: Doc, page: Page, { w, h }: Pick<Master, 'w' | 'h'>, at: Point): Placed {
  const old = page.autoBase ?? page;
  if (!isPageSized(old, { w, h }) && (w > old.w || h > old.h)) {
    const paper = paperOfSize(w, h);
    const [side, other] = paper ? PAPER[paper]! : [w, h];
    const upright = sheetSize(side, other, false);
    page.print = { ...page.print, ...(paper && { paper }), ...upright, landscape: w > h };
    const sheet = sheetSize(side, other, w > h);
    setSheet(doc, page, sheet.w, sheet.h);
  }
  const sheet = page.autoBase ?? { x: 0, y: 0, w: page.w, h: page.h };
  if (isPageSized(sheet, { w, h })) {
    const middle = (point: number, start: number, side: number, length: number) => {
      const first = (start % side) + side / 2;
      const last = Math.max(0, Math.round(length / side) - 1);
      return first + side * clamp(Math.round((point - first) / side), 0, last);
    };
    const x = middle(at.x, sheet.x, sheet.w, page.w);
    return { x, y: middle(at.y, sheet.y, sheet.h, page.h), w: sheet.w, h: sheet.h };
  }
  return { x: clamp(at.x, w / 2, page.w - w / 2), y: clamp(at.y, h / 2, page.h - h / 2), w, h };
}
