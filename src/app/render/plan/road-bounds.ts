import { unionRect } from '../../core/geometry/rect.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { roadGeometry } from './road-marking.ts';

/** The rectangle of the page that a road covers, or the roads among a group's members; null without a road. */
export function roadBounds(doc: Doc, page: Page, shape: Shape): Rect | null {
  let all: Rect | null = roadGeometry(page, shape)?.bounds ?? null;
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    const covered = member && !member.hidden ? roadBounds(doc, page, member) : null;
    if (covered) all = unionRect(all, covered);
  }
  return all;
}
