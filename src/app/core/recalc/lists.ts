import { applyToVector } from '../geometry/matrix.ts';
import { parentMatrix, shapeBounds, wayIntoFrame } from '../model/frame.ts';
import { mappedPoints, shift } from '../model/line-points.ts';
import { containerMargin, headingInsets } from '../model/tree.ts';
import type { WorkPage } from '../model/work-page.ts';
import { liesInOneOf, withContainerMembers } from '../pages/move.ts';
import type { Point, Rect, Shape } from '../types/index.ts';
import { fitTextHeight } from './text-height.ts';

/** Puts the members of changed lists in order and gives the lists their length. Says whether anything moved. */
export function restackLists(work: WorkPage, lists: readonly string[]): boolean {
  let isMoved = false;
  for (const id of lists) {
    const list = work.get(id)!;
    const { members } = list.cont!;
    if (list.angle || !(work.changed.has(id) || members.some(member => work.changed.has(member)))) continue;
    if (restackList(work, list)) {
      work.changed.add(id);
      isMoved = true;
    }
    for (const member of members) work.changed.add(member);
  }
  return isMoved;
}

/** Bounds in the frame that a list and its items lie in: a group around them may be turned. */
const boundsInFrame = ({ page }: WorkPage, shape: Shape): Rect => shapeBounds(page, { ...shape, parent: undefined });

/** Whether a member moved or the list's length changed. */
function restackList(work: WorkPage, list: Shape): boolean {
  const { listSpacing = 0, listFill, listDir = 'v', members } = list.cont!;
  const margin = containerMargin(list.cont!);
  const isVertical = listDir === 'v';
  const items = members
    .map(id => work.get(id))
    .filter(shape => shape && shape.kind !== 'line' && !shape.angle && shape.parent === list.parent)
    .map(shape => ({ shape: shape!, center: middle(boundsInFrame(work, shape!), isVertical) }))
    .sort((a, b) => a.center - b.center)
    .map(({ shape }) => shape);
  if (items.length === 0) return false;
  const sorted = new Set(items.map(({ id }) => id));
  for (const id of members) sorted.add(id);
  const order = [...sorted];
  if (order.some((id, i) => id !== members[i])) work.put(list.id, { cont: { ...list.cont!, members: order } });

  const box = boundsInFrame(work, list);
  const inset = shownInsets(list);
  const left = box.x + margin + inset.l;
  const top = box.y + margin + inset.t;
  const across = isVertical ? box.w - 2 * margin - inset.l - inset.r : box.h - 2 * margin - inset.t - inset.b;

  let moved = false;
  let at = isVertical ? top : left;
  for (const item of items) {
    if (listFill !== false && across > 0.05) fill(work, item, isVertical ? 'w' : 'h', across);
    const old = boundsInFrame(work, work.get(item.id)!);
    const corner = isVertical ? { x: left, y: at } : { x: at, y: top };
    if (Math.abs(corner.x - old.x) + Math.abs(corner.y - old.y) > 1e-7) {
      const way = { x: corner.x - old.x, y: corner.y - old.y };
      shiftWithMembers(work, item.id, applyToVector(parentMatrix(work.page, list), way));
      moved = true;
    }
    at += (isVertical ? old.h : old.w) + listSpacing;
  }

  const length = at - listSpacing + margin + (isVertical ? inset.b - box.y : inset.r - box.x);
  if (Math.abs(length - (isVertical ? box.h : box.w)) <= 1e-6) return moved;
  const { locX = 0.5, locY = 0.5, flipX, flipY } = list;
  if (isVertical) work.put(list.id, { h: length, y: box.y + (flipY ? 1 - locY : locY) * length });
  else work.put(list.id, { w: length, x: box.x + (flipX ? 1 - locX : locX) * length });
  return true;
}

/** The room of the list's heading as it lies in that frame: a list that is flipped has it on the other side. */
function shownInsets({ cont, flipX, flipY }: Shape): ReturnType<typeof headingInsets> {
  const { l, t, r, b } = headingInsets(cont);
  return { ...(flipX ? { l: r, r: l } : { l, r }), ...(flipY ? { t: b, b: t } : { t, b }) };
}

/** Gives an item the width or height of its list, from where it begins, and the height that its text then needs. */
function fill(work: WorkPage, item: Shape, side: 'w' | 'h', length: number): void {
  if (item[side] === length) return;
  const by = length / (item[side] || 1);
  work.stretchMembers(item, side === 'w' ? by : 1, side === 'h' ? by : 1);
  const { locX = 0.5, locY = 0.5, flipX, flipY } = item;
  const more = length - item[side];
  work.put(
    item.id,
    side === 'w'
      ? { w: length, x: item.x + more * (flipX ? 1 - locX : locX) }
      : { h: length, y: item.y + more * (flipY ? 1 - locY : locY) },
  );
  if (side === 'w') fitTextHeight(work, item.id);
}

const middle = ({ x, y, w, h }: Rect, isVertical: boolean) => (isVertical ? y + h / 2 : x + w / 2);

/** What a member of a list contains goes where the member goes, by a way on the page. */
function shiftWithMembers(work: WorkPage, id: string, way: Point): void {
  const moved = withContainerMembers(work.page, [id]);
  for (const each of moved) {
    const shape = work.get(each);
    if (!shape || liesInOneOf(work.page, shape, moved)) continue;
    const { x, y } = wayIntoFrame(work.page, shape, way);
    const points = shape.kind === 'line' ? mappedPoints(shape, shift(x, y)) : {};
    work.change(each, { x: shape.x + x, y: shape.y + y, ...points });
  }
}
