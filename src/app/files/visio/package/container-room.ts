import { apply, invertMatrix } from '../../../core/geometry/matrix.ts';
import { clamp, pointsBounds } from '../../../core/geometry/rect.ts';
import { cornerPoints, worldMatrix } from '../../../core/model/frame.ts';
import { containerMargin, headingInsets } from '../../../core/model/tree.ts';
import type { Container, Page, Rect, Shape } from '../../../core/types/index.ts';

/** Inches that are no difference. */
const SAME = 0.005;

const SIDES = ['top', 'left', 'right', 'bottom'] as const;

/**
 * Gives a container of another program as much air and heading as its members leave it. With more it would grow, or put
 * them elsewhere, at the first touch.
 */
export function fitRoom(page: Page, container: Shape): void {
  const cont = container.cont!;
  const intoBox = invertMatrix(worldMatrix(page, container));
  const boxes = cont.members
    .flatMap(id => page.shapes[id] ?? [])
    .filter(({ kind }) => cont.kind !== 'list' || kind !== 'line')
    .map(member => pointsBounds(cornerPoints(page, member).map(p => apply(intoBox, p))));
  if (boxes.length === 0) return;
  const all = pointsBounds(
    boxes.flatMap(({ x, y, w, h }) => [
      { x, y },
      { x: x + w, y: y + h },
    ]),
  );
  const left: Record<(typeof SIDES)[number], number> = {
    top: all.y,
    left: all.x,
    right: container.w - all.x - all.w,
    bottom: container.h - all.y - all.h,
  };
  const least = Math.max(0, Math.min(...Object.values(left)));
  Object.assign(cont, cont.kind === 'list' ? listRoom(cont, boxes, left, least) : memberRoom(cont, left.top, least));
}

/** Members may stand anywhere in a container, but not nearer to its edge than its margin. */
function memberRoom(cont: Container, top: number, least: number): Partial<Container> {
  const margin = Math.min(containerMargin(cont), least);
  const headingSize = clamp(top - margin, 0, headingInsets(cont).t);
  return { margin, ...(headingSize > SAME ? { headingSize } : { heading: 'none' }) };
}

/** The items of a list stand edge to edge from its beginning, and what is left on one side is its heading. */
function listRoom(
  { listDir = 'v' }: Container,
  boxes: readonly Rect[],
  left: Record<(typeof SIDES)[number], number>,
  margin: number,
): Partial<Container> {
  const isVertical = listDir === 'v';
  const [at, size, across] = isVertical ? (['y', 'h', 'w'] as const) : (['x', 'w', 'h'] as const);
  const items = boxes.toSorted((a, b) => a[at] - b[at]);
  const gaps = items.slice(1).map((item, i) => item[at] - items[i]![at] - items[i]![size]);
  const isEven = gaps.length > 0 && gaps.every(gap => Math.abs(gap - gaps[0]!) < SAME);
  const heading = SIDES.reduce((most, side) => (left[side] > left[most] + SAME ? side : most));
  const headingSize = left[heading] - margin;
  const beside = isVertical ? (['left', 'right'] as const) : (['top', 'bottom'] as const);
  const isFilled =
    beside.every(side => side === heading || left[side] - margin < SAME) &&
    items.every(item => Math.abs(item[across] - items[0]![across]) < SAME);
  return {
    margin,
    ...(headingSize > SAME ? { heading, headingSize } : { heading: 'none' }),
    ...(isEven && { listSpacing: Math.max(0, gaps[0]!) }),
    ...(!isFilled && { listFill: false }),
  };
}
