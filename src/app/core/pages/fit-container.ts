import { apply, invertMatrix } from '../geometry/matrix.ts';
import { isSameRect, pointsBounds } from '../geometry/rect.ts';
import { cornerPoints, localMatrix, worldMatrix } from '../model/frame.ts';
import { containerBox } from '../model/tree.ts';
import { fitRules } from '../registries/rules.ts';
import type { Container, Page, Point, Rect, Shape } from '../types/index.ts';

export interface FitOptions {
  /** The container only grows. */
  grows?: boolean;
  /** The page before an edit. A container that only grows does so where its members reach further now. */
  before?: Page | undefined;
  /** What a member draws beside itself, such as its name, on the page; it is held too. */
  beside?(member: Shape): Rect | null;
}

const rectCorners = ({ x, y, w, h }: Rect): Point[] =>
  [x, x + w].flatMap(across => [y, y + h].map(down => ({ x: across, y: down })));

/** The box, in a container's own frame, that just holds its members that show; null when it has none. */
function heldBox(page: Page, container: Shape, beside?: FitOptions['beside']): Rect | null {
  const intoBox = invertMatrix(worldMatrix(page, container));
  const corners = container.cont!.members.flatMap(id => {
    const member = page.shapes[id];
    if (!member || member.hidden) return [];
    const more = beside?.(member);
    return more ? [...cornerPoints(page, member), ...rectCorners(more)] : cornerPoints(page, member);
  });
  if (corners.length === 0) return null;
  corners.push(...fitRules.flatMap(rule => rule(page, container) ?? []).flatMap(rectCorners));
  return containerBox(container.cont!, pointsBounds(corners.map(p => apply(intoBox, p))));
}

/**
 * The box of a container that follows its members, in its own frame. What reached over a side before may go on doing so, and
 * air that was there may stay: other programs leave more or less of it. A copy is like its original.
 */
function followingBox(container: Shape, held: Rect, { grows, before, beside }: FitOptions): Rect {
  const over = reachOver(held, container);
  const was = before?.shapes[container.id];
  const isFramedAsBefore = was?.cont && isFramedAlike(was.cont, container.cont!);
  const heldBefore = isFramedAsBefore && over.some(by => Math.abs(by) > 1e-6) ? heldBox(before!, was, beside) : null;
  const overBefore = was ? heldBefore && reachOver(heldBefore, was) : originals.get(container.cont!);
  if (!grows) {
    const isAsBefore = overBefore?.every((by, i) => Math.abs(by - over[i]!) < 1e-6);
    return isAsBefore ? { x: 0, y: 0, w: container.w, h: container.h } : held;
  }
  const grown = over.map((by, i) => (by > Math.max(0, overBefore?.[i] ?? 0) + 1e-6 ? by : 0));
  const [left, top, right, bottom] = grown as Sides;
  return { x: -left, y: -top, w: container.w + left + right, h: container.h + top + bottom };
}

/** How far the members of copied containers reached over the sides of the originals. */
const originals = new WeakMap<Container, Sides>();

/** Notes of a copied container how its original on a plain page held its members: it isn't fitted anew. */
export function noteCopiedContainer(copy: Shape, page: Page, container: Shape): void {
  const held = heldBox(page, container);
  if (held) originals.set(copy.cont!, reachOver(held, container));
}

type Sides = [left: number, top: number, right: number, bottom: number];

const reachOver = ({ x, y, w, h }: Rect, container: Shape): Sides => [-x, -y, x + w - container.w, y + h - container.h];

const isFramedAlike = (a: Container, b: Container): boolean =>
  a === b ||
  (a.autoResize === b.autoResize &&
    a.margin === b.margin &&
    a.heading === b.heading &&
    a.headingSize === b.headingSize);

/**
 * The place and size at which a container just holds its members, or holds them too when it only `grows`; nothing when
 * it is there or holds none. It is fitted in its own frame, however it and the groups around it are turned.
 */
export function fittedContainer(
  page: Page,
  container: Shape,
  { grows = false, before, beside }: FitOptions = {},
): Partial<Shape> | undefined {
  const { locX = 0.5, locY = 0.5 } = container;
  const isCopy = !before?.shapes[container.id] && originals.has(container.cont!);
  const held = heldBox(page, container, isCopy ? undefined : beside);
  if (!held) return undefined;
  const { x, y, w, h } = followingBox(container, held, { grows, before, beside });
  if (isSameRect({ x, y, w, h }, { x: 0, y: 0, w: container.w, h: container.h }, 1e-6)) return undefined;
  return { w, h, ...apply(localMatrix(container), { x: x + locX * w, y: y + locY * h }) };
}
