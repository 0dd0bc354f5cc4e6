import { clamp, rectsIntersect } from '../core/geometry/rect.ts';
import { store } from '../core/store/store.ts';
import type { Rect } from '../core/types/index.ts';
import { visibleRect } from '../core/view/viewport.ts';
import { inWindow } from './step-aside.ts';

/** Pixels between a menu and the shapes beside it. */
const GAP = 10;

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * The left edge at which a menu hides least of the shapes while it still touches its control, the nearest of several.
 * All in pixels of a window of that width.
 */
export function leastInWay(
  menu: Box,
  shapes: Rect,
  [from, to]: readonly [number, number],
  windowWidth: number,
): number {
  const { left, top, width, height } = menu;
  if (top >= shapes.y + shapes.h + GAP || top + height <= shapes.y) return left;
  const hidden = (at: number) => Math.max(0, Math.min(at + width, shapes.x + shapes.w) - Math.max(at, shapes.x));
  if (hidden(left) === 0) return left;
  const first = Math.max(0, from - width);
  const last = Math.max(first, Math.min(windowWidth - width, to));
  const beside = [shapes.x + shapes.w + GAP, shapes.x - GAP - width].map(at => clamp(at, first, last));
  return [left, ...beside].reduce((best, at) => {
    const less = hidden(at) - hidden(best);
    return less < 0 || (less === 0 && Math.abs(at - left) < Math.abs(best - left)) ? at : best;
  });
}

/** What is seen of the selected shapes, in window pixels. */
function subjectInSight(): Rect | null {
  const bounds = store.selectionBounds();
  const seen = visibleRect();
  if (!bounds || !rectsIntersect(bounds, seen)) return null;
  const [x, y] = [Math.max(bounds.x, seen.x), Math.max(bounds.y, seen.y)];
  const [right, bottom] = [
    Math.min(bounds.x + bounds.w, seen.x + seen.w),
    Math.min(bounds.y + bounds.h, seen.y + seen.h),
  ];
  return inWindow({ x, y, w: right - x, h: bottom - y });
}

/**
 * The left edge for a menu that shows its choices on the selected shapes, and hangs from a control that reaches from `from`
 * to `to`. In a window so narrow that the control's group had to be opened first, the menu may stand anywhere.
 */
export function offSubject(menu: Box, from: number, to: number): number {
  const shapes = subjectInSight();
  const control = document.querySelector('.rb-popup') ? ([0, innerWidth] as const) : ([from, to] as const);
  return shapes ? leastInWay(menu, shapes, control, innerWidth) : menu.left;
}
