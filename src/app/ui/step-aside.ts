import { clamp, inflateRect, pointDistance, rectInside, rectsIntersect } from '../core/geometry/rect.ts';
import type { Point, Rect } from '../core/types/index.ts';
import { ppi, toScreen } from '../core/view/viewport.ts';

/** Room that a dialog leaves around what it shows, and to the window's edges, in pixels. */
const ROOM = 28;
const EDGE = 8;

/** Where a part of the page, in page inches, is seen in the window, in pixels. */
export function inWindow({ x, y, w, h }: Rect): Rect | null {
  const canvas = document.querySelector('.canvas')?.getBoundingClientRect();
  if (!canvas) return null;
  const at = toScreen({ x, y });
  return { x: canvas.left + at.x, y: canvas.top + at.y, w: w * ppi(), h: h * ppi() };
}

const overlap = (a: Rect, b: Rect): number =>
  Math.max(0, Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x)) *
  Math.max(0, Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y));

/**
 * The nearest place for the top-left corner of a box from which it hides nothing of `shown`, or as little as it can; null
 * when it hides nothing where it stands, and is in the window. All in pixels.
 */
export function stepAside(box: Rect, shown: Rect, window: { w: number; h: number }): Point | null {
  const around = inflateRect(shown, ROOM);
  if (!rectsIntersect(box, shown) && rectInside(box, { x: 0, y: 0, ...window })) return null;
  const [right, bottom] = [window.w - box.w - EDGE, window.h - box.h - EDGE];
  const within = (x: number, y: number): Point => ({
    x: clamp(x, EDGE, Math.max(EDGE, right)),
    y: clamp(y, EDGE, Math.max(EDGE, bottom)),
  });
  const places = [
    within(box.x, box.y),
    within(around.x + around.w, box.y),
    within(around.x - box.w, box.y),
    within(box.x, around.y + around.h),
    within(box.x, around.y - box.h),
    ...[EDGE, right].flatMap(x => [within(x, EDGE), within(x, bottom)]),
  ];
  const hidden = (at: Point) => overlap({ ...at, w: box.w, h: box.h }, shown);
  return places.reduce((best, at) => {
    const less = hidden(at) - hidden(best);
    return less < 0 || (less === 0 && pointDistance(at, box) < pointDistance(best, box)) ? at : best;
  });
}
