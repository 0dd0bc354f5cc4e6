import type { Point } from '../../core/types/index.ts';

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

let kept = new WeakMap<Element, DOMRect>();
let observer: ResizeObserver | undefined;

/** What may move the canvas without changing its size; a gesture always begins with a fresh look. */
const MOVES = ['resize', 'scroll', 'pointerdown', 'dragenter', 'wheel'];

/** To ask the browser at each move of the pointer makes it lay out the window each time. */
function placeOf(canvas: Element): DOMRect {
  const known = kept.get(canvas);
  if (known) return known;
  if (!observer) {
    const forget = () => {
      kept = new WeakMap();
    };
    observer = new ResizeObserver(forget);
    for (const type of MOVES) window.addEventListener(type, forget, { capture: true, passive: true });
  }
  observer.observe(canvas);
  const place = canvas.getBoundingClientRect();
  kept.set(canvas, place);
  return place;
}

/** Where an event happened, in pixels from the canvas's top left corner. */
export function canvasPoint(canvas: Element, { clientX, clientY }: Place): Point {
  const { left, top } = placeOf(canvas);
  return { x: clientX - left, y: clientY - top };
}

/** The same, or null outside the canvas. */
export function pointInside(canvas: Element, { clientX, clientY }: Place): Point | null {
  const { left, top, right, bottom } = placeOf(canvas);
  const isInside = clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  return isInside ? { x: clientX - left, y: clientY - top } : null;
}
