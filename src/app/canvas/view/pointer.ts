import { doubleClicks, rightClicks } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { toPage } from '../../core/view/viewport.ts';
import { cancelDrag, dragKind, dragMove, dragMoved, endDrag, isDragging } from '../gesture/drag.ts';
import { pointer, setHover } from '../gesture/hover.ts';
import { selectConnected } from '../tools/auto-connect.ts';
import { startDrag } from '../tools/press.ts';
import { canvasPoint, pointInside } from './canvas-point.ts';
import { scrollAtEdge } from './edge-scroll.ts';
import { isPageHeld, touchDown, touchMove, touchUp } from './fingers.ts';
import { hitAt, shapeBelow } from './hit.ts';
import { hoverOver } from './hover-over.ts';
import { isPalm } from './palm.ts';
import { beginZoomGesture, endZoomGesture, lastRightZoomAt, moveZoomGesture } from './zoom-gesture.ts';

/** Milliseconds after a zoom gesture in which no menu opens. */
const MENU_PAUSE = 400;

/** Drags that may end outside the canvas: they choose or scroll, or have left their mark on the way. */
const ENDING_ANYWHERE = new Set(['marquee', 'lasso', 'pan', 'draw', 'erase']);

/** Whether an element deals with the pointer by itself. */
const isOwn = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-own-pointer]') !== null;

/** The pointer that pressed last, until it is let go: a drag is its own. */
let holder: PointerEvent | undefined;
/** What was selected before that press. */
let selectedBefore: readonly string[] = [];

/** Whether a pointer has no part in the running drag. */
const isBeside = ({ pointerId }: PointerEvent) =>
  isDragging() && holder !== undefined && holder.pointerId !== pointerId;

/** Whether a press takes the place of a drag: the pen after the hand that holds it, and fingers after the first one. */
const takesOver = ({ pointerType }: PointerEvent) =>
  holder?.pointerType === 'touch' && (pointerType === 'pen' || pointerType === 'touch');

const elementAt = ({ clientX, clientY }: MouseEvent) => document.elementFromPoint(clientX, clientY);

/** Whether a drag changes nothing when it ends here: who lets go over a pane or the ribbon has changed his mind. */
const isGivenUp = (canvas: Element, event: PointerEvent): boolean =>
  dragMoved() && !pointInside(canvas, event) && !ENDING_ANYWHERE.has(dragKind()!);

function hoverAt(element: Element | null, at: Point): void {
  const { ac, sid } = hitAt(element, at);
  if (!ac) hoverOver(sid === undefined ? undefined : store.topOf(sid), toPage(at));
}

/** What a click on an AutoConnect arrow has selected, until the next press. */
let connected: readonly string[] | undefined;
/** The same for the press that came after it: a double-click on an arrow is meant for nothing else. */
let connectedBefore: readonly string[] | undefined;
/** The shape that the last press was on, and where in the canvas. */
let pressed: { sid: string; at: Point } | undefined;

/** A click tells its place in whole pixels, which may miss the thin line that was pressed. */
function pressedNear({ x, y }: Point): string | undefined {
  if (!pressed || Math.hypot(x - pressed.at.x, y - pressed.at.y) > 3) return undefined;
  return Object.hasOwn(store.docPage.shapes, pressed.sid) ? pressed.sid : undefined;
}

/** What the mouse does on the canvas; the handlers of its element. */
export const pointerHandlers = {
  onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }): void {
    if (isPalm(event) || (isBeside(event) && !takesOver(event))) return;
    const canvas = event.currentTarget;
    const at = canvasPoint(canvas, event);
    if (isBeside(event)) {
      // What the first finger or the palm began wasn't meant.
      cancelDrag();
      store.select(selectedBefore);
    }
    if (!isOwn(event.target) && touchDown(event, at)) {
      canvas.setPointerCapture(event.pointerId);
      return;
    }
    holder = event;
    connectedBefore = connected;
    connected = undefined;
    pressed = undefined;
    if (isOwn(event.target)) return;
    canvas.focus({ preventScroll: true });
    if (beginZoomGesture(event, event, at)) {
      event.preventDefault();
      canvas.setPointerCapture(event.pointerId);
      return;
    }
    const hit = hitAt(event.target as Element, at);
    pressed = hit.sid === undefined ? undefined : { sid: hit.sid, at };
    if (event.button === 2) return;
    canvas.setPointerCapture(event.pointerId);
    selectedBefore = store.sel;
    startDrag({ button: event.button, keys: event, hit, at, p: toPage(at) });
  },

  /** The canvas took the focus at the press, and may have given it to a text: the web engine would take it back. */
  onMouseDown(event: MouseEvent): void {
    if (!isOwn(event.target)) event.preventDefault();
  },

  onPointerMove(event: PointerEvent & { currentTarget: HTMLElement }): void {
    if (isPalm(event) || isBeside(event)) return;
    const at = canvasPoint(event.currentTarget, event);
    pointer.at = at;
    if (touchMove(event, at) || moveZoomGesture(at)) return;
    if (dragMove(event, at)) {
      event.currentTarget.style.cursor = isGivenUp(event.currentTarget, event) ? 'no-drop' : '';
      scrollAtEdge(event.currentTarget, event);
      return;
    }
    if (!isOwn(event.target)) hoverAt(event.target as Element, at);
  },

  onPointerUp(event: PointerEvent & { currentTarget: HTMLElement }): void {
    touchUp(event);
    const canvas = event.currentTarget;
    if (canvas.hasPointerCapture(event.pointerId)) canvas.releasePointerCapture(event.pointerId);
    if (isBeside(event)) return;
    holder = undefined;
    canvas.style.cursor = '';
    const at = canvasPoint(canvas, event);
    if (endZoomGesture(at) || !isDragging()) return;
    if (isGivenUp(canvas, event)) {
      cancelDrag();
      return;
    }
    const isArrowClick = store.tool === 'pointer' && dragKind() === 'connect' && !dragMoved();
    endDrag(event, at);
    if (isArrowClick) {
      connected = store.sel;
      setHover({ arrow: undefined, shape: undefined });
    } else hoverAt(elementAt(event), at);
  },

  /** The system took the pointer away: what was begun goes no further. */
  onPointerCancel(event: PointerEvent & { currentTarget: HTMLElement }): void {
    touchUp(event);
    if (isBeside(event)) return;
    holder = undefined;
    event.currentTarget.style.cursor = '';
    if (isDragging()) cancelDrag();
  },

  onPointerLeave(event: PointerEvent): void {
    if (isBeside(event)) return;
    pointer.at = undefined;
    if (!isDragging()) setHover({ shape: undefined });
  },

  onContextMenu(event: MouseEvent & { currentTarget: HTMLElement }): void {
    event.preventDefault();
    if (isPageHeld() || (event instanceof PointerEvent && isPalm(event))) return;
    const isZooming = (event.ctrlKey || event.metaKey) && event.shiftKey;
    // A finger that rests on a shape asks for the menu while it is still down: what its press began goes no further.
    const isResting = 'pointerType' in event && event.pointerType === 'touch' && !dragMoved();
    if (isZooming || (isDragging() && !isResting) || Date.now() - lastRightZoomAt < MENU_PAUSE) return;
    if (isDragging()) cancelDrag();
    const at = canvasPoint(event.currentTarget, event);
    const hit = hitAt(elementAt(event), at);
    hit.sid ??= pressedNear(at);
    for (const hook of rightClicks) hook(event, hit, at);
  },

  onDblClick(event: MouseEvent & { currentTarget: HTMLElement }): void {
    if (isOwn(event.target)) return;
    if (connectedBefore) {
      selectConnected(connectedBefore);
      return;
    }
    const at = canvasPoint(event.currentTarget, event);
    const hit = hitAt(elementAt(event), at);
    // The first click has put handles over the shape.
    const isOfItsOwn = hit.handle === 'label' || hit.handle?.startsWith('guide');
    if (!hit.sid && !isOfItsOwn) hit.sid = shapeBelow(event);
    hit.sid ??= pressedNear(at);
    for (const hook of doubleClicks) hook(event, hit, at);
  },
};
