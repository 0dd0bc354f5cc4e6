import { apply } from '../geometry/matrix.ts';
import { centerOf, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { store } from '../store/store.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Point, Rect, Shape } from '../types/index.ts';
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

interface View {
  zoom: number;
  scroll: Point;
}

/** Inches. To keep the caret in sight the view scrolls a little by itself. */
const A_LITTLE = 1;

const isSameView = (a: View, b: View): boolean =>
  a.zoom === b.zoom && Math.hypot(a.scroll.x - b.scroll.x, a.scroll.y - b.scroll.y) < A_LITTLE;

/**
 * Zooms in while text is edited that would be too small to read, and back afterwards, unless the user has moved the view
 * meanwhile. `sizeOf` gives the size of a shape's text in points, or nothing. `atRest` calls back when the view may move
 * without taking away what the user is about to press. `goesOn` says whether another text comes next after that of a shape.
 */
export function watchTextZoom(
  sizeOf: (id: string) => number | undefined,
  atRest: (then: () => void) => void = then => then(),
  goesOn: (from: string) => boolean = () => false,
): () => void {
  let edited: string | null = null;
  let last = '';
  let saved: { page: string; before: View; close: View } | null = null;

  const currentView = (): View => ({ zoom: store.zoom, scroll: { ...store.scroll } });

  const start = (id: string) => {
    const shape = store.docPage.shapes[id];
    const size = shape && sizeOf(id);
    if (!size) return;
    const { pageId: page, zoom, settings } = store;
    const limit = settings.autoZoomBelow ?? READABLE;
    const shown = size * zoom;
    if (shown >= limit) return;
    // One text after the other is typed.
    const before = saved?.page === page ? saved.before : currentView();
    const bounds = textBounds(shape);
    zoomTo((zoom * Math.max(limit, COMFORTABLE)) / shown, toScreen(centerOf(bounds)));
    scrollIntoView(bounds);
    saved = { page, before, close: currentView() };
  };

  const goBack = () => {
    if (!saved || store.editing || goesOn(last)) return;
    const { page, before, close } = saved;
    saved = null;
    if (page !== store.pageId || isSameView(currentView(), close)) store.setPageView(page, before);
  };

  return store.subscribe(() => {
    const id = store.editing?.id ?? null;
    if (!id && saved) atRest(goBack);
    if (id === edited) return;
    const isFirst = !edited;
    edited = id;
    if (id) last = id;
    if (id && isFirst && store.settings.autoZoomText !== false) start(id);
  });
}
