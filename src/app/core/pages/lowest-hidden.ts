import { rectInside, rectsIntersect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Page, Rect } from '../types/index.ts';

/**
 * The lowest shape that a box just below `top` would hide in part, now or, as a connector finds other ways, later; what
 * the box lies on doesn't count.
 */
export function lowestHidden(page: Page, box: Rect, top: string | undefined): string | undefined {
  const { root, shapes } = page;
  let lowest: string | undefined;
  for (let at = root.indexOf(top ?? '') - 1; at >= 0; at--) {
    const shape = shapes[root[at]!]!;
    const bounds = shapeBounds(page, shape);
    if (shape.kind !== 'line') {
      if (!rectsIntersect(bounds, box)) continue;
      if (shape.cont || shape.sol?.background || rectInside(box, bounds)) break;
    }
    lowest = shape.id;
  }
  return lowest;
}
