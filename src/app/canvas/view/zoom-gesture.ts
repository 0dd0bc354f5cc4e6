import { clamp, pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import type { Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { PPI } from '../../core/view/units.ts';
import { lastViewport, ppi, toPage, zoomTo } from '../../core/view/viewport.ts';
import { clearOverlay, overlay } from '../gesture/feedback.ts';

/** Pixels that a click may move. */
const STILL = 4;
const STEP = 1.5;
const LARGEST = 40;
/** Inches below which a drawn rectangle is none. */
const SMALLEST = 0.01;

/** Ctrl+Shift and the mouse: left zooms in or into a rectangle, right zooms out or scrolls. */
let running: { button: number; start: Point; last: Point; moved: boolean } | null = null;

/** When the right button last ended such a gesture, in milliseconds: the menu that follows is not wanted. */
export let lastRightZoomAt = 0;

export function beginZoomGesture({ button }: { button: number }, keys: Keys, at: Point): boolean {
  if (!(keys.ctrlKey || keys.metaKey) || !keys.shiftKey || (button !== 0 && button !== 2)) return false;
  running = { button, start: at, last: at, moved: false };
  return true;
}

export function moveZoomGesture(at: Point): boolean {
  if (!running) return false;
  running.moved ||= pointDistance(running.start, at) > STILL;
  if (running.moved && running.button === 2) {
    const { x, y } = store.scroll;
    store.scroll = { x: x - (at.x - running.last.x) / ppi(), y: y - (at.y - running.last.y) / ppi() };
  } else if (running.moved) overlay.rubber = { kind: 'marquee', pts: [toPage(running.start), toPage(at)] };
  running.last = at;
  store.emit();
  return true;
}

export function endZoomGesture(at: Point): boolean {
  if (!running) return false;
  const { button, start, moved } = running;
  running = null;
  clearOverlay();
  if (button === 2) lastRightZoomAt = Date.now();
  if (!moved) zoomTo(button === 2 ? store.zoom / STEP : store.zoom * STEP, at);
  else if (button === 0) zoomInto(start, at);
  store.emit();
  return true;
}

function zoomInto(start: Point, at: Point): void {
  const { x, y, w, h } = pointsBounds([toPage(start), toPage(at)]);
  if (w <= SMALLEST || h <= SMALLEST) return;
  const view = lastViewport;
  store.zoom = clamp(Math.min(view.w / (w * PPI), view.h / (h * PPI)), 0.1, LARGEST);
  store.scroll = { x: x + w / 2 - view.w / 2 / ppi(), y: y + h / 2 - view.h / 2 / ppi() };
}
