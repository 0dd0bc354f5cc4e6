import { centerOf } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { keepMaster } from '../../core/model/keep-master.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { type PageEdit, recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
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
  isVertical,
  laneSpan,
  leadOf,
  standsAlone,
  titleBarOf,
} from './chart.ts';
import { isSame, orderOf, partsOf, TOLERANCE } from './dragged.ts';
import { AIR, landAtEnds, landSteps } from './land.ts';
import { landInPhases } from './land-in-phases.ts';
import { writeLaneData } from './lane-data.ts';
import { type Dragged, insideOf, isLaidOut, LEAST_EMPTY, layoutCffFrame } from './layout.ts';
import { frameAround, laneMaster, separatorMaster } from './new-chart.ts';
import { liesOnPhase, takeInPhase } from './next-phase.ts';
import { namesOver } from './phase-names.ts';
import { carryPhases, keepPhasesTogether } from './phases.ts';
import { become } from './turn-chart.ts';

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
function takeIn(edit: Edit, shape: Shape, made: Set<string>): string | undefined {
  const { doc, before, page, changed, base } = edit;
  const was = before.shapes[shape.id];
  if (was && was.memberOf === shape.memberOf && was.sol?.frame === shape.sol?.frame) return undefined;
  const left = base.shapes[was?.memberOf ?? ''];
  const isEmptied = isFrame(left) && frameLanes(base, left).length === 0;
  // One that wasn't dragged clear of the others stays with them.
  const mayTouch = isLane(shape) && (!was || (isFrame(left) && !isEmptied));
  const together = was ? undefined : madeWith(plain(page), shape, made);
  const frame =
    frameAt(base, centerOf(shapeBounds(base, shape))) ?? together ?? (mayTouch ? frameTouched(base, shape) : undefined);
  changed.add(shape.id);
  if (frame && !was && isVertical(frame) !== isVertical(shape)) runLike(doc, page, shape, frame);
  if (isSeparator(shape)) {
    if (frame) page.shapes[shape.id]!.sol!.frame = frame.id;
    return frame?.id;
  }
  if (frame) setContainer(page, shape.id, frame.id);
  else if (standsAlone(shape)) return undefined;
  const home = frame ?? (isEmptied ? follow(edit, left, shape) : frameAround(doc, page, shape));
  if (!frame && !was) made.add(home.id);
  changed.add(home.id);
  return home.id;
}

/** The chart that was made for lanes which came onto the page with another one, or with a phase, out of one chart. */
function madeWith(page: Page, shape: Shape, made: ReadonlySet<string>): Shape | undefined {
  const box = shapeBounds(page, shape);
  for (const id of made) {
    const frame = page.shapes[id]!;
    if (isVertical(frame) !== isVertical(shape)) continue;
    const { along, length } = axesOf(frame);
    const { start, length: size } = laneSpan(frame, shapeBounds(page, frame));
    const isInside = box[along] > start - TOLERANCE && box[along] + box[length] < start + size + TOLERANCE;
    if (isSeparator(shape) ? isInside : isSame(box[along], start) && isSame(box[length], size)) return frame;
  }
  return undefined;
}

/** There are masters for either direction; in a chart only one of them makes sense. */
function runLike(doc: Doc, page: Page, shape: Shape, frame: Shape): void {
  const isDown = isVertical(frame);
  const master = (isSeparator(shape) ? separatorMaster : laneMaster)(isDown);
  keepMaster(doc, master);
  become(page, shape, master.id, isDown ? 'v' : 'h');
  const { w, h } = shape;
  Object.assign(page.shapes[shape.id]!, { w: h, h: w });
}

/** Whether all lanes of a chart went into others. */
function isDeserted({ before, page }: Edit, id: string): boolean {
  const now = plain(page);
  const was = before.shapes[id] && frameLanes(before, before.shapes[id]);
  if (!was?.length || frameLanes(now, now.shapes[id]!).length > 0) return false;
  return was.every(lane => isFrame(now.shapes[now.shapes[lane.id]?.memberOf ?? '']));
}

/** Phases that came with copied lanes are left out where the chart of these has some. */
function dropPhases({ before, page, changed }: Edit): void {
  const now = plain(page);
  for (const id of [...changed]) {
    const phase = now.shapes[id];
    const frame = phase && isSeparator(phase) && !before.shapes[id] ? frameOf(now, phase) : undefined;
    if (!frame || !frameSeparators(now, frame).some(other => before.shapes[other.id])) continue;
    deleteShapes(page, [id], { ofItself: true });
    changed.delete(id);
  }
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
  by[across] = to[across] - box[across] - leadOf(base, frame);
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
  let edge = box[across] + leadOf(page, frame);
  for (const lane of lanes) {
    const place = shapeBounds(page, lane);
    if (!isSame(place[along], span.start) || !isSame(place[length], span.length)) return false;
    if (!isSame(place[across], edge)) return false;
    edge += place[breadth];
  }
  return isSame(edge, box[across] + box[breadth]);
}

/** What lanes can spare on either side of their steps. */
function sparesOf(page: Page, frame: Shape, lanes: readonly Shape[]): { before: number; behind: number }[] {
  const { across, breadth } = axesOf(frame);
  const air = frame.sol?.margin ?? AIR;
  return lanes.map(lane => {
    const box = shapeBounds(page, lane);
    const inside = insideOf(page, lane);
    if (!inside) return { before: 0, behind: Math.max(0, box[breadth] - LEAST_EMPTY) };
    const before = inside[across] - air - box[across] - namesOver(page, frame, lane);
    const behind = box[across] + box[breadth] - inside[across] - inside[breadth] - air;
    return { before: Math.max(0, before), behind: Math.max(0, behind) };
  });
}

/** Takes some inches from the lanes of a chart, from each as much as it can spare; gives their places. */
function trimmed(page: Page, frame: Shape, lanes: readonly Shape[], by: number): Rect[] {
  const { across, breadth } = axesOf(frame);
  const spares = sparesOf(page, frame, lanes);
  const total = spares.reduce((sum, { before, behind }) => sum + before + behind, 0);
  const part = Math.min(1, by / Math.max(total, 1e-9));
  return lanes.map((lane, i) => {
    const { before, behind } = spares[i]!;
    const box = shapeBounds(page, lane);
    return { ...box, [across]: box[across] + part * before, [breadth]: box[breadth] - part * (before + behind) };
  });
}

/**
 * A chart whose own edges were pulled: its lanes get as long, and the lane at the pulled edge gets what the chart gets
 * broader; what it gets narrower, all lanes spare. A lane that was made longer stretches its chart.
 */
function stretch({ before, page, changed, base }: Edit, id: string): void {
  const [was, frame] = [before.shapes[id], base.shapes[id]!];
  if (!was || !isLaidOut(base, frame) || was.sol?.dir !== frame.sol?.dir) return;
  const { along, length, across, breadth } = axesOf(frame);
  const [old, box] = [shapeBounds(before, was), shapeBounds(base, frame)];
  const lanes = frameLanes(base, frame);
  if (isFilled(base, frame, lanes)) return;
  const bar = titleBarOf(frame);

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
  const places = by < 0 && !pulled ? trimmed(base, frame, lanes, -by) : lanes.map(lane => shapeBounds(base, lane));
  for (const [i, lane] of lanes.entries()) {
    const place = { ...places[i]!, [along]: span.start, [length]: span.length };
    if (lane === taker && !pulled && by > 0) {
      if (isNear) place[across] -= by;
      place[breadth] += by;
    }
    setBox(page, lane.id, place, changed);
  }
  if (!isNear || by > 0) return;
  // The other edge stays, whatever the lanes could spare.
  const total = places.reduce((sum, place) => sum + place[breadth], leadOf(base, frame));
  setBox(page, id, { ...now, [across]: now[across] + now[breadth] - total, [breadth]: total }, changed);
}

/** Separators that an edit left where they were go along with their chart. */
function carrySeparators({ before, base, move }: Edit, id: string): void {
  const [was, frame] = [before.shapes[id], base.shapes[id]!];
  if (!was || was.w !== frame.w || was.h !== frame.h) return;
  const { along } = axesOf(frame);
  const by = shapeBounds(base, frame)[along] - shapeBounds(before, was)[along];
  if (isSame(by, 0)) return;
  const left = frameSeparators(base, frame).filter(separator => separator === before.shapes[separator.id]);
  const ids = left.map(({ id }) => id);
  move(ids, along === 'x' ? by : 0, along === 'y' ? by : 0);
}

/** The lanes that were dragged within a chart change places with those that they have passed. */
function dragged({ before, base, isGoingOn }: Edit, id: string): Dragged {
  const frame = base.shapes[id];
  if (!frame || before.shapes[id] !== frame) return {};
  const { across, breadth } = axesOf(frame);
  const lanes = frameLanes(base, frame);
  const parts = partsOf(before, base, lanes, [across, breadth]);
  const isMoved = ({ id: lane }: Shape) => before.shapes[lane] && before.shapes[lane] !== base.shapes[lane];
  const held = lanes.filter(lane => isMoved(lane) && hasSameSize(before.shapes[lane.id]!, lane));
  if (held.length === 0) return {};
  return { order: orderOf(parts, [across, breadth]), held: isGoingOn ? new Set(held.map(lane => lane.id)) : undefined };
}

const hasSameSize = (a: Shape, b: Shape): boolean => a.w === b.w && a.h === b.h;

/** Separators that came onto the page find room among those that their chart has; `dropped` are those that had no chart. */
function takeInPhases({ before, page, changed }: Edit, id: string, dropped: ReadonlySet<string>): void {
  const frame = plain(page).shapes[id]!;
  for (const { id: phase } of frameSeparators(plain(page), frame)) {
    if (before.shapes[phase]) continue;
    const now = plain(page);
    if (!dropped.has(phase) && !liesOnPhase(now, frame, now.shapes[phase]!)) continue;
    takeInPhase(page, frame, phase, changed);
  }
}

/** Whether a chart stands where it stood with the same parts; its letters and colours may be others. */
const isAsLarge = (was: Shape | undefined, is: Shape): boolean =>
  was !== undefined && (['x', 'y', 'w', 'h', 'angle', 'cont', 'sol'] as const).every(key => was[key] === is[key]);

/** Charts stay whole whatever is done to their parts, and the shapes in them know their lane and phase. */
recalcHooks.add(edit => {
  const { page, changed, base, isGoingOn } = edit;
  const { frames, written, loose } = concerned(base, changed);
  if (isOfOldPage(edit)) {
    const { before } = edit;
    const dropped = new Set(loose.map(({ id }) => id));
    if (!isGoingOn) {
      for (const id of chartsOfDeletedPhases(before, base)) frames.add(id);
      const made = new Set<string>();
      const lanes = loose.filter(isLane);
      for (const shape of [...lanes, ...loose.filter(shape => !isLane(shape))]) {
        const home = takeIn(edit, shape, made);
        if (home !== undefined) frames.add(home);
      }
      if ([...changed].some(id => !before.shapes[id] && isLane(base.shapes[id]))) dropPhases(edit);
    }
    for (const id of frames) {
      if (!isGoingOn && isDeserted(edit, id)) {
        removeChart(edit, id);
        continue;
      }
      if (base.shapes[id]) {
        stretch(edit, id);
        carrySeparators(edit, id);
        if (!carryPhases(edit, id)) keepPhasesTogether(edit, id);
        if (!isGoingOn && before.shapes[id]) takeInPhases(edit, id, dropped);
        if (!isGoingOn && isAsLarge(before.shapes[id], base.shapes[id])) {
          landSteps(edit, base.shapes[id]);
          landInPhases(edit, base.shapes[id]);
          landAtEnds(edit, base.shapes[id]);
        }
      }
      layoutCffFrame(page, { id }, changed, dragged(edit, id));
    }
    for (const id of isGoingOn ? [] : written) {
      const frame = base.shapes[id]!;
      if (frames.has(id) || !isAsLarge(before.shapes[id], frame)) continue;
      if (landSteps(edit, frame)) layoutCffFrame(page, frame, changed);
      landInPhases(edit, frame);
      landAtEnds(edit, frame);
    }
  }
  for (const id of new Set([...frames, ...written])) {
    if (isFrame(plain(page).shapes[id])) writeLaneData(page, { id }, changed);
  }
});
