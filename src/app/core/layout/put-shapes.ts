import { centerOf } from '../geometry/rect.ts';
import { moveShapes } from '../pages/move.ts';
import type { Page, Point, Rect } from '../types/index.ts';
import { goingAlong, type LayoutGraph } from './graph.ts';

/** Shapes that would move less stay. */
const TOLERANCE = 1e-9;

/** The first of some shapes whose place is protected on an axis, by its number: the others are arranged around it. */
export const heldOn = (axis: 'x' | 'y', page: Page, ids: readonly string[]): number =>
  ids.findIndex(id => page.shapes[id]!.prot?.[axis]);

/**
 * Moves the shapes of a draft page with what goes along so that the middles of their boxes come to page points, as far as they
 * may be moved; says whether one did. `now` is the page as it is.
 */
export function putShapes(
  page: Page,
  now: Page,
  graph: LayoutGraph,
  boxes: readonly Rect[],
  to: readonly Point[],
): boolean {
  let hasMoved = false;
  for (const [i, id] of graph.nodeIds.entries()) {
    const from = centerOf(boxes[i]!);
    const { prot } = now.shapes[id]!;
    const dx = prot?.x ? 0 : to[i]!.x - from.x;
    const dy = prot?.y ? 0 : to[i]!.y - from.y;
    if (Math.abs(dx) < TOLERANCE && Math.abs(dy) < TOLERANCE) continue;
    hasMoved = true;
    moveShapes(page, [id, ...goingAlong(now, now.shapes[id]!), ...(graph.hanging.get(id) ?? [])], dx, dy);
  }
  return hasMoved;
}
