import { store } from '../core/store/store.ts';
import { inWindow } from './step-aside.ts';

/** Pixels between a menu and the shapes beside it. */
const GAP = 10;
/** Pixels of a control that its menu stays under at least. */
const HOLD = 24;

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * The left edge for a menu that shows its choices on the selected shapes: beside these, as long as the menu still hangs
 * from its control, which reaches from `from` to `to`.
 */
export function offSubject({ left, top, width, height }: Box, from: number, to: number): number {
  const bounds = store.selectionBounds();
  const shapes = bounds && inWindow(bounds);
  const isFree = (at: number) =>
    !shapes ||
    at >= shapes.x + shapes.w ||
    at + width <= shapes.x ||
    top >= shapes.y + shapes.h + GAP ||
    top + height <= shapes.y;
  if (isFree(left)) return left;
  const places = [shapes!.x + shapes!.w + GAP, shapes!.x - GAP - width];
  const possible = places.filter(
    at => at >= 0 && at + width <= innerWidth && at <= to - HOLD && at + width >= from + HOLD,
  );
  return possible.sort((a, b) => Math.abs(a - left) - Math.abs(b - left))[0] ?? left;
}
