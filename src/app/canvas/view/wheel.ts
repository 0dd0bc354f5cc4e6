import { useEffect, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { ppi, zoomTo } from '../../core/view/viewport.ts';
import { dragKind, dragMove, isDragging } from '../gesture/drag.ts';
import { setHover } from '../gesture/hover.ts';
import { setSpacePanning } from '../tools/press.ts';
import { stencilDragging, stencilDragOver } from '../tools/stencil-drag.ts';
import { canvasPoint } from './canvas-point.ts';

/** The zoom changes by this factor for each unit that the wheel turns. */
const ZOOM = 1.0015;
/** Pixels to a line and to a page, for wheels that count in these. */
const UNITS = [1, 40, 800];

/** Scrolls with the wheel, across with Shift, and zooms about the pointer with Ctrl. */
export function useWheel(element: { current: HTMLElement | null }): void {
  useEffect(() => {
    const canvas = element.current!;
    const turn = (event: WheelEvent) => {
      event.preventDefault();
      const unit = UNITS[event.deltaMode] ?? 1;
      const [dx, dy] = [event.deltaX * unit, event.deltaY * unit];
      const at = canvasPoint(canvas, event);
      if (event.ctrlKey) zoomTo(store.zoom * ZOOM ** -dy, at);
      else {
        const by = event.shiftKey ? { x: dy || dx, y: 0 } : { x: dx, y: dy };
        store.set('scroll', { x: store.scroll.x + by.x / ppi(), y: store.scroll.y + by.y / ppi() });
      }
      // The pointer is over another place of the page now.
      if (stencilDragging()) stencilDragOver(at, false);
      else if (!isDragging()) setHover({ arrow: undefined, shape: undefined });
      else if (dragKind() !== 'pan') dragMove(event, at);
    };
    canvas.addEventListener('wheel', turn, { passive: false });
    return () => canvas.removeEventListener('wheel', turn);
  }, []);
}

const isTyping = ({ target }: KeyboardEvent) =>
  store.editing !== null ||
  (target instanceof HTMLElement && target.closest('input, textarea, select, [contenteditable]') !== null);

/** Whether Space is held, with which the left button scrolls. */
export function usePanningKey(): boolean {
  const [isHeld, setHeld] = useState(false);
  useEffect(() => {
    const hold = (held: boolean) => {
      setSpacePanning(held);
      setHeld(held);
    };
    const press = (event: KeyboardEvent) => event.key === ' ' && !isTyping(event) && hold(true);
    const release = (event: KeyboardEvent) => event.key === ' ' && hold(false);
    const leave = () => hold(false);
    window.addEventListener('keydown', press);
    window.addEventListener('keyup', release);
    window.addEventListener('blur', leave);
    return () => {
      window.removeEventListener('keydown', press);
      window.removeEventListener('keyup', release);
      window.removeEventListener('blur', leave);
    };
  }, []);
  return isHeld;
}
