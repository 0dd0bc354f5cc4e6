import { apply, invertMatrix } from '../geometry/matrix.ts';
import { pointInRect } from '../geometry/rect.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { isInk } from '../model/ink.ts';
import { takesPart } from '../model/layers.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { dropRules } from '../registries/rules.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { liesInOneOf } from './move.ts';

/** How far beyond the end of a list its next member may be dropped. */
const LIST_REACH = 0.6;

interface Takers {
  /** Top-level groups that take in what is dropped on them, frontmost first. */
  groups: Shape[];
  containers: Shape[];
}

const kept = new WeakMap<Page, Takers>();

/** Whether a container takes in a shape whose middle lies at a point in it. */
export function takesIn(page: Page, container: Shape, shape: Shape, at: Point): boolean {
  // What is drawn by hand marks an item, and is none.
  if (isInk(shape) && container.cont?.kind === 'list') return false;
  for (const rule of dropRules) {
    const answer = rule(page, container, shape, at);
    if (answer !== undefined) return answer;
  }
  return container.cont?.kind !== 'cff' && !isAcross(container, shape) && !areItems(page, container, shape);
}

/** Whether two containers are items of one list, such as the lanes of a chart: dragged onto each other they change places. */
const areItems = (page: Page, a: Shape, b: Shape): boolean =>
  b.cont !== undefined && a.memberOf === b.memberOf && page.shapes[b.memberOf ?? '']?.cont?.kind === 'list';

/** Whether a shape only lies across a container that never grows, such as a fragment across the lifelines of a sequence. */
function isAcross({ cont, ...container }: Shape, shape: Shape): boolean {
  return cont?.kind === 'container' && cont.autoResize === 'none' && widthOf(shape) > widthOf(container) + 1e-6;
}

/** Across the page, when the shape is turned. */
function widthOf({ w, h, angle = 0 }: Pick<Shape, 'w' | 'h' | 'angle'>): number {
  const turn = (angle * Math.PI) / 180;
  return Math.abs(w * Math.cos(turn)) + Math.abs(h * Math.sin(turn));
}

/** Whether a container takes part in drops: others get nothing and keep what they have. */
export const isOpen = (page: Page, container: Shape): boolean =>
  !container.cont?.locked && takesPart(page, container) && !isOnLockedLayer(page, container);

const containersOn = idsOfKind(({ cont }) => cont !== undefined);
const dropGroupsOn = idsOfKind(({ kind, beh }) => kind === 'group' && beh?.acceptDrop === true);

/** The few shapes of a plain page that take others in: thousands may be dropped at once. */
function takersOf(page: Page): Takers {
  const known = kept.get(page);
  if (known) return known;
  const open = (ids: readonly string[]) => ids.map(id => page.shapes[id]!).filter(shape => isOpen(page, shape));
  const groups = new Set(dropGroupsOn(page));
  const takers: Takers = {
    groups: groups.size > 0 ? open(page.root.filter(id => groups.has(id))).reverse() : [],
    containers: open(containersOn(page)),
  };
  kept.set(page, takers);
  return takers;
}

/** The frontmost top-level group at a point of a plain page that takes in what is dropped on it. */
export function dropGroupAt(page: Page, point: Point, skip: ReadonlySet<string>): Shape | null {
  return (
    takersOf(page).groups.find(
      group => !skip.has(group.id) && pointInRect(shapeBounds(page, group), point) && isOver(page, group, point),
    ) ?? null
  );
}

/** The smallest container that takes a shape whose centre is at a point of a plain page; none of `skip` or in its groups. */
export function containerAt(page: Page, point: Point, skip: ReadonlySet<string>, shape: Shape): Shape | null {
  const own = new Set([shape.id]);
  const isOneOf = (candidate: Shape, ids: ReadonlySet<string>) =>
    ids.has(candidate.id) || liesInOneOf(page, candidate, ids);
  let best: Shape | null = null;
  let bestArea = Infinity;
  for (const candidate of takersOf(page).containers) {
    if (isOneOf(candidate, skip) || isOneOf(candidate, own)) continue;
    const box = shapeBounds(page, candidate);
    const area = box.w * box.h;
    const isUnder = pointInRect(withListReach(box, candidate), point) && isOver(page, candidate, point);
    if (area < bestArea && isUnder && takesIn(page, candidate, shape, point)) {
      best = candidate;
      bestArea = area;
    }
  }
  return best;
}

/** Whether a point within the bounds of a shape isn't at one of the corners that it leaves free when it is turned. */
function isOver(page: Page, shape: Shape, point: Point): boolean {
  const M = worldMatrix(page, shape);
  const isUpright = Math.abs(M[0] * M[1]) < 1e-9;
  return isUpright || pointInRect({ x: 0, y: 0, w: shape.w, h: shape.h }, apply(invertMatrix(M), point));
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
