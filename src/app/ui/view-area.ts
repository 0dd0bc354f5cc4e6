import type { Point } from '../core/types/index.ts';
import { visibleRect } from '../core/view/viewport.ts';

export { visibleRect };

/** The page point in the middle of the canvas. */
export function viewCenter(): Point {
  const { x, y, w, h } = visibleRect();
  return { x: x + w / 2, y: y + h / 2 };
}
