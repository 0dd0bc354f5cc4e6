import { apply } from '../../core/geometry/matrix.ts';
import { inflateRect, pointsBounds } from '../../core/geometry/rect.ts';
import { parentMatrix } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { labelBox } from '../../core/style/label-box.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { planLabel } from '../../render/plan/plan-label.ts';

/** Pixels between a label and what keeps off it. */
const ROOM = 3;

/** What the label of a line covers on the page, in inches; undefined for one that has none. */
export function labelOnPage(page: Page, line: Shape): Rect | undefined {
  if (!line.text || !line.conn || isDimension(line) || planLabel(line)) return undefined;
  const box = labelBox(line, effectiveStyle(store.renderDoc, line, store.theme));
  if (!box) return undefined;
  const toPage = parentMatrix(page, line);
  const { x, y, w, h } = box;
  const corners = [x, x + w].flatMap(x => [y, y + h].map(y => apply(toPage, { x, y })));
  return pointsBounds(corners);
}

/** The same in canvas pixels, with a little room around. */
export function labelOnScreen(page: Page, line: Shape): Rect | undefined {
  const box = labelOnPage(page, line);
  if (!box) return undefined;
  const corners = [toScreen(box), toScreen({ x: box.x + box.w, y: box.y + box.h })];
  return inflateRect(pointsBounds(corners), ROOM);
}
