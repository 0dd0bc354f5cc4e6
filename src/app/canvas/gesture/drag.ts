import { pointDistance } from '../../core/geometry/rect.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { clearOverlay } from './feedback.ts';

/** A pointer that moves less than so many pixels clicks. */
const DRAG_THRESHOLD = 3;

interface Running {
  drag: Drag;
  /** Canvas pixels. */
  from: Point;
  pageId: string;
  moved: boolean;
  /** The pointer and the keys held at the last move. */
  last?: { keys: Keys; at: Point };
}

let running: Running | null = null;

export const isDragging = (): boolean => running !== null;
export const dragMoved = (): boolean => running?.moved ?? false;
export const dragKind = (): string | undefined => running?.drag.kind;

/** The document without what the running drag does to it. */
export const dragBaseDoc = (): Doc => store.committedDoc;

/** The current page of that document. */
export const dragBasePage = (): Page => store.committedPage;

export function beginDrag(drag: Drag, at: Point): void {
  running = { drag, from: at, pageId: store.pageId, moved: false };
}

/** Shapes aren't dragged from one page to another: a drag ends without effect when its page is left. */
function endWithPage(): void {
  if (running && running.pageId !== store.pageId) cancelDrag();
}

/** Hands a move to the running drag; false when there is none. */
export function dragMove(keys: Keys, at: Point): boolean {
  endWithPage();
  if (!running) return false;
  if (!running.moved && pointDistance(at, running.from) < DRAG_THRESHOLD) return true;
  running.moved = true;
  running.last = { keys, at };
  clearOverlay();
  running.drag.move(toPage(at), keys, at);
  store.emit();
  return true;
}

/** Drags that move the view, or leave a mark wherever the pointer has been. */
export const UNREPEATED: ReadonlySet<string> = new Set(['pan', 'draw', 'erase']);

/** The drag goes on while the pointer rests: other keys are held, or the page has moved on below it. */
export function dragOn(keys?: Keys): void {
  if (!running?.last || UNREPEATED.has(running.drag.kind)) return;
  dragMove(keys ?? running.last.keys, running.last.at);
}

export function endDrag(keys: Keys, at: Point): void {
  endWithPage();
  if (!running) return;
  const { drag, moved } = running;
  try {
    store.asOneStep(() => {
      if (moved) drag.drop(toPage(at), keys);
      else drag.click?.(keys);
    });
  } finally {
    running = null;
    store.cancelPreview();
    clearOverlay();
    store.emit();
  }
}

export function cancelDrag(): void {
  running = null;
  store.cancelPreview();
  clearOverlay();
  store.emit();
}
