import { pointDistance } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { ppi, zoomTo } from '../../core/view/viewport.ts';

/** Where fingers touch the canvas, in its pixels; the first two hold the page. */
const fingers = new Map<number, Point>();

/** Pixels between two fingers at least, so that none of their moves is an endless zoom. */
const CLOSEST = 20;

/** The middle between the two fingers and how far they are apart; nothing while there are fewer. */
function grip(): { middle: Point; span: number } | undefined {
  const [a, b] = [...fingers.values()];
  if (!a || !b) return undefined;
  return { middle: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }, span: Math.max(CLOSEST, pointDistance(a, b)) };
}

/** A finger touches the canvas; gives whether it is a further one, which draws nothing. */
export function touchDown({ pointerId, pointerType, isPrimary }: PointerEvent, at: Point): boolean {
  if (pointerType !== 'touch') return false;
  if (isPrimary) fingers.clear();
  fingers.set(pointerId, at);
  return !isPrimary;
}

/** Whether two fingers hold the page. */
export const isPageHeld = (): boolean => fingers.size > 1;

/** A finger moves; with a second one it takes the page along, scrolled and zoomed. Gives whether it does. */
export function touchMove({ pointerId }: PointerEvent, at: Point): boolean {
  const before = grip();
  if (!fingers.has(pointerId)) return false;
  fingers.set(pointerId, at);
  const after = grip();
  if (!before || !after) return false;
  const { x, y } = store.scroll;
  const [dx, dy] = [after.middle.x - before.middle.x, after.middle.y - before.middle.y];
  store.scroll = { x: x - dx / ppi(), y: y - dy / ppi() };
  zoomTo((store.zoom * after.span) / before.span, after.middle);
  return true;
}

export function touchUp({ pointerId }: PointerEvent): void {
  fingers.delete(pointerId);
}
