import { rectInside, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { backPages } from '../../render/back-pages.ts';
import { effectBounds } from '../../render/effect-bounds.ts';
import { shownBounds } from '../../render/page-svg.tsx';

/** What of a page is printed besides the page itself. */
export interface Printed {
  /** Only these shapes. */
  ids?: readonly string[];
  /** Neither background pages nor the page's colour. */
  noBackground?: boolean;
}

/** Where a page has something to print. A background that covers it is none: by itself it is worth no sheet. */
export function drawnAreas(doc: Doc, page: Page, { ids, noBackground }: Printed): Rect[] {
  if (ids) return areasOf(doc, page, ids);
  const behind = noBackground ? [] : backPages(doc, page);
  return [page, ...behind].flatMap(from => areasOf(doc, from, from.root));
}

/** Whether a page is printed with a background that covers it. */
export const isCovered = (doc: Doc, page: Page, { ids, noBackground }: Printed): boolean =>
  !ids &&
  !noBackground &&
  [page, ...backPages(doc, page)].some(({ shapes, root }) => root.some(id => shapes[id]?.sol?.background));

/** How many shapes lie beside their page as a whole, and so on no sheet. */
export const countBeside = (doc: Doc, page: Page): number =>
  areasOf(doc, page, page.root).filter(area => !rectsIntersect(area, { x: 0, y: 0, w: page.w, h: page.h })).length;

/** What hangs over the edge of a page by less isn't missed. */
const HANGS_OVER = 0.05;

/** How many shapes lie across the edge of their page, where they are cut off. */
export function countCutOff(page: Page): number {
  const sheet = { x: 0, y: 0, w: page.w, h: page.h };
  return page.root.filter(id => {
    const shape = page.shapes[id];
    if (!shape || isScenery(shape) || !isPrinted(page, shape)) return false;
    const box = keptBounds(page, shape);
    return rectsIntersect(box, sheet, -HANGS_OVER) && !rectInside(box, sheet, HANGS_OVER);
  }).length;
}

/** Says how many shapes lie beside their page, and what that means for one and for several of them. */
export const besideNote = (count: number, one: string, several: string): string =>
  count === 1 ? `1 shape lies beside its page and ${one}.` : `${count} shapes lie beside their page and ${several}.`;

const areasOf = (doc: Doc, page: Page, ids: readonly string[]): Rect[] =>
  ids
    .flatMap(id => page.shapes[id] ?? [])
    .filter(shape => !shape.sol?.background && isPrinted(page, shape))
    .map(shape => unionRect(effectBounds(doc, page, shape), shownBounds(doc, page, shape)));

/** Whether a shape of a page comes onto its sheets. */
export const isPrinted = (page: Page, shape: Shape): boolean =>
  takesPart(page, shape) &&
  (!shape.layers?.length || shape.layers.some(id => page.layers.find(layer => layer.id === id)?.print !== false));
