import { isEqual } from '../../core/equal.ts';
import { rectsIntersect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { headingInsets } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { moveShapes, withContainerMembers } from '../../core/pages/move.ts';
import { seenBox } from '../../core/pages/seen-box.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameOf, isLane, standsAlone } from './chart.ts';
import { TOLERANCE } from './dragged.ts';
import { LEAST_BREADTH } from './layout.ts';

/** Lanes of a file may leave a hairline between them. */
const MEET = 0.02;

const isNear = (a: number, b: number, tolerance = TOLERANCE) => Math.abs(a - b) < tolerance;

export const isPool = (shape: Shape | undefined): shape is Shape => isLane(shape) && standsAlone(shape);

const hasOtherSize = (was: Shape | undefined, is: Shape | undefined) =>
  was !== undefined && is !== undefined && (was.w !== is.w || was.h !== is.h);

const isSameSize = (a: Rect, b: Rect) => isNear(a.w, b.w) && isNear(a.h, b.h);

/**
 * The lanes that fill a pool from edge to edge, in their order; none when it is divided otherwise. They are shorter than
 * the pool, whose heading takes room: so none holds itself, whatever a file says.
 */
export function lanesOf(page: Page, pool: Shape): Shape[] {
  const { length, across, breadth } = axesOf(pool);
  const room = shapeBounds(page, pool)[length] - TOLERANCE;
  const start = (shape: Shape) => shapeBounds(page, shape)[across];
  const lanes = pool.cont!.members.flatMap(id => page.shapes[id] ?? []).filter(isPool);
  lanes.sort((a, b) => start(a) - start(b));
  let edge = start(pool);
  for (const lane of lanes) {
    if (lane.angle || lane.sol?.dir !== pool.sol?.dir || !isNear(start(lane), edge, MEET)) return [];
    const box = shapeBounds(page, lane);
    if (box[length] >= room) return [];
    edge += box[breadth];
  }
  return isNear(edge, start(pool) + shapeBounds(page, pool)[breadth], MEET) ? lanes : [];
}

/**
 * Moves lanes or steps, with what they hold, across the direction of their pool or along it. All at once: a step takes along the
 * events on its edge, which may be among them.
 */
function moveAcross(page: Page, ids: readonly string[], across: 'x' | 'y', by: number, changed: Set<string>): void {
  if (isNear(by, 0)) return;
  for (const moved of withContainerMembers(plain(page), ids)) changed.add(moved);
  moveShapes(page, ids, across === 'x' ? by : 0, across === 'y' ? by : 0);
}

/** Stacks lanes from an edge of their pool on, each with what it holds; gives where they end. */
export function stack(
  page: Page,
  pool: Shape,
  lanes: readonly { id: string; box: Rect }[],
  from: number,
  changed: Set<string>,
) {
  const { across, breadth } = axesOf(pool);
  let edge = from;
  for (const { id, box } of lanes) {
    moveAcross(page, [id], across, edge - box[across], changed);
    setBox(page, id, { ...box, [across]: edge }, changed);
    edge += box[breadth];
  }
  return edge;
}

/** The lanes of a pool get as long as it, and the lane at the edge that was pulled takes the difference. */
function stretchLanes(before: Page, page: Page, id: string, changed: Set<string>): void {
  const [was, pool] = [before.shapes[id]!, plain(page).shapes[id]!];
  const lanes = lanesOf(before, was);
  if (lanes.length === 0) return;
  const { along, length, across, breadth } = axesOf(pool);
  const [old, now] = [shapeBounds(before, was), shapeBounds(plain(page), pool)];
  const end = now[across] + now[breadth];
  const isFirst = !isNear(now[across], old[across]) && isNear(end, old[across] + old[breadth]);
  const taker = isFirst ? lanes[0] : lanes.at(-1);
  const boxes = lanes.map(lane => {
    // Those in a lane went along with it.
    const box = shapeBounds(page, page.shapes[lane.id]!);
    box[along] += now[along] - old[along];
    box[length] = Math.max(LEAST_BREADTH, shapeBounds(before, lane)[length] + now[length] - old[length]);
    if (lane === taker) {
      const size = Math.max(LEAST_BREADTH, box[breadth] + now[breadth] - old[breadth]);
      if (isFirst) box[across] += box[breadth] - size;
      box[breadth] = size;
    }
    return { id: lane.id, box };
  });
  const total = boxes.reduce((sum, { box }) => sum + box[breadth], 0);
  const start = isFirst ? end - total : now[across];
  stack(page, pool, boxes, start, changed);
  setBox(page, id, { ...now, [across]: start, [breadth]: total }, changed);
  for (const lane of lanes) stretchLanes(before, page, lane.id, changed);
}

/** A lane that was made larger moves those behind it, and its pool grows with it unless the edit changed that, too. */
function stretchPool(
  before: Page,
  page: Page,
  lane: Shape,
  changed: Set<string>,
  edited: ReadonlySet<string> = changed,
): void {
  const was = before.shapes[lane.memberOf ?? ''];
  if (!isPool(was) || edited.has(was.id) || !page.shapes[was.id]) return;
  const lanes = lanesOf(before, was);
  if (!lanes.some(({ id }) => id === lane.id)) return;
  const { along, length, across, breadth } = axesOf(was);
  const now = plain(page);
  const pool = shapeBounds(before, was);
  const pulled = shapeBounds(now, now.shapes[lane.id]!);
  const old = shapeBounds(before, before.shapes[lane.id]!);
  const longer = pulled[along] + pulled[length] - old[along] - old[length];
  const boxes = lanes.flatMap(({ id }) => {
    const shape = now.shapes[id];
    if (!shape) return [];
    const first = shapeBounds(before, before.shapes[id]!);
    return { id, box: { ...shapeBounds(now, shape), [along]: first[along], [length]: first[length] + longer } };
  });
  const end = stack(page, was, boxes, pool[across], changed);
  setBox(page, was.id, { ...pool, [length]: pool[length] + longer, [breadth]: end - pool[across] }, changed);
  // Lanes in the others get as long.
  if (!isNear(longer, 0)) for (const { id } of boxes) if (id !== lane.id) stretchLanes(before, page, id, changed);
  stretchPool(before, page, was, changed, edited);
}

/** When a lane has left its pool, or changed its place there, the lanes close up and the pool is as large as they are. */
function closeUp(before: Page, page: Page, id: string, changed: Set<string>): void {
  const was = before.shapes[id]!;
  const now = plain(page);
  const pool = now.shapes[id];
  if (!isPool(pool) || pool.angle) return;
  const lanes = lanesOf(before, was);
  const left = lanes.filter(lane => now.shapes[lane.id]?.memberOf === id);
  const { along, across, breadth } = axesOf(pool);
  const [old, box] = [shapeBounds(before, was), shapeBounds(now, pool)];
  const places = left.map(lane => {
    const [from, to] = [shapeBounds(before, lane), shapeBounds(now, now.shapes[lane.id]!)];
    const by = { x: to.x - from.x - box.x + old.x, y: to.y - from.y - box.y + old.y };
    const isMoved = !isNear(by.x, 0) || !isNear(by.y, 0);
    // One that was dragged goes before or behind another when it covers half of it.
    const edge = isNear(by[across], 0) ? 0.5 : by[across] > 0 ? 1 : 0;
    const start = box[along] + from[along] - old[along];
    const isAt = to[across] + edge * to[breadth];
    return { id: lane.id, isMoved, at: isAt, back: start - to[along], box: { ...to, [along]: start } };
  });
  if (left.length === 0 || (left.length === lanes.length && !places.some(({ isMoved }) => isMoved))) return;
  for (const { id, back } of places) moveAcross(page, [id], along, back, changed);
  places.sort((a, b) => a.at - b.at);
  const end = stack(page, pool, places, box[across], changed);
  setBox(page, id, { ...box, [breadth]: end - box[across] }, changed);
  stretchPool(before, page, plain(page).shapes[id]!, changed);
}

/** A lane that was dragged out of its pool, but not clear of it, stays in: pools don't lie on each other. */
function stayIn(before: Page, base: Page, page: Page, id: string): void {
  const [was, lane] = [before.shapes[id], base.shapes[id]];
  const pool = base.shapes[was?.memberOf ?? ''];
  if (!isPool(lane) || lane.memberOf !== undefined || lane.parent !== undefined || !isPool(pool)) return;
  const old = before.shapes[pool.id]!;
  if (!lanesOf(before, old).some(other => other.id === id)) return;
  if (!rectsIntersect(shapeBounds(base, lane), shapeBounds(base, pool), -TOLERANCE)) return;
  setContainer(page, id, pool.id);
  if (isEqual(plain(page).shapes[pool.id], old)) page.shapes[pool.id] = old;
}

/** Inches between the edges of a lane and a step that just fits. */
const AIR = 0.1;

/** The outermost pool around a lane, or the lane itself. */
export function poolAround({ shapes }: Pick<Page, 'shapes'>, lane: Shape): Shape {
  const around = shapes[lane.memberOf ?? ''];
  return isPool(around) ? poolAround({ shapes }, around) : lane;
}

/** What lies in a pool and in its lanes, without these. */
export const heldIn = ({ shapes }: Pick<Page, 'shapes'>, { cont }: Shape): string[] =>
  cont!.members.flatMap(id => (isPool(shapes[id]) ? heldIn({ shapes }, shapes[id]) : id));

/**
 * A lane gets larger for a step that has come across one of its edges. At its upper edge all that it holds moves in, at its heading all
 * that its pool holds.
 */
export function reach(
  before: Page,
  page: Page,
  lane: Shape,
  step: Rect,
  changed: Set<string>,
  edited: ReadonlySet<string>,
): void {
  const { along, length, across, breadth } = axesOf(lane);
  const now = plain(page);
  const room = shapeBounds(now, lane);
  const { l, t } = headingInsets(lane.cont);
  const lacks = (at: 'x' | 'y', size: 'w' | 'h', heading = 0) => {
    const more = (lack: number) => (lack > TOLERANCE ? lack + AIR : 0);
    return [more(room[at] + heading - step[at]), more(step[at] + step[size] - room[at] - room[size])] as const;
  };
  const [above, below] = lacks(across, breadth);
  const [ahead, behind] = lacks(along, length, along === 'x' ? l : t);
  if (above + below + ahead + behind === 0) return;
  moveAcross(page, lane.cont!.members, across, above, changed);
  moveAcross(page, heldIn(now, poolAround(now, lane)), along, ahead, changed);
  const [longer, broader] = [ahead + behind, above + below];
  setBox(page, lane.id, { ...room, [length]: room[length] + longer, [breadth]: room[breadth] + broader }, changed);
  stretchPool(before, page, plain(page).shapes[lane.id]!, changed, edited);
}

/** A pool or lane gets as broad as a step that was put into it or made larger, such as an expanded sub-process. */
function makeRoom(
  doc: Doc,
  before: Page,
  page: Page,
  id: string,
  changed: Set<string>,
  edited: ReadonlySet<string>,
): void {
  const now = plain(page);
  const [was, step] = [before.shapes[id], now.shapes[id]];
  const lane = now.shapes[step?.memberOf ?? ''];
  const old = before.shapes[lane?.id ?? ''];
  if (!step || step.kind === 'line' || step.angle || isPool(step) || !isPool(lane) || lane.angle || !old) return;
  const [box, room] = [seenBox(doc, now, step), shapeBounds(now, lane)];
  // Its name may have got longer.
  const shows = was && !hasOtherSize(was, step) && !isSameSize(seenBox(doc, before, was), box);
  if (frameOf(now, lane) || (was?.memberOf === lane.id && !hasOtherSize(was, step) && !shows)) return;
  const { across, breadth } = axesOf(lane);
  const needed = box[breadth] + 2 * AIR;
  // Another step may have made room already.
  if (needed <= shapeBounds(before, old)[breadth] + TOLERANCE) {
    if (was?.memberOf !== lane.id || shows) reach(before, page, lane, box, changed, edited);
    return;
  }
  moveAcross(page, [id], across, room[across] + AIR - box[across], changed);
  if (needed <= room[breadth] + TOLERANCE) return;
  setBox(page, lane.id, { ...room, [breadth]: needed }, changed);
  stretchPool(before, page, plain(page).shapes[lane.id]!, changed, edited);
}

/** Pools of business processes and the lanes in them stay whole when one of them gets another size, or leaves. */
recalcHooks.add(({ doc, before, page, changed, base, isGoingOn }) => {
  if (!before) return;
  for (const id of [...changed]) {
    const shape = base.shapes[id];
    if (!isPool(shape) || shape.parent !== undefined || shape.angle || !hasOtherSize(before.shapes[id], shape))
      continue;
    const isAlone = shape.cont!.members.every(member => base.shapes[member] === before.shapes[member]);
    if (isAlone) stretchLanes(before, page, id, changed);
    stretchPool(before, page, shape, changed);
  }
  if (isGoingOn) return;
  const pools = new Set<string>();
  for (const id of changed) {
    const [was, is] = [before.shapes[id], base.shapes[id]];
    if (!isPool(was)) continue;
    if (isPool(is) && is.cont!.members !== was.cont!.members) pools.add(id);
    if (was.memberOf !== undefined) pools.add(was.memberOf);
    stayIn(before, base, page, id);
  }
  // Where one got another size, the lanes have just been stacked.
  const isStacked = (id: string) =>
    [id, ...before.shapes[id]!.cont!.members].some(one => hasOtherSize(before.shapes[one], base.shapes[one]));
  for (const id of pools) if (isPool(before.shapes[id]) && !isStacked(id)) closeUp(before, page, id, changed);
  const edited = new Set(changed);
  for (const id of edited)
    if (isPool(base.shapes[base.shapes[id]?.memberOf ?? ''])) makeRoom(plain(doc), before, page, id, changed, edited);
});
