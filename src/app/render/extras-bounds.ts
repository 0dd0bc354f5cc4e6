import { apply } from '../core/geometry/matrix.ts';
import { pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { renderExtensions } from '../core/registries/hooks.ts';
import type { Doc, Page, Rect, Shape } from '../core/types/index.ts';

/** The rectangle of the page that is covered by what is drawn beside a shape and its members; null when nothing is. */
export function extrasBounds(doc: Doc, page: Page, shape: Shape): Rect | null {
  let all: Rect | null = null;
  for (const reach of renderExtensions.reach) {
    const box = reach(doc, page, shape);
    if (!box) continue;
    const { x, y, w, h } = box;
    const M = worldMatrix(page, shape);
    const corners = [x, x + w].flatMap(cx => [y, y + h].map(cy => apply(M, { x: cx, y: cy })));
    all = unionRect(all, pointsBounds(corners));
  }
  for (const id of shape.children ?? []) {
    const member = page.shapes[id];
    const bounds = member && extrasBounds(doc, page, member);
    if (bounds) all = unionRect(all, bounds);
  }
  return all;
}
