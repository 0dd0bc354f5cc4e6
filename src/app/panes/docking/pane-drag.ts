import { clamp } from '../../core/geometry/rect.ts';
import type { Point } from '../../core/types/index.ts';
import { followPointer } from '../../ui/follow-pointer.ts';
import type { PaneId } from '../../ui/pane-registry.ts';
import { currentPaneLayout, type DockSide, panePlace, setDockSize, setPanePlace } from './pane-layout.ts';

/** What of a floating pane stays within the window, in pixels. */
const REACH = { w: 120, h: 40 };
const SMALLEST_DOCK = 180;

/** The nearest place at which the header of a floating pane can be taken hold of. */
export const withinWindow = ({ x, y }: Point): Point => ({
  x: clamp(x, 0, Math.max(0, innerWidth - REACH.w)),
  y: clamp(y, 0, Math.max(0, innerHeight - REACH.h)),
});

/** Tells how far the pointer has gone since a press, until its release. */
const followWay = (press: PointerEvent, move: (dx: number, dy: number) => void): void =>
  followPointer(press, { move: ({ clientX, clientY }) => move(clientX - press.clientX, clientY - press.clientY) });

/** Moves a floating pane by its header. */
export function startPaneMove(press: PointerEvent, id: PaneId): void {
  if (press.button !== 0 || (press.target as Element).closest('button, input, select')) return;
  const { x = 100, y = 100 } = panePlace(id);
  const start = withinWindow({ x, y });
  followWay(press, (dx, dy) => setPanePlace(id, withinWindow({ x: start.x + dx, y: start.y + dy })));
}

/** Drags the inner edge of a dock. */
export function startDockResize(press: PointerEvent, side: DockSide): void {
  if (press.button !== 0) return;
  press.preventDefault();
  const start = currentPaneLayout().size[side];
  followWay(press, (dx, dy) => {
    const wider = { right: -dx, left: dx, bottom: -dy }[side];
    const most = side === 'bottom' ? innerHeight * 0.6 : innerWidth / 2;
    setDockSize(side, Math.max(SMALLEST_DOCK, Math.min(most, start + wider)));
  });
}
