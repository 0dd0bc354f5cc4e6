import { pointInRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { liesInOneOf } from './move.ts';

/** How far beyond the end of a list its next member may be dropped. */
const LIST_REACH = 0.6;

/** The frontmost top-level group at a page point that takes in what is dropped on it. */
export function dropGroupAt(page: Page, point: Point, skip: ReadonlySet<string>): Shape | null {
  for (let i = page.root.length - 1; i >= 0; i--) {
    const shape = page.shapes[page.root[i]!];
    if (shape?.kind !== 'group' || !shape.beh?.acceptDrop || shape.hidden || skip.has(shape.id)) continue;
    if (pointInRect(shapeBounds(page, shape), point)) return shape;
  }
  return null;
}

/** The smallest container that takes a shape whose centre is at a page point. */
export function containerAt(page: Page, point: Point, skip: Iterable<string>, shape: Shape): Shape | null {
  const skipped = new Set(skip).add(shape.id);
  let best: Shape | null = null;
  let bestArea = Infinity;
  for (const id in page.shapes) {
    const candidate = page.shapes[id]!;
    const { cont } = candidate;
    if (!cont || cont.locked || (cont.kind as string) === 'cff' || skipped.has(id)) continue;
    if (liesInOneOf(page, candidate, new Set([shape.id]))) continue;
    const box = shapeBounds(page, candidate);
    const area = box.w * box.h;
    if (area < bestArea && pointInRect(withListReach(box, candidate), point)) {
      best = candidate;
      bestArea = area;
    }
  }
  return best;
}

function withListReach(box: Rect, { cont }: Shape): Rect {
  if (cont!.kind !== 'list') return box;
  return cont!.listDir === 'h' ? { ...box, w: box.w + LIST_REACH } : { ...box, h: box.h + LIST_REACH };
}

/** The bar that shows where in a list a shape at a page point would go. */
export function listInsertBar(
  page: Page,
  containerId: string,
  point: Point,
  skip: Iterable<string>,
): { a: Point; b: Point } | null {
  const list = page.shapes[containerId];
  if (!list?.cont?.listDir || list.cont.locked) return null;
  const isVertical = list.cont.listDir === 'v';
  const spanOf = (box: Rect) => (isVertical ? { near: box.y, size: box.h } : { near: box.x, size: box.w });
  const skipped = new Set(skip);
  const box = shapeBounds(page, list);
  const members = list.cont.members
    .filter(id => !skipped.has(id) && page.shapes[id])
    .map(id => spanOf(shapeBounds(page, page.shapes[id]!)))
    .sort((a, b) => a.near - b.near);

  const at = isVertical ? point.y : point.x;
  const next = members.findIndex(({ near, size }) => near + size / 2 > at);
  const far = ({ near, size }: { near: number; size: number }) => near + size;
  let level: number;
  if (members.length === 0) level = spanOf(box).near + Math.min(spanOf(box).size, 0.5);
  else if (next === 0) level = members[0]!.near;
  else if (next > 0) level = (far(members[next - 1]!) + members[next]!.near) / 2;
  else level = far(members.at(-1)!);
  return isVertical
    ? { a: { x: box.x + 0.08, y: level }, b: { x: box.x + box.w - 0.08, y: level } }
    : { a: { x: level, y: box.y + 0.08 }, b: { x: level, y: box.y + box.h - 0.08 } };
}
