import { unionRect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { pageBreakSteps } from '../../core/model/paper.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { hasRoom, type Obstacle, placeAnywhere } from '../../ui/next-place.ts';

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

/** What shapes for many rows must not hide, with what each shows beside itself. */
const takenOn = (doc: Doc, page: Page): Obstacle[] =>
  page.root.flatMap(id => {
    const shape = page.shapes[id]!;
    if (!takesPart(page, shape) || isScenery(shape) || shape.conn) return [];
    return { box: unionRect(besideBounds(doc, page, shape), keptBounds(page, shape)), holds: false };
  });

/** The same where nobody has said where they belong: at the first free place of the page, or below all that is there. */
export function clearPlaces(doc: Doc, page: Page, count: number, reach: Reach, at: Point, top: number): Point[] {
  const places = gridPlaces(page, count, reach, at, top);
  const [xs, ys] = [places.map(({ x }) => x), places.map(({ y }) => y)];
  const [x, y] = [Math.min(...xs) - reach.left, Math.min(...ys) - reach.above];
  const box = { x, y, w: Math.max(...xs) + reach.right - x, h: Math.max(...ys) + reach.below - y };
  const room = { area: { x: 0, y: 0, w: page.w, h: page.h }, taken: takenOn(doc, page), gap: GAP, margin: EDGE };
  if (hasRoom(box, { ...room, gap: 0 })) return places;
  const free = placeAnywhere(box, room);
  if (!free) return gridPlaces(page, count, reach, { x: at.x, y: Infinity }, top);
  return places.map(place => ({ x: place.x + free.x - x, y: place.y + free.y - y }));
}
