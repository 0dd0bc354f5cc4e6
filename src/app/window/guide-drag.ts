import { clearOverlay, type FeedbackLine, overlay } from '../canvas/gesture/feedback.ts';
import { type SnapOptions, snapPoint } from '../canvas/snap/snap-point.ts';
import { canvasPoint, pointInside } from '../canvas/view/canvas-point.ts';
import { store } from '../core/store/store.ts';
import type { Guide, Point } from '../core/types/index.ts';
import { toPage, visibleRect } from '../core/view/viewport.ts';
import { newId } from '../lib/ids.ts';
import { rounded } from '../lib/round.ts';
import { followPointer } from '../ui/follow-pointer.ts';

/** The canvas, in which guides lie. */
const canvas = (): Element => document.querySelector('.canvas')!;

/** The point where a guide lands: near something it snaps to exactly that, unless Alt is held. */
function landing(point: Point, event: PointerEvent, options?: SnapOptions): Point {
  const snapped = event.altKey ? point : snapPoint(store.docPage, point, options);
  const along = (axis: 'x' | 'y') => (snapped[axis] === point[axis] ? rounded(point[axis], 4) : snapped[axis]);
  return { x: along('x'), y: along('y') };
}

/** Selects a new guide, which shows even if guides were hidden. */
function selectNew(id: string): void {
  if (!store.docPage.guides.some(guide => guide.id === id)) return;
  store.select([]);
  store.guideSel = id;
  store.setView('guides', true);
}

/** Pulls a new guide out of a ruler; one that is let go elsewhere than over the page never was. */
export function dragGuide(press: PointerEvent, vertical: boolean): void {
  if (press.button !== 0) return;
  const id = newId('gd');
  const place = (event: PointerEvent) => {
    const point = landing(toPage(canvasPoint(canvas(), event)), event, { skipGuide: id });
    const pos = vertical ? point.x : point.y;
    store.preview((_, page) => void page.guides.push({ id, vertical, pos }));
  };
  followPointer(press, {
    move: place,
    end: event => {
      if (!pointInside(canvas(), event)) return store.cancelPreview();
      store.commitPreview('Add Guide');
      selectNew(id);
    },
    cancel: () => store.cancelPreview(),
  });
}

/** Lines through a page point, across all that can be seen. */
function crosshair({ x, y }: Point): FeedbackLine[] {
  const seen = visibleRect();
  return [
    { x1: seen.x, y1: y, x2: seen.x + seen.w, y2: y, kind: 'guide' },
    { x1: x, y1: seen.y, x2: x, y2: seen.y + seen.h, kind: 'guide' },
  ];
}

/** From the square between the rulers: a guide point, or with Ctrl the zero point of the rulers. */
export function dragCorner(press: PointerEvent): void {
  if (press.button !== 0) return;
  const movesZero = press.ctrlKey || press.metaKey;
  const place = (event: PointerEvent): Point | null => {
    const at = pointInside(canvas(), event);
    // The zero point need not lie on the grid, but it measures from shapes and guides.
    return at && landing(toPage(at), event, { grid: !movesZero });
  };
  const show = (at: Point | null) => {
    clearOverlay();
    if (at) overlay.guides = crosshair(at);
    store.emit();
  };
  followPointer(press, {
    move: event => show(place(event)),
    cancel: () => show(null),
    end: event => {
      show(null);
      const at = place(event);
      if (!at) return;
      const { x, y } = at;
      if (movesZero) {
        store.exec('Ruler Zero', (_, page) => {
          page.rg = { ...page.rg, zeroX: x, zeroY: page.h - y };
        });
        return;
      }
      const guide: Guide = { id: newId('gd'), vertical: true, point: true, pos: x, py: y };
      store.exec('Add Guide Point', (_, page) => void page.guides.push(guide));
      selectNew(guide.id);
    },
  });
}
