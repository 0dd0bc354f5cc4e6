import { inflateRect, pointInRect, rectInside, unionRect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Rect, Shape } from '../../core/types/index.ts';
import { ppi, toPage } from '../../core/view/viewport.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { isDragging } from '../gesture/drag.ts';
import { currentHover, pointer, setHover } from '../gesture/hover.ts';

/** Pixels around a shape in which it stays hovered, so that the arrows around it can be reached. */
const REACH = 34;

/** The pointer is at a page point, on the given top-level shape or on none. */
export function hoverOver(id: string | undefined, p: Point): void {
  const { shapes } = store.docPage;
  const last = shapes[currentHover().shape ?? ''];
  const other = shapes[id ?? ''];
  if (last && last.kind !== 'line' && !(other && hasOwnArrowsThere(other, last)) && isAround(last, p)) return;
  setHover({ shape: id });
}

/** Lines lead away from a shape just where its arrows are, and the lane or box that it lies on is all around it. */
const hasOwnArrowsThere = (other: Shape, last: Shape): boolean =>
  other.kind !== 'line' && !rectInside(keptBounds(store.docPage, last), keptBounds(store.docPage, other));

/** Whether a page point lies on a shape or near enough for its arrows, which stand beyond its name. */
function isAround(shape: Shape, p: Point): boolean {
  const { doc, docPage: page } = store;
  const isNear = (box: Rect) => pointInRect(inflateRect(box, REACH / ppi()), p);
  const own = shapeBounds(page, shape);
  return isNear(own) || isNear(unionRect(own, besideBounds(doc, page, shape)));
}

/** Whether a key has moved the hovered shape away from under the pointer. */
export const hasLeft = (shape: Shape): boolean =>
  pointer.at !== undefined && !isDragging() && !isAround(shape, toPage(pointer.at));
