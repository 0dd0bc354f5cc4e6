import { pageBreakSteps } from '../../core/model/paper.ts';
import type { Page, Point } from '../../core/types/index.ts';

/** Inches between shapes that are made from rows, with what they show beside them. */
const GAP = 0.4;
const EDGE = 0.5;

/** How far what a shape shows reaches from the middle of the shape. */
export interface Reach {
  left: number;
  right: number;
  above: number;
  below: number;
}

/**
 * Places for the middles of many shapes that reach so far: a square about a point, where the page has room for it, else
 * rows as long as the page is wide, from `top` down over as many sheets as it takes. No row lies across two sheets.
 */
export function gridPlaces(page: Page, count: number, reach: Reach, at: Point, top: number): Point[] {
  const { left, right, above, below } = reach;
  const [w, h] = [left + right, above + below];
  const [across, down] = [w + GAP, h + GAP];
  const square = Math.ceil(Math.sqrt(count));
  const widest = Math.max(1, Math.floor((page.w - 2 * EDGE + GAP) / across));
  const height = (Math.ceil(count / square) - 1) * down;
  // A single shape stays where it was put; several may go up a little to stay on the page.
  const margin = count === 1 ? 0 : EDGE;
  const lowest = page.h - margin - below - height;
  const isNear = at.y - lowest <= h + EDGE && lowest >= above;
  const fits = square <= widest && (at.y <= lowest || isNear);
  const columns = fits ? square : Math.min(widest, count);
  const length = (columns - 1) * across;
  const start = fits
    ? Math.max(margin + left, Math.min(at.x - length / 2, page.w - margin - right - length))
    : (page.w - length - w) / 2 + left;

  const sheet = pageBreakSteps({ ...page, h: 2 * page.h })?.h ?? page.h;
  const places: Point[] = [];
  let y = fits ? Math.min(at.y, lowest) : top + above;
  for (let i = 0; i < count; i++) {
    const column = i % columns;
    if (column === 0) {
      if (i > 0) y += down;
      const end = Math.ceil((y - above + 1e-6) / sheet) * sheet;
      if (!fits && y + below > end && h + EDGE < sheet) y = end + EDGE + above;
    }
    places.push({ x: start + column * across, y });
  }
  return places;
}
