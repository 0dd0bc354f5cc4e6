import { rectsIntersect } from '../core/geometry/rect.ts';
import { shapeBounds } from '../core/model/frame.ts';
import { plainTextOf } from '../core/model/rich-text.ts';
import { store } from '../core/store/store.ts';
import type { Page, Shape } from '../core/types/index.ts';
import { scrollIntoView, visibleRect } from '../core/view/viewport.ts';

const LABEL = 30;

/** What lists call a shape: its name, else the beginning of its text. */
export const shapeLabel = (shape: Shape): string => shape.name || plainTextOf(shape).slice(0, LABEL);

/** Selects a shape alone, on its page; false when there is no such shape. */
export function selectShape(pageId: string, id: string): boolean {
  if (store.doc.pages.some(page => page.id === pageId)) store.setPage(pageId);
  if (store.pageId !== pageId || !Object.hasOwn(store.docPage.shapes, id)) return false;
  store.select([id]);
  return true;
}

/** Selects a shape alone and scrolls it into view. */
export function goToShape(pageId: string, id: string): boolean {
  if (!selectShape(pageId, id)) return false;
  const page = store.docPage;
  scrollIntoView(shapeBounds(page, page.shapes[id]!));
  return true;
}

/** Selects shapes of the current page; where none of them is in sight, the first one comes into view. */
export function showShapes(ids: readonly string[]): void {
  store.select(ids);
  const page = store.docPage;
  const bounds = ids.map(id => shapeBounds(page, page.shapes[id]!));
  const seen = visibleRect();
  if (bounds[0] && !bounds.some(rect => rectsIntersect(rect, seen))) scrollIntoView(bounds[0]);
}

/** Goes to a page and selects everything on one of its layers, also within groups. */
export function selectLayer(page: Page, layerId: string): void {
  store.setPage(page.id);
  const members = Object.values(page.shapes).filter(shape => shape.layers?.includes(layerId));
  store.select(members.map(({ id }) => id));
}
