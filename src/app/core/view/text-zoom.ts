import { apply } from '../geometry/matrix.ts';
import { centerOf, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { store } from '../store/store.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Point, Rect, Shape } from '../types/index.ts';
import { scrollIntoView, toScreen, zoomTo } from './viewport.ts';

/** Points at which zoomed text is comfortable to read. */
const COMFORTABLE = 12;

/** The part of the page in which a shape's text lies, such as the heading of a container or the name below an icon. */
function textBounds(shape: Shape): Rect {
  const { doc, docPage } = store;
  if (shape.kind === 'line') return shapeBounds(docPage, shape);
  const { l, t, r, b } = shapeGeometry(doc, shape).text;
  const M = worldMatrix(docPage, shape);
  return pointsBounds([l, r].flatMap(x => [t, b].map(y => apply(M, { x, y }))));
}

/**
 * Zooms in while text is edited that would be too small to read, and back afterwards. `sizeOf` gives the size of a
 * shape's text in points, or nothing.
 */
export function watchTextZoom(sizeOf: (id: string) => number | undefined): () => void {
  let edited: string | null = null;
  let saved: { page: string; zoom: number; scroll: Point } | null = null;

  const start = (id: string) => {
    const shape = store.docPage.shapes[id];
    const size = shape && sizeOf(id);
    if (!size) return;
    const { pageId: page, zoom, scroll, settings } = store;
    const limit = settings.autoZoomBelow ?? 8;
    const shown = size * zoom;
    if (shown >= limit) return;
    saved = { page, zoom, scroll: { ...scroll } };
    const bounds = textBounds(shape);
    zoomTo((zoom * Math.max(limit, COMFORTABLE)) / shown, toScreen(centerOf(bounds)));
    scrollIntoView(bounds);
  };

  return store.subscribe(() => {
    const id = store.editing?.id ?? null;
    if (id === edited) return;
    const before = edited;
    edited = id;
    if (!id && saved) {
      const { page, ...view } = saved;
      saved = null;
      store.setPageView(page, view);
    } else if (id && !before && store.settings.autoZoomText !== false) start(id);
  });
}
