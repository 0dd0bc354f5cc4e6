import { apply } from '../geometry/matrix.ts';
import { centerOf, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { store } from '../store/store.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Rect, Shape } from '../types/index.ts';
import { scrollIntoView, toScreen, zoomTo } from './viewport.ts';

/** Points on the screen at which text can just be read, unless the user says otherwise. */
export const READABLE = 6;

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
 * Zooms in to text that is edited and would be too small to read. The view stays there: whoever writes one label writes
 * more. `sizeOf` gives the size of a shape's text in points, or nothing.
 */
export function watchTextZoom(sizeOf: (id: string) => number | undefined): () => void {
  let edited: string | null = null;

  const start = (id: string) => {
    const shape = store.docPage.shapes[id];
    const size = shape && sizeOf(id);
    if (!size) return;
    const { zoom, settings } = store;
    const limit = settings.autoZoomBelow ?? READABLE;
    const shown = size * zoom;
    if (shown >= limit) return;
    const bounds = textBounds(shape);
    zoomTo((zoom * Math.max(limit, COMFORTABLE)) / shown, toScreen(centerOf(bounds)));
    scrollIntoView(bounds);
  };

  return store.subscribe(() => {
    const id = store.editing?.id ?? null;
    if (id === edited) return;
    const isFirst = !edited;
    edited = id;
    if (id && isFirst && store.settings.autoZoomText !== false) start(id);
  });
}
