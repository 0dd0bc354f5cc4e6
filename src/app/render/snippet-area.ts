import { rectInside, rectsIntersect, unionRect } from '../core/geometry/rect.ts';
import { takesPart } from '../core/model/layers.ts';
import type { Doc, Page, Rect, Snippet } from '../core/types/index.ts';
import { exportBounds, shownBounds } from './page-svg.tsx';

/** Inches around the shapes that a snippet shows. */
export const SNIPPET_MARGIN = 0.25;

/** Inches by which a shape may reach over the edge of a slide unseen. */
const UNSEEN = 0.02;

const drawingOf = (doc: Doc, page: Page, margin: number): Rect => exportBounds(doc, page, { area: 'drawing', margin });

/** Whether a part of a page shows all that is drawn there. */
export const showsAll = (doc: Doc, page: Page, rect: Rect): boolean =>
  page.root.length > 0 && rectInside(drawingOf(doc, page, 0), rect, UNSEEN);

/** The part of its page that a slide shows: one of a whole drawing grows with that. */
export const snippetArea = (doc: Doc, page: Page, { rect, whole }: Snippet): Rect =>
  whole && !showsAll(doc, page, rect) ? unionRect(rect, drawingOf(doc, page, SNIPPET_MARGIN)) : rect;

/** How many shapes lie across the edge of a part of a page. */
export const countCut = (doc: Doc, page: Page, rect: Rect): number =>
  page.root
    .flatMap(id => page.shapes[id] ?? [])
    .filter(shape => takesPart(page, shape) && !shape.sol?.background)
    .map(shape => shownBounds(doc, page, shape))
    .filter(bounds => rectsIntersect(bounds, rect, -UNSEEN) && !rectInside(bounds, rect, UNSEEN)).length;
