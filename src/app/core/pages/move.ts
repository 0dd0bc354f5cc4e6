import { forgetBends } from '../model/bends.ts';
import { wayIntoFrame } from '../model/frame.ts';
import { mapLinePoints, shift } from '../model/line-points.ts';
import { companionRules } from '../registries/rules.ts';
import type { ConnEnd, Page, Shape } from '../types/index.ts';
import { original, plain } from '../update.ts';

export const companionsOf = (page: Page, shape: Shape): string[] =>
  companionRules.flatMap(rule => [...rule(page, shape)]);

/** The shapes with everything that their containers hold, and the containers in their groups, at any depth. */
export function withContainerMembers(page: Page, ids: Iterable<string>): Set<string> {
  const all = new Set(ids);
  const addMembers = (shape: Shape | undefined) => {
    if (!shape) return;
    for (const member of shape.cont?.members ?? []) all.add(member);
    for (const companion of companionsOf(page, shape)) all.add(companion);
    for (const child of shape.children ?? []) addMembers(page.shapes[child]);
  };
  // What is added while the loop runs is visited too.
  for (const id of all) addMembers(plain(page.shapes[id]));
  return all;
}

/** Whether a group that the shape lies in, at any depth, is one of the given shapes. */
export function liesInOneOf(page: Page, shape: Shape, ids: ReadonlySet<string>): boolean {
  for (let up = shape.parent; up; up = page.shapes[up]?.parent) if (ids.has(up)) return true;
  return false;
}

/** Moves shapes of a draft page by a page offset, with the members of their containers. */
export function moveShapes(
  page: Page,
  ids: readonly string[],
  dx: number,
  dy: number,
  { withMembers = true, isHeld }: { withMembers?: boolean; isHeld?: ((id: string) => boolean) | undefined } = {},
): void {
  if (!dx && !dy) return;
  const moved = withMembers ? withContainerMembers(page, ids) : new Set(ids);
  if (isHeld) for (const id of moved) if (isHeld(id)) moved.delete(id);
  for (const id of moved) {
    const shape = page.shapes[id];
    if (!shape || liesInOneOf(page, shape, moved)) continue;
    const by = wayIntoFrame(page, shape, { x: dx, y: dy });
    if (shape.kind === 'line') moveLine(page, shape, by.x, by.y, moved);
    shape.x += by.x;
    shape.y += by.y;
  }
}

/**
 * Moves shapes of a draft page for the user: where the place of one is protected, it stays on that axis, unless its
 * container or group takes it along. Nothing moves that is held.
 */
export function moveFreely(
  page: Page,
  ids: readonly string[],
  dx: number,
  dy: number,
  isHeld?: (id: string) => boolean,
): void {
  const { shapes: before } = original(page);
  const protOf = (id: string) => (before[id] ?? page.shapes[id])?.prot;
  const isLocked = (id: string) => Boolean(protOf(id)?.x || protOf(id)?.y);
  const locked = ids.filter(isLocked);
  const free = locked.length > 0 ? ids.filter(id => !isLocked(id)) : ids;
  moveShapes(page, free, dx, dy, { isHeld });
  if (locked.length === 0) return;
  const carried = withContainerMembers(page, free);
  for (const id of locked) {
    if (!carried.has(id)) moveShapes(page, [id], protOf(id)?.x ? 0 : dx, protOf(id)?.y ? 0 : dy, { isHeld });
  }
}

/** An end that is glued to a shape at rest is held there until the line is routed again. */
function moveLine(page: Page, line: Shape, dx: number, dy: number, moved: ReadonlySet<string>): void {
  const { begin, end, conn } = plain(line);
  const isHeld = (glue?: ConnEnd) => {
    if (!glue || moved.has(glue.shape)) return false;
    const target = page.shapes[glue.shape];
    return !target || !liesInOneOf(page, target, moved);
  };
  const holdsBegin = isHeld(conn?.begin);
  const holdsEnd = isHeld(conn?.end);
  const by = shift(dx, dy);
  if (!holdsBegin && !holdsEnd) {
    mapLinePoints(line, by);
    return;
  }
  if (begin && !holdsBegin) line.begin = by(begin);
  if (end && !holdsEnd) line.end = by(end);
  if (conn?.manual) forgetBends(line);
}
