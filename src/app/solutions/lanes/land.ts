import { rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isLed } from '../../core/model/led.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { seenBox } from '../../core/pages/seen-box.ts';
import type { PageEdit } from '../../core/registries/hooks.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameLanes, headingSize, heldBetween, phaseSpan } from './chart.ts';
import { isSame } from './dragged.ts';
import { lengthen } from './lengthen.ts';
import { namesOver } from './phase-names.ts';

/** Inches between the edge of a lane and a step that was put across it. */
export const AIR = 0.1;
/** Inches between the end of a chart and a step that was put across it. */
const BEYOND = 0.25;
/** Steps that move less are put right by hand, or by key on their way into another lane. */
export const PUT_RIGHT = 0.3;

/** Whether a shape has a place of its own, and doesn't go along with another one. */
export const isPut = (page: Page, shape: Shape): boolean =>
  shape.kind !== 'line' && shape.parent === undefined && !isScenery(shape) && !isLed(page, shape);

/**
 * Steps that an edit has put into the lanes of a chart don't stand across the edges of these: they move in, or their lane gets
 * broader where others are in the way. Says whether one did.
 */
export function landSteps(edit: PageEdit & { before: Page }, frame: Shape): boolean {
  const { before, base, page, changed, move } = edit;
  const doc = plain(edit.doc);
  const { across, breadth } = axesOf(frame);
  const lanes = frameLanes(base, frame);
  const endOf = (box: Rect) => box[across] + box[breadth];
  let isBroader = false;
  for (const lane of lanes) {
    const room = shapeBounds(base, lane);
    const first = before.shapes[lane.id];
    const old = first && shapeBounds(before, first);
    // Who pulls at a lane wants it so.
    if (old && !isSame(old[breadth], room[breadth])) continue;
    const steps = lane.cont!.members.flatMap(id => base.shapes[id] ?? []).filter(({ kind }) => kind !== 'line');
    // The names below events and the data beside steps stand in the lane, too.
    const boxes = new Map(steps.map(step => [step.id, seenBox(doc, base, step)]));
    // What covers half of another lane lies across the lanes on purpose.
    const spans = (box: Rect) =>
      lanes.some(other => {
        const { [across]: start, [breadth]: size } = shapeBounds(base, other);
        return other !== lane && box[across] < start + size / 2 && start + size / 2 < endOf(box);
      });
    let isLarger = false;
    const put = steps.filter(step => {
      if (!changed.has(step.id) || !isPut(base, step)) return false;
      const box = shapeBounds(base, step);
      const was = before.shapes[step.id];
      if (spans(box)) return false;
      if (!was || !old) return !was;
      const from = shapeBounds(before, was);
      const hasOtherSize = !isSame(seenBox(doc, before, was)[breadth], boxes.get(step.id)![breadth]);
      isLarger ||= hasOtherSize;
      const carried = was.memberOf === lane.id ? room[across] - old[across] : 0;
      return hasOtherSize || Math.abs(box[across] - from[across] - carried) > PUT_RIGHT;
    });
    const all = put.reduce<Rect | null>((sum, { id }) => unionRect(sum, boxes.get(id)!), null);
    if (!all) continue;

    const [start, end] = [room[across] + namesOver(base, frame, lane), endOf(room)];
    const lacks = { before: start - all[across], behind: endOf(all) - end };
    if (lacks.before < 1e-6 && lacks.behind < 1e-6) continue;
    const way = lacks.before > 0 ? lacks.before + AIR : -lacks.behind - AIR;
    const others = steps.filter(step => !put.includes(step)).map(({ id }) => boxes.get(id)!);
    const isFree = put.every(({ id }) => {
      const box = boxes.get(id)!;
      return !others.some(other => isOver({ ...box, [across]: box[across] + way }, other));
    });
    if (!isLarger && isFree && all[breadth] + 2 * AIR <= end - start) {
      const ids = put.map(({ id }) => id);
      move(ids, across === 'x' ? way : 0, across === 'y' ? way : 0);
      continue;
    }
    // What they would lie on stays clear of them.
    const isUpper = lacks.before > lacks.behind;
    const over = put.flatMap(({ id }) => {
      const box = boxes.get(id)!;
      const met = others.filter(other => isOver(box, other));
      return met.map(other => (isUpper ? endOf(box) - other[across] : endOf(other) - box[across]) + 2 * AIR);
    });
    const further = isLarger ? 0 : Math.max(0, ...over);
    const by = isUpper ? -further : further;
    move(
      put.map(({ id }) => id),
      across === 'x' ? by : 0,
      across === 'y' ? by : 0,
    );
    const more = (lack: number) => (lack > 0 ? lack + AIR : 0);
    const [ahead, beyond] = [
      more(lacks.before + (isUpper ? further : 0)),
      more(lacks.behind + (isUpper ? 0 : further)),
    ];
    const place = { ...room, [across]: room[across] - ahead };
    place[breadth] += ahead + beyond;
    setBox(page, lane.id, place, changed);
    isBroader = true;
  }
  return isBroader;
}

/**
 * A chart gets longer for steps that an edit has put across one of its ends, unless it has got long enough with one of its
 * lanes. Says whether it did.
 */
export function landAtEnds({ before, page, changed, move }: PageEdit & { before: Page }, { id }: Shape): boolean {
  const base = plain(page);
  const frame = base.shapes[id]!;
  const { along, length } = axesOf(frame);
  const span = phaseSpan(base, frame, shapeBounds(base, frame));
  const [start, end] = [
    span.start + (frame.sol?.flow === 'reverse' ? 0 : headingSize(base, frame)),
    span.start + span.length,
  ];
  const steps = frameLanes(base, frame).flatMap(({ cont }) => cont!.members.filter(id => changed.has(id)));
  const put = steps.flatMap(id => {
    const [was, step] = [before.shapes[id], base.shapes[id]];
    if (!step || !isPut(base, step)) return [];
    const box = shapeBounds(base, step);
    return was && isSame(shapeBounds(before, was)[along], box[along]) ? [] : box;
  });
  if (put.length === 0) return false;
  const first = Math.min(...put.map(box => box[along]));
  const last = Math.max(...put.map(box => box[along] + box[length]));
  const lacks = { before: start - first, behind: last - end };
  if (lacks.before > 1e-6) {
    const by = lacks.before + BEYOND;
    move(heldBetween(base, frame, -Infinity, Infinity), along === 'x' ? by : 0, along === 'y' ? by : 0);
    lengthen(page, frame.id, start + 1e-3, by, { changed });
  }
  if (lacks.behind > 1e-6)
    lengthen(page, frame.id, end + Math.max(0, lacks.before) - 1e-3, lacks.behind + BEYOND, { changed });
  return lacks.before > 1e-6 || lacks.behind > 1e-6;
}

const isOver = (a: Rect, b: Rect): boolean => rectsIntersect(a, b, -1e-6);
