import { apply } from '../geometry/matrix.ts';
import { isSameRect, pointsBounds } from '../geometry/rect.ts';
import { localMatrix, routePoints } from '../model/frame.ts';
import { mapLinePoints, shift } from '../model/line-points.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { plain } from '../update.ts';

const membersOf = (page: Page, { children = [] }: Shape): Shape[] => children.flatMap(id => page.shapes[id] ?? []);

/** The corners of a shape in the frame that it lies in. */
function frameCorners(shape: Shape): Point[] {
  if (shape.kind === 'line') return routePoints(shape);
  const M = localMatrix(shape);
  return [
    { x: 0, y: 0 },
    { x: shape.w, y: 0 },
    { x: shape.w, y: shape.h },
    { x: 0, y: shape.h },
  ].map(corner => apply(M, corner));
}

/** The corners of all members of a group, in its own frame. */
export const memberCorners = (page: Page, group: Shape): Point[] => membersOf(page, group).flatMap(frameCorners);

/** Whether a group is just as large as its members, one of which stands askew. */
export function fitsAskew(page: Page, group: Shape): boolean {
  const now = plain(page);
  if (!membersOf(now, group).some(({ kind, angle = 0 }) => kind !== 'line' && angle % 90 !== 0)) return false;
  return isSameRect(pointsBounds(memberCorners(now, group)), { x: 0, y: 0, w: group.w, h: group.h }, 1e-6);
}

export function moveInFrame(shape: Shape, dx: number, dy: number): void {
  if (shape.kind === 'line') mapLinePoints(shape, shift(dx, dy));
  shape.x += dx;
  shape.y += dy;
}

/** Gives a group of a draft page the frame around some points of its present one; no member moves on the page. */
export function fitFrame(page: Page, group: Shape, points: readonly Point[] = memberCorners(page, group)): void {
  const box: Rect = pointsBounds(points);
  const pin = { x: box.x + box.w * (group.locX ?? 0.5), y: box.y + box.h * (group.locY ?? 0.5) };
  const { x, y } = apply(localMatrix(group), pin);
  for (const member of membersOf(page, group)) moveInFrame(member, -box.x, -box.y);
  Object.assign(group, { x, y, w: box.w, h: box.h });
}
