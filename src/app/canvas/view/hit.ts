import type { Direction, Hit } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { shapeAt } from '../snap/shape-at.ts';

/** What an element on the canvas stands for. */
function hitOf(element: Element): Hit {
  const handle = element.closest('[data-handle]');
  if (handle) {
    return { handle: handle.getAttribute('data-handle')!, index: Number(handle.getAttribute('data-index') ?? 0) };
  }
  const arrow = element.closest('[data-ac]');
  if (arrow) return { ac: arrow.getAttribute('data-ac')!, acDir: arrow.getAttribute('data-dir') as Direction };
  return { sid: element.closest('[data-sid]')?.getAttribute('data-sid') ?? undefined };
}

/** What lies under the pointer. */
export function hitAt(element: Element | null, at: Point): Hit {
  const hit = element ? hitOf(element) : {};
  if (hit.handle !== undefined || hit.ac) return hit;
  return { sid: shapeAt(store.doc, store.docPage, toPage(at), { shown: hit.sid })?.id ?? hit.sid };
}

/** The shape under all that lies on it at a place in the window. */
export function shapeBelow({ clientX, clientY }: MouseEvent): string | undefined {
  for (const element of document.elementsFromPoint(clientX, clientY)) {
    const shape = element.closest('[data-sid]');
    if (shape) return shape.getAttribute('data-sid')!;
  }
  return undefined;
}
