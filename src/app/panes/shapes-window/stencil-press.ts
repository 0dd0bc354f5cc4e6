import { startStencilDrag, stencilDragging } from '../../canvas/tools/stencil-drag.ts';
import { store } from '../../core/store/store.ts';
import type { Master } from '../../core/types/index.ts';

/** The pointer has gone further than a click does, in pixels. */
const CLICK = 4;
const OFFSET = 6;

const canvasAt = ({ clientX, clientY }: PointerEvent) =>
  document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('.canvas');

/**
 * A press on a master selects it and begins its drag. A copy of its picture follows the pointer up to the canvas, which
 * draws the shape itself from there on.
 */
export function pressMaster(press: PointerEvent, master: Master, picture: Element | null): void {
  store.set('quickMaster', master.id);
  startStencilDrag(master);
  let copy: HTMLElement | undefined;
  const ended = new AbortController();
  const { signal } = ended;

  const move = (event: PointerEvent) => {
    const { clientX, clientY, pointerId } = event;
    if (pointerId !== press.pointerId) return;
    if (stencilDragging() !== master) return end(event);
    if (!copy && Math.hypot(clientX - press.clientX, clientY - press.clientY) <= CLICK) return;
    if (!copy) {
      copy = document.createElement('div');
      copy.className = 'master-copy';
      copy.append(...(picture ? [picture.cloneNode(true)] : [master.name]));
      document.body.append(copy);
    }
    copy.hidden = Boolean(canvasAt(event));
    copy.style.translate = `${clientX + OFFSET}px ${clientY + OFFSET}px`;
  };
  const end = (event: Event) => {
    if (event instanceof PointerEvent && event.pointerId !== press.pointerId) return;
    ended.abort();
    copy?.remove();
    // The next keys are for the new shape, also after a dialog that the drop opens.
    if (copy && event.type === 'pointerup') canvasAt(event as PointerEvent)?.focus({ preventScroll: true });
  };
  addEventListener('pointermove', move, { signal });
  addEventListener('pointerup', end, { signal, capture: true });
  addEventListener('pointercancel', end, { signal });
  // Escape has ended the drag, also while the pointer rests.
  addEventListener('keyup', event => stencilDragging() !== master && end(event), { signal });
}
