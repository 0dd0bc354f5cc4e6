import type { PlaceIndex } from '../geometry/place-index.ts';
import { centerOf, inflateRect, pointDistance, pointInRect, rectsIntersect } from '../geometry/rect.ts';
import { isInk } from '../model/ink.ts';
import type { Rect, Shape } from '../types/index.ts';

/** What says something of the shape beside it, and how far from that it stands at most, in inches. */
const REMARK =
  /\.(?:annotation|tickmark|comment)$|^vsm\.(?:data|inventory|push|pull|supermarket|fifo|buffer|kanban|kaizen|operator)/;
const REMARK_GAP = 0.3;
/** The same for one that stands level with its shape, or right above or below it. */
const IN_LINE_GAP = 0.75;

export const isRemark = ({ master = '' }: Shape): boolean => REMARK.test(master);

export interface Placed {
  shape: Shape;
  r: Rect;
}

/**
 * Adds to the `carriers` of shapes the steps beside which remarks stand, or ink was drawn. `joined` are the shapes at the ends
 * of connectors; what has a carrier already is there.
 */
export function addRemarks(
  boxes: readonly Placed[],
  places: PlaceIndex<Placed>,
  joined: ReadonlySet<string | undefined>,
  carriers: Map<string, string>,
): void {
  /** What somebody has drawn around several steps, or far from all, stays on the page. */
  const isAroundOne = (r: Rect) =>
    places.near(r).filter(({ shape, r: box }) => joined.has(shape.id) && pointInRect(r, centerOf(box))).length < 2;
  const isFree = ({ shape, r }: Placed) =>
    !joined.has(shape.id) && !carriers.has(shape.id) && (isInk(shape) ? isAroundOne(r) : isRemark(shape));
  let remarks = boxes.filter(isFree);
  // A tick may stand between a step and what it stands for.
  for (let count = -1; remarks.length !== count; ) {
    count = remarks.length;
    remarks = remarks.filter(({ shape, r }) => {
      const away = (other: Placed) => pointDistance(centerOf(other.r), centerOf(r));
      const isInLine = ({ r: other }: Placed) => {
        const [from, to] = [centerOf(other), centerOf(r)];
        return Math.abs(to.x - from.x) < other.w / 2 || Math.abs(to.y - from.y) < other.h / 2;
      };
      const isNear = (other: Placed) =>
        rectsIntersect(inflateRect(r, REMARK_GAP), other.r) || (!isInk(shape) && isInLine(other));
      const [beside] = places
        .near(inflateRect(r, IN_LINE_GAP))
        .filter(isNear)
        .filter(({ shape: { memberOf } }) => isInk(shape) || memberOf === shape.memberOf)
        .filter(({ shape: { id } }) => joined.has(id) || carriers.has(id))
        .sort((a, b) => away(a) - away(b));
      if (beside) carriers.set(shape.id, beside.shape.id);
      return !beside;
    });
  }
}
