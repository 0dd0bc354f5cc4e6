import { apply, invertMatrix } from '../geometry/matrix.ts';
import { isSameRect, pointsBounds, unionRect } from '../geometry/rect.ts';
import { cornerPoints, localMatrix, worldMatrix } from '../model/frame.ts';
import { containerBox } from '../model/tree.ts';
import { fitRules } from '../registries/rules.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';

export interface FitOptions {
  /** The container only grows. */
  grows?: boolean;
  /** What a member draws beside itself, such as its name, on the page; it is held too. */
  beside?(member: Shape): Rect | null;
}

const rectCorners = ({ x, y, w, h }: Rect): Point[] =>
  [x, x + w].flatMap(across => [y, y + h].map(down => ({ x: across, y: down })));

/**
 * The place and size at which a container just holds its members, or holds them too when it only `grows`; nothing when
 * it is there or holds none. It is fitted in its own frame, however it and the groups around it are turned.
 */
export function fittedContainer(
  page: Page,
  container: Shape,
  { grows = false, beside }: FitOptions = {},
): Partial<Shape> | undefined {
  const { cont, locX = 0.5, locY = 0.5 } = container;
  const intoBox = invertMatrix(worldMatrix(page, container));
  const corners = cont!.members.flatMap(id => {
    const member = page.shapes[id];
    if (!member) return [];
    const more = beside?.(member);
    return more ? [...cornerPoints(page, member), ...rectCorners(more)] : cornerPoints(page, member);
  });
  if (corners.length === 0) return undefined;
  corners.push(...fitRules.flatMap(rule => rule(page, container) ?? []).flatMap(rectCorners));
  const old = { x: 0, y: 0, w: container.w, h: container.h };
  const fitted = containerBox(cont!, pointsBounds(corners.map(p => apply(intoBox, p))));
  const { x, y, w, h } = grows ? unionRect(fitted, old) : fitted;
  if (isSameRect({ x, y, w, h }, old, 1e-6)) return undefined;
  return { w, h, ...apply(localMatrix(container), { x: x + locX * w, y: y + locY * h }) };
}
