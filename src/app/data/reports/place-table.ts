import { rectInside, rectsIntersect } from '../../core/geometry/rect.ts';
import { boundsOfIds, keptBounds } from '../../core/model/bounds.ts';
import { takesPart } from '../../core/model/layers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { Page } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { scrollIntoView, visibleRect } from '../../core/view/viewport.ts';
import { clearOfOthers } from '../../ui/view-area.ts';

/** Inches between a drawing and a table beside it. */
const GAP = 0.5;

/**
 * Moves a table that an edit has put on its draft page to where it hides nothing: in sight, or to the right of all else when
 * there is no room for it.
 */
export function placeTable(page: Page, id: string): void {
  clearOfOthers(page, [id]);
  const before = original(page);
  const others = before.root.filter(other => {
    const shape = before.shapes[other];
    return shape && takesPart(before, shape) && !isScenery(shape);
  });
  const table = boundsOfIds(page, [id])!;
  const isHidden = others.some(other => {
    const box = keptBounds(before, before.shapes[other]!);
    return rectsIntersect(box, table, -1e-6) && !rectInside(table, box);
  });
  const drawn = isHidden && boundsOfIds(before, others);
  if (drawn) moveShapes(page, [id], drawn.x + drawn.w + GAP - table.x, drawn.y - table.y);
}

/** Scrolls to where a table on a plain page begins. */
export function showTable(page: Page, id: string): void {
  const seen = visibleRect();
  const { x, y, w, h } = boundsOfIds(page, [id])!;
  scrollIntoView({ x, y, w: Math.min(w, seen.w), h: Math.min(h, seen.h) });
}
