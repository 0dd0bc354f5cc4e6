import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { headingInsets } from '../../core/model/tree.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { isOpen } from '../../core/pages/drop-target.ts';
import { moveShapes, withContainerMembers } from '../../core/pages/move.ts';
import { dropHooks, type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import { mayChange } from '../../core/store/may-change.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { type Axes, axesOf } from './chart.ts';
import { insideOf } from './layout.ts';
import { isPool, lanesOf, stack } from './pool-lanes.ts';

/** The least that two lanes get of one that is divided between them. */
const LEAST_PART = 1;
/** Inches between a step and a new edge of its lane. */
const AIR = 0.1;

type LaneBox = { id: string; box: Rect };

/**
 * A lane that is dropped where another one has room enough beside its steps takes a part of it, from the place where it was
 * let go. Null when there is too little.
 */
function divided(page: Page, pool: Shape, lanes: readonly LaneBox[], id: string, dropped: Rect): LaneBox[] | null {
  const { across, breadth } = axesOf(pool);
  const [start, end] = [dropped[across], dropped[across] + dropped[breadth]];
  const middle = (start + end) / 2;
  const index = lanes.findIndex(({ box }) => box[across] <= middle && middle <= box[across] + box[breadth]);
  const lane = lanes[index];
  if (!lane) return null;
  const [from, to] = [lane.box[across], lane.box[across] + lane.box[breadth]];
  const inside = insideOf(page, page.shapes[lane.id]!);
  const isBefore = inside !== null && middle < inside[across] + inside[breadth] / 2;
  // Where the line between the two may be.
  const least = Math.max(from + LEAST_PART, inside && !isBefore ? inside[across] + inside[breadth] + AIR : -Infinity);
  const most = Math.min(to - LEAST_PART, inside && isBefore ? inside[across] - AIR : Infinity);
  if (least > most) return null;
  const line = Math.max(least, Math.min(isBefore ? end : start, most));
  const parts = [
    { ...lane.box, [breadth]: line - from },
    { ...lane.box, [across]: line, [breadth]: to - line },
  ] as const;
  const [upper, lower] = isBefore ? [id, lane.id] : [lane.id, id];
  return lanes.toSpliced(index, 1, { id: upper, box: parts[0] }, { id: lower, box: parts[1] });
}

/** The steps of a pool on a draft page that gets its first lane make way for the heading of that, and it gets longer for them. */
function moveBehindHeading(page: Page, pool: Shape, lane: Shape): void {
  const now = plain(page);
  const members = pool.cont!.members.filter(id => id !== lane.id);
  const inside = insideOf(now, { ...pool, cont: { ...pool.cont!, members } });
  if (!inside) return;
  const { along, length } = axesOf(pool);
  const box = shapeBounds(now, pool);
  const [own, further] = [pool, lane].map(({ cont }) => headingInsets(cont));
  const [before, behind] = along === 'x' ? (['l', 'r'] as const) : (['t', 'b'] as const);
  const start = box[along] + own![before] + further![before] + AIR;
  const end = box[along] + box[length] - own![behind] - further![behind] - AIR;
  const by = start - inside[along];
  if (by < 1e-6) return;
  moveShapes(page, members, along === 'x' ? by : 0, along === 'y' ? by : 0);
  const longer = Math.max(0, inside[along] + inside[length] + by - end);
  setBox(page, pool.id, { ...box, [length]: box[length] + longer });
}

/**
 * Makes a pool on a draft page a lane of another one, behind the lanes whose middle lies before a place across the page, or
 * where it was dropped if there is room. The first lane takes in what the pool holds. A pool that is divided by hand is left
 * alone.
 */
function joinPool(page: Page, poolId: string, id: string, at: number, dropped?: Rect): void {
  const now = plain(page);
  const pool = now.shapes[poolId]!;
  const members = pool.cont!.members.filter(member => member !== id);
  const lanes = lanesOf(now, { ...pool, cont: { ...pool.cont!, members } });
  if (lanes.length === 0 && members.some(member => isPool(now.shapes[member]))) return;
  const box = shapeBounds(now, pool);
  const { across, breadth } = axesOf(pool);
  setContainer(page, id, poolId);
  page.shapes[id]!.text = textOf('Lane');
  if (lanes.length === 0) {
    moveBehindHeading(page, pool, plain(page).shapes[id]!);
    const { l, t, r, b } = headingInsets(pool.cont);
    const { x, y, w, h } = shapeBounds(page, page.shapes[poolId]!);
    setBox(page, id, { x: x + l, y: y + t, w: w - l - r, h: h - t - b });
    for (const member of members) setContainer(page, member, id);
    return;
  }
  const boxes = lanes.map(lane => ({ id: lane.id, box: shapeBounds(now, lane) }));
  const parts = dropped && divided(now, pool, boxes, id, dropped);
  if (parts) {
    for (const part of parts) setBox(page, part.id, part.box);
    return;
  }
  const isBefore = ({ box }: LaneBox) => box[across] + box[breadth] / 2 <= at;
  const before = boxes.findLastIndex(isBefore);
  boxes.splice(before + 1, 0, { id, box: boxes[Math.max(0, before)]!.box });
  const end = stack(page, pool, boxes, box[across], new Set());
  setBox(page, poolId, { ...box, [breadth]: end - box[across] });
}

const lowerHalf = (box: Rect, { across, breadth }: Axes): Rect => ({
  ...box,
  [across]: box[across] + box[breadth] / 2,
  [breadth]: box[breadth] / 2,
});

/** An empty lane on a draft page that looks like another one, or like a pool. */
function laneLike(doc: Doc, page: Page, like: Shape): Shape {
  const { x, y, w, h } = like;
  const lane = placeMaster(doc, page, builtinMaster('bpmn.pool')!, x, y, { w, h });
  const { cont, sol, style, quick } = deepCopy(like);
  return Object.assign(lane, { sol, cont: { ...cont!, members: [] } }, style && { style }, quick && { quick });
}

/** Adds a lane behind a lane of a pool, or as the last one of a pool; one without lanes gets two. */
export function insertPoolLane(selected: Shape): void {
  const { shapes } = store.docPage;
  const home = shapes[selected.memberOf ?? ''];
  const pool = isPool(home) ? home : selected;
  if (!mayChange(pool.id)) return;
  const hasLanes = pool.cont!.members.some(id => isPool(shapes[id]));
  const like = pool === selected ? (lanesOf(store.docPage, pool).at(-1) ?? pool) : selected;
  const at = pool === selected ? Infinity : centerOf(shapeBounds(store.docPage, selected))[axesOf(pool).across];
  store.exec(
    'Insert Swimlane',
    (doc, page) => {
      const add = (room?: Rect) => {
        const lane = laneLike(doc, page, like);
        joinPool(page, pool.id, lane.id, at, room);
        return lane.id;
      };
      if (hasLanes) return [add()];
      add();
      return [add(lowerHalf(shapeBounds(plain(page), plain(page).shapes[pool.id]!), axesOf(pool)))];
    },
    { arranges: true },
  );
}

/**
 * Puts a lane that lies on a pool of a draft page among the lanes of that, with all that it holds. The steps of a pool without
 * lanes get one of their own.
 */
function takeInLane(
  { doc, page, changed }: Pick<PageEdit, 'doc' | 'page' | 'changed'>,
  id: string,
  poolId: string,
): void {
  setContainer(page, id, undefined);
  const pool = plain(page).shapes[poolId]!;
  const hasSteps = insideOf(plain(page), pool) !== null;
  if (hasSteps && lanesOf(plain(page), pool).length === 0) {
    if (pool.cont!.members.some(member => isPool(plain(page).shapes[member]))) return;
    const first = laneLike(doc, page, pool).id;
    joinPool(page, poolId, first, 0);
  }
  const now = plain(page);
  const { along, length, across, breadth } = axesOf(pool);
  const box = shapeBounds(now, now.shapes[poolId]!);
  const own = shapeBounds(now, now.shapes[id]!);
  const lanes = lanesOf(now, now.shapes[poolId]!).map(lane => ({ id: lane.id, box: shapeBounds(now, lane) }));
  const { l, t } = headingInsets(pool.cont);
  const start = lanes[0]?.box[along] ?? box[along] + (along === 'x' ? l : t);
  const room = box[along] + box[length] - start;
  const by = start - own[along];
  moveShapes(page, [id], along === 'x' ? by : 0, along === 'y' ? by : 0);
  const middle = own[across] + own[breadth] / 2;
  const before = lanes.findLastIndex(lane => lane.box[across] + lane.box[breadth] / 2 <= middle);
  lanes.splice(before + 1, 0, { id, box: { ...own, [along]: start } });
  const longest = Math.max(room, own[length]);
  for (const lane of lanes) lane.box[length] = longest;
  setContainer(page, id, poolId);
  const end = stack(page, pool, lanes, box[across], changed);
  const size = { [length]: box[length] + longest - room, [breadth]: end - box[across] };
  setBox(page, poolId, { ...box, ...size }, changed);
  for (const held of withContainerMembers(plain(page), [poolId])) changed.add(held);
}

/** A lane that is dragged from its pool onto another one becomes a lane there. */
recalcHooks.add(edit => {
  const { before, base, changed, isGoingOn } = edit;
  if (!before || isGoingOn) return;
  for (const id of [...changed]) {
    const [was, lane] = [before.shapes[id], base.shapes[id]];
    if (!isPool(was) || !isPool(lane) || was.memberOf === lane.memberOf || lane.angle) continue;
    const [from, on] = [before.shapes[was.memberOf ?? ''], base.shapes[lane.memberOf ?? '']];
    if (!isPool(from) || !isPool(on) || on.angle || on.sol?.dir !== lane.sol?.dir) continue;
    const around = base.shapes[on.memberOf ?? ''];
    takeInLane(edit, id, isPool(around) ? around.id : on.id);
  }
});

/** A pool that is dropped on another one becomes a lane of it. */
dropHooks.add((id, master) => {
  const page = store.docPage;
  const shape = page.shapes[id];
  if (master.id !== 'bpmn.pool' || !isPool(shape) || shape.parent !== undefined) return;
  const dropped = shapeBounds(page, shape);
  const at = centerOf(dropped);
  const isUnder = (pool: Shape | undefined) =>
    isPool(pool) &&
    pool !== shape &&
    !pool.memberOf &&
    !pool.parent &&
    !pool.angle &&
    isOpen(page, pool) &&
    pool.sol?.dir === shape.sol?.dir &&
    pointInRect(shapeBounds(page, pool), at);
  const pool = page.root.findLast(other => isUnder(page.shapes[other]));
  if (pool === undefined) return;
  store.exec('Insert Swimlane', (_, draft) => joinPool(draft, pool, id, at[axesOf(shape).across], dropped), {
    select: [id],
    arranges: true,
  });
});
