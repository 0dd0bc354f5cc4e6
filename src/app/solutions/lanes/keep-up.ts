import { centerOf } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import {
  axesOf,
  frameAt,
  frameLanes,
  frameOf,
  frameSeparators,
  frameTouched,
  isFrame,
  isLane,
  isSeparator,
  laneSpan,
  standsAlone,
  titleBarOf,
} from './chart.ts';
import { writeLaneData } from './lane-data.ts';
import { isLaidOut, LEAST_BREADTH, layoutCffFrame, setBox, TOLERANCE } from './layout.ts';
import { frameAround } from './new-chart.ts';
import { divideBelow } from './next-phase.ts';
import { keepPhasesTogether } from './phases.ts';

/** An edit of a page that was there before. */
type Edit = PageEdit & { before: Page };

const isOfOldPage = (edit: PageEdit): edit is Edit => edit.before !== undefined;

/** Charts and what lies in them, found among the changed shapes. */
function concerned(
  base: Page,
  changed: ReadonlySet<string>,
): { frames: Set<string>; written: Set<string>; loose: Shape[] } {
  const frames = new Set<string>();
  const written = new Set<string>();
  const loose: Shape[] = [];
  for (const id of changed) {
    const shape = base.shapes[id];
    if (!shape || (!shape.sol?.cff && shape.memberOf === undefined)) continue;
    const frame = frameOf(base, shape);
    if (shape.sol?.cff && frame) frames.add(frame.id);
    else if (frame) written.add(frame.id);
    else if (shape.parent === undefined && (isLane(shape) || isSeparator(shape))) loose.push(shape);
  }
  return { frames, written, loose };
}

/** Charts that are there without some of their separators. */
function* chartsOfDeletedPhases(before: Page, base: Page): Iterable<string> {
  if (before.root === base.root) return;
  for (const id of before.root) {
    if (base.shapes[id] || !isSeparator(before.shapes[id])) continue;
    const frame = frameOf(before, before.shapes[id]);
    if (frame && base.shapes[frame.id]) yield frame.id;
  }
}

/**
 * A lane or separator that came onto the page, or was dragged out of its chart, joins the chart that it lies at. A lane
 * that lies at none gets one of its own.
 */
function takeIn(edit: Edit, shape: Shape): string | undefined {
  const { doc, before, page, changed, base } = edit;
  const was = before.shapes[shape.id];
  if (was && was.memberOf === shape.memberOf && was.sol?.frame === shape.sol?.frame) return undefined;
  const isNewLane = !was && isLane(shape);
  const frame =
    frameAt(base, centerOf(shapeBounds(base, shape))) ?? (isNewLane ? frameTouched(base, shape) : undefined);
  changed.add(shape.id);
  if (isSeparator(shape)) {
    if (frame) page.shapes[shape.id]!.sol!.frame = frame.id;
    return frame?.id;
  }
  const left = base.shapes[was?.memberOf ?? ''];
  const isEmptied = isFrame(left) && frameLanes(base, left).length === 0;
  if (frame) setContainer(page, shape.id, frame.id);
  else if (standsAlone(shape)) return undefined;
  const home = frame ?? (isEmptied ? follow(edit, left, shape) : frameAround(doc, page, shape));
  changed.add(home.id);
  return home.id;
}

/** Whether all lanes of a chart went into others. */
function isDeserted({ before, page }: Edit, id: string): boolean {
  const now = plain(page);
  const was = before.shapes[id] && frameLanes(before, before.shapes[id]);
  if (!was?.length || frameLanes(now, now.shapes[id]!).length > 0) return false;
  return was.every(lane => isFrame(now.shapes[now.shapes[lane.id]?.memberOf ?? '']));
}

function removeChart({ page, changed }: Edit, id: string): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const parts = [frame, ...frameSeparators(now, frame)].map(part => part.id);
  deleteShapes(page, parts, { ofItself: true });
  for (const part of parts) changed.delete(part);
}

/** A chart whose only lane was dragged away goes along. */
function follow({ page, base, changed, move }: Edit, frame: Shape, lane: Shape): Shape {
  const { along, across } = axesOf(frame);
  const [box, to] = [shapeBounds(base, frame), shapeBounds(base, lane)];
  const by = { x: 0, y: 0 };
  by[along] = to[along] - laneSpan(frame, box).start;
  by[across] = to[across] - box[across] - titleBarOf(frame);
  for (const id of [frame, ...frameSeparators(base, frame)].map(part => part.id)) changed.add(id);
  move([frame.id], by.x, by.y);
  setContainer(page, lane.id, frame.id);
  return frame;
}

/** Whether the lanes of a chart fill it from edge to edge: then the edit that made it larger or smaller laid it out. */
function isFilled(page: Page, frame: Shape, lanes: readonly Shape[]): boolean {
  const { along, length, across, breadth } = axesOf(frame);
  const box = shapeBounds(page, frame);
  const span = laneSpan(frame, box);
  const isSame = (a: number, b: number) => Math.abs(a - b) < TOLERANCE;
  let edge = box[across] + titleBarOf(frame);
  for (const lane of lanes) {
    const place = shapeBounds(page, lane);
    if (!isSame(place[along], span.start) || !isSame(place[length], span.length)) return false;
    if (!isSame(place[across], edge)) return false;
    edge += place[breadth];
  }
  return isSame(edge, box[across] + box[breadth]);
}

/**
 * A chart whose own edges were pulled: its lanes get as long, and the lane at the pulled edge takes the difference. A lane
 * that was made longer stretches its chart.
 */
function stretch({ before, page, changed, base }: Edit, id: string): void {
  const [was, frame] = [before.shapes[id], base.shapes[id]!];
  if (!was || !isLaidOut(base, frame) || was.sol?.dir !== frame.sol?.dir) return;
  const { along, length, across, breadth } = axesOf(frame);
  const [old, box] = [shapeBounds(before, was), shapeBounds(base, frame)];
  const lanes = frameLanes(base, frame);
  if (isFilled(base, frame, lanes)) return;
  const bar = titleBarOf(frame);
  const isSame = (a: number, b: number) => Math.abs(a - b) < TOLERANCE;

  const pulled = lanes.find(lane => {
    const first = before.shapes[lane.id];
    return first?.memberOf === id && !isSame(shapeBounds(before, first)[length], shapeBounds(base, lane)[length]);
  });
  if (pulled && isSame(old[length], box[length]) && isSame(old[along], box[along])) {
    const lane = shapeBounds(base, pulled);
    const lead = laneSpan(frame, box).start - box[along];
    setBox(page, id, { ...box, [along]: lane[along] - lead, [length]: lane[length] + lead }, changed);
  } else {
    const isOwn = lanes.every(lane => lane === before.shapes[lane.id]) && titleBarOf(was) === bar;
    if (!isOwn || (isSame(old.w, box.w) && isSame(old.h, box.h))) return;
  }

  const now = shapeBounds(plain(page), plain(page).shapes[id]!);
  const span = laneSpan(frame, now);
  const by = now[breadth] - old[breadth];
  const isNear = !isSame(now[across], old[across]) && isSame(now[across] + now[breadth], old[across] + old[breadth]);
  const taker = isNear ? lanes[0] : lanes.at(-1);
  for (const lane of lanes) {
    const place = { ...shapeBounds(base, lane), [along]: span.start, [length]: span.length };
    if (lane === taker && !pulled) {
      const size = Math.max(LEAST_BREADTH, place[breadth] + by);
      if (isNear) place[across] += place[breadth] - size;
      place[breadth] = size;
    }
    setBox(page, lane.id, place, changed);
  }
}

/** Separators that an edit left where they were go along with their chart. */
function carrySeparators({ before, base, move }: Edit, id: string): void {
  const [was, frame] = [before.shapes[id], base.shapes[id]!];
  if (!was || was.w !== frame.w || was.h !== frame.h) return;
  const { along } = axesOf(frame);
  const by = shapeBounds(base, frame)[along] - shapeBounds(before, was)[along];
  if (Math.abs(by) < TOLERANCE) return;
  const left = frameSeparators(base, frame).filter(separator => separator === before.shapes[separator.id]);
  const ids = left.map(({ id }) => id);
  move(ids, along === 'x' ? by : 0, along === 'y' ? by : 0);
}

/** The lanes that are being dragged within a chart. */
function dragged({ before, base, isGoingOn }: Edit, id: string): Set<string> {
  const held = new Set<string>();
  if (!isGoingOn || before.shapes[id] !== base.shapes[id]) return held;
  for (const lane of frameLanes(base, base.shapes[id]!)) {
    const was = before.shapes[lane.id];
    if (was && was !== lane && was.w === lane.w && was.h === lane.h) held.add(lane.id);
  }
  return held;
}

/** Separators that came onto the page find room among those that their chart has. */
function takeInPhases({ before, page, changed }: Edit, id: string): void {
  const now = plain(page);
  for (const { id: phase } of frameSeparators(now, now.shapes[id]!)) {
    const divided = before.shapes[phase] ? undefined : divideBelow(page, plain(page), now.shapes[id]!, phase);
    if (divided !== undefined) changed.add(phase).add(divided);
  }
}

/** Charts stay whole whatever is done to their parts, and the shapes in them know their lane and phase. */
recalcHooks.add(edit => {
  const { page, changed, base, isGoingOn } = edit;
  const { frames, written, loose } = concerned(base, changed);
  if (isOfOldPage(edit)) {
    const { before } = edit;
    if (!isGoingOn) {
      for (const id of chartsOfDeletedPhases(before, base)) frames.add(id);
      for (const shape of loose) {
        const home = takeIn(edit, shape);
        if (home !== undefined) frames.add(home);
      }
    }
    for (const id of frames) {
      if (!isGoingOn && isDeserted(edit, id)) {
        removeChart(edit, id);
        continue;
      }
      if (base.shapes[id]) {
        stretch(edit, id);
        carrySeparators(edit, id);
        keepPhasesTogether(before, plain(page), page, id, changed);
        if (!isGoingOn && before.shapes[id]) takeInPhases(edit, id);
      }
      layoutCffFrame(page, { id }, changed, base.shapes[id] && dragged(edit, id));
    }
  }
  for (const id of new Set([...frames, ...written])) {
    if (isFrame(plain(page).shapes[id])) writeLaneData(page, { id }, changed);
  }
});
