import { clamp } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { ppi } from '../../core/view/viewport.ts';
import { dragKind, dragOn, UNREPEATED } from '../gesture/drag.ts';
import { canvasPoint } from './canvas-point.ts';

/** Pixels inside the canvas's edge in which a drag scrolls; beyond the edge it scrolls too. */
const EDGE = 8;
/** Milliseconds there before it does, so that one can drag along the edge and across it. */
const WAIT = 250;
/** Pixels a second for each pixel into the edge, and at most. */
const SPEED = 20;
const FASTEST = 1200;

let last: { canvas: HTMLElement; event: PointerEvent } | undefined;
let frame = 0;
let since: number | undefined;
let before = 0;

/** A drag has come to a point of the canvas, or beyond: at the edge the view scrolls on by itself. */
export function scrollAtEdge(canvas: HTMLElement, event: PointerEvent): void {
  last = { canvas, event };
  if (!frame) frame = requestAnimationFrame(scroll);
}

/** How far a place lies in one of the two edges, negative at the beginning. */
const into = (place: number, length: number) => Math.min(0, place - EDGE) + Math.max(0, place - length + EDGE);

function scroll(time: number): void {
  frame = 0;
  const { canvas, event } = last!;
  const kind = dragKind();
  const at = canvasPoint(canvas, event);
  const [dx, dy] = [into(at.x, canvas.clientWidth), into(at.y, canvas.clientHeight)];
  if (kind === undefined || UNREPEATED.has(kind) || (!dx && !dy)) {
    since = undefined;
    return;
  }
  since ??= time;
  if (time - since >= WAIT) {
    const way = (depth: number) =>
      (clamp(depth * SPEED, -FASTEST, FASTEST) * Math.min(time - before, 50)) / 1000 / ppi();
    store.scroll = { x: store.scroll.x + way(dx), y: store.scroll.y + way(dy) };
    dragOn();
  }
  before = time;
  frame = requestAnimationFrame(scroll);
}
