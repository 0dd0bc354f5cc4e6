import type { Doc, Page, Rect } from '../core/types/index.ts';
import { notBuilt } from '../lib/not-built.ts';
import type { ContextOptions } from './context.ts';

export interface ExportArea extends Pick<ContextOptions, 'prefix' | 'printing' | 'links' | 'meta' | 'pageHref'> {
  /** Anything else is the whole page. */
  area?: 'view' | 'selection' | 'drawing' | (string & {});
  /** Page inches, for the area "view". */
  view?: Rect;
  /** For the area "selection". */
  ids?: readonly string[];
  /** Inches around the areas "selection" and "drawing", 0.1 when absent. */
  margin?: number;
  /** Absent for the page's own colour, null for none. */
  background?: string | null;
  noBackPages?: boolean;
}

/** The rectangle of the page that an area covers. */
export function exportBounds(_doc: Doc, _page: Page, _area: ExportArea): Rect {
  return notBuilt('exportBounds');
}

/** A page, or an area of it, as the text of an SVG file; the bounds are those shown, in page inches. */
export function pageSvg(_doc: Doc, _page: Page, _area: ExportArea = {}): { svg: string; bounds: Rect } {
  return notBuilt('pageSvg');
}
