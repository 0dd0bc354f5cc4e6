import { apply } from '../core/geometry/matrix.ts';
import { pointsBounds, unionRect } from '../core/geometry/rect.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { renderExtensions } from '../core/registries/hooks.ts';
import type { Doc, Page, Rect, Shape } from '../core/types/index.ts';

/** The rectangles of the page that are covered by what is drawn beside a shape and its members. */
export function extrasBoxes(doc: Doc, page: Page, shape: Shape): Rect[] {
  const boxes = renderExtensions.reach.flatMap(reach => reach(doc, page, shape) ?? []);
  const M = boxes.length > 0 ? worldMatrix(page, shape) : undefined;
  const own = boxes.map(({ x, y, w, h }) =>
    pointsBounds([x, x + w].flatMap(cx => [y, y + h].map(cy => apply(M!, { x: cx, y: cy })))),
  );
  const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
  return [...own, ...members.flatMap(member => extrasBoxes(doc, page, member))];
}

/** The rectangle round all of them; null when there are none. */
export const extrasBounds = (doc: Doc, page: Page, shape: Shape): Rect | null =>
  extrasBoxes(doc, page, shape).reduce<Rect | null>((all, box) => unionRect(all, box), null);
