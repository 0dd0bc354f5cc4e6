import { shapeBounds } from '../model/frame.ts';
import type { Page, Rect } from '../types/index.ts';
import { withoutContents } from './contents.ts';
import { moveFreely, withContainerMembers } from './move.ts';

export type Alignment = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom';

/** Where along its axis a box is aligned: 0 the near edge, 1 the far one. */
const PLACE = { left: 0, center: 0.5, right: 1, top: 0, middle: 0.5, bottom: 1 } as const;

/** Moves shapes of a draft page into line with the first of them; what holds that one stays. */
export function alignShapes(page: Page, ids: readonly string[], how: Alignment): void {
  const [first, ...others] = ids;
  const anchor = first === undefined ? undefined : page.shapes[first];
  if (!anchor) return;
  const horizontal = how === 'left' || how === 'center' || how === 'right';
  const place = ({ x, y, w, h }: Rect) => (horizontal ? x + w * PLACE[how] : y + h * PLACE[how]);
  const line = place(shapeBounds(page, anchor));
  const carriedBy = new Map(others.map(id => [id, withContainerMembers(page, [id])]));
  // A container takes along what it holds, which is put into line after it.
  const outerFirst = [...carriedBy].sort(([, a], [, b]) => b.size - a.size);
  for (const [id, carried] of outerFirst) {
    const shape = page.shapes[id];
    if (shape && !carried.has(anchor.id)) moveAlong(page, id, horizontal, line - place(shapeBounds(page, shape)));
  }
}

/**
 * Spreads three or more shapes of a draft page between the outermost two: with equal gaps, or with equal steps between
 * centres. What lies in a container among them goes along with it.
 */
export function distributeShapes(
  page: Page,
  ids: readonly string[],
  horizontal: boolean,
  mode: 'gaps' | 'centers' = 'gaps',
): void {
  const boxes = withoutContents(page, ids).flatMap(id => {
    const shape = page.shapes[id];
    if (!shape) return [];
    const { x, y, w, h } = shapeBounds(page, shape);
    return horizontal ? { id, near: x, size: w, center: x + w / 2 } : { id, near: y, size: h, center: y + h / 2 };
  });
  if (boxes.length < 3) return;
  boxes.sort((a, b) => a.center - b.center);
  const first = boxes[0]!;
  const last = boxes.at(-1)!;
  const steps = boxes.length - 1;
  if (mode === 'centers') {
    boxes.forEach(({ id, center }, k) => {
      moveAlong(page, id, horizontal, first.center + ((last.center - first.center) * k) / steps - center);
    });
    return;
  }
  const sizes = boxes.reduce((sum, { size }) => sum + size, 0);
  const gap = (last.near + last.size - first.near - sizes) / steps;
  let cursor = first.near;
  for (const { id, near, size } of boxes) {
    moveAlong(page, id, horizontal, cursor - near);
    cursor += size + gap;
  }
}

/** Rounding alone moves nothing. */
function moveAlong(page: Page, id: string, horizontal: boolean, by: number): void {
  if (Math.abs(by) > 1e-12) moveFreely(page, [id], horizontal ? by : 0, horizontal ? 0 : by);
}
