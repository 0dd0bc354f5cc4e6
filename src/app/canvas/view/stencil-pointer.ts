import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { toPage } from '../../core/view/viewport.ts';
import { setHover } from '../gesture/hover.ts';
import {
  cancelStencilDrag,
  endStencilDrag,
  passesArrow,
  stencilDragging,
  stencilDragOver,
} from '../tools/stencil-drag.ts';
import { pointInside } from './canvas-point.ts';
import { hitAt } from './hit.ts';
import { hoverOver } from './hover-over.ts';

/** Follows masters that are dragged from the Shapes window onto the canvas; gives a function that ends it. */
export function followStencilDrags(canvas: HTMLElement): () => void {
  const look = (event: PointerEvent) => {
    const at = pointInside(canvas, event);
    const hit = at ? hitAt(document.elementFromPoint(event.clientX, event.clientY), at) : {};
    const arrow = hit.ac && hit.acDir && !passesArrow(at!) ? { id: hit.ac, dir: hit.acDir } : undefined;
    return { at, hit, arrow };
  };
  /** The pointer that drags, which presses on a master before it moves. */
  let holder: number | undefined;
  const press = ({ pointerId }: PointerEvent) => {
    if (!stencilDragging()) holder = undefined;
    else holder ??= pointerId;
  };
  const isBeside = ({ pointerId }: PointerEvent) =>
    !stencilDragging() || (holder !== undefined && holder !== pointerId);
  const move = (event: PointerEvent) => {
    if (isBeside(event)) return;
    // The view may have come close for a text that was typed.
    slots.commitTextEdit?.();
    const { at, hit, arrow } = look(event);
    setHover({ arrow });
    if (at) hoverOver(hit.sid === undefined ? arrow?.id : store.topOf(hit.sid), toPage(at));
    else setHover({ shape: undefined });
    stencilDragOver(at, arrow !== undefined);
  };
  const release = (event: PointerEvent) => {
    if (isBeside(event)) return;
    holder = undefined;
    const { at, arrow } = look(event);
    setHover({ arrow: undefined });
    endStencilDrag(at, arrow);
  };
  const leave = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !stencilDragging()) return;
    event.stopPropagation();
    holder = undefined;
    cancelStencilDrag();
  };
  /** The system took the pointer away, such as from a finger that scrolls the masters. */
  const cancel = (event: PointerEvent) => {
    if (isBeside(event)) return;
    holder = undefined;
    cancelStencilDrag();
  };
  const ended = new AbortController();
  const { signal } = ended;
  addEventListener('pointerdown', press, { signal });
  addEventListener('pointermove', move, { signal });
  addEventListener('pointerup', release, { signal });
  addEventListener('pointercancel', cancel, { signal });
  addEventListener('keydown', leave, { signal, capture: true });
  return () => ended.abort();
}
