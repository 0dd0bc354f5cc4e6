import { labelGap } from '../../core/connectors/labels/label-gap.ts';
import { centerOf, clamp, unionRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { stepGap } from '../../core/process/step-gap.ts';
import { slots } from '../../core/slots.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { besideBounds } from '../../render/outside-texts.ts';
import { clearStep } from './clear-step.ts';
import { isAcrossLane, isInList, laneOf, MovingOn } from './moving-on.ts';
import { isInLine, READABLE, roomOnLine } from './room-on-line.ts';
import { isPlainWire, type WirePlace } from './slide-on-wire.ts';
import { Wholes } from './wholes.ts';

/** Where a new step was put: the connector that leads to it now, what both joined as one, and where that ran. */
export interface Place extends WirePlace {
  before: string;
  after: string;
  /** The whole way to the step is on that leg, and so is the text of the connector. */
  isFirst: boolean;
}

/** The gaps before a step and behind it in so much free room, and how much lacks for them. */
function gapsIn(free: number, least: number, usual: number): { ahead: number; behind: number; missing: number } {
  const hasRoom = free >= least + READABLE - 1e-6;
  const behind = hasRoom ? Math.min(free / 2, free - least, usual) : usual;
  const ahead = hasRoom ? Math.max(least, Math.min(free - behind, usual)) : Math.max(least, usual);
  return { ahead, behind, missing: Math.max(0, ahead + behind - free) };
}

/**
 * A new step of a draft page that leaves too little to be seen of the leg of a connector into which it was put gets room
 * there, also for the text of the connector: it slides along, and what comes behind it moves on in the line's direction.
 * Lanes grow at their ends: along them what lies further down or to the right moves on. Between lanes these make the room.
 * Nor does it lie on what stands beside the line.
 */
export function makeRoom(doc: Doc, page: Page, step: string, place: Place): void {
  const ends = [place.before, place.after] as const;
  const wholes = new Wholes(doc, plain(page), ends, step);
  const now = wholes.page;
  if ([step, ...ends].some(id => !now.shapes[id]) || wholes.of(step) !== step) return;
  roomAlong(doc, page, step, wholes, place);
  const [a, b] = place.leg;
  const isLevel = Math.abs(a.y - b.y) < Math.abs(a.x - b.x);
  clearStep(page, wholes, new Wholes(doc, plain(page), ends, step), step, isLevel);
  wholes.fitGroups(page);
}

function roomAlong(doc: Doc, page: Page, step: string, wholes: Wholes, { line, before, after, ...place }: Place): void {
  const now = wholes.page;
  const [first, last] = [before, after].map(id => now.shapes[wholes.of(id)]!) as [Shape, Shape];
  if (first === last || isInList(now, first) || isInList(now, last) || isInList(now, now.shapes[step]!)) return;
  const [own, from, to] = [step, before, after].map(id => shapeBounds(now, now.shapes[id]!)) as [Rect, Rect, Rect];
  const wire = now.shapes[line]!;
  // A part with two ends of its own is turned for the leg on which it lies.
  const isPart = wire.conn?.end?.point !== undefined;
  const isKink = place.ends.every(end => end === 'bend');
  const taken = () =>
    wholes
      .solid()
      .filter(({ id }) => id !== step)
      .flatMap(shape => wholes.boxesOf(shape));
  const room = roomOnLine({ ...place, isKink, isPart }, own, [from, to], taken);
  if (!room) return;

  const [at, size] = room.axis;
  const least = Math.max(READABLE, room.isFirst ? labelGap(doc, now, wire, at) : 0);
  if ([step, first.id, last.id].some(id => isAcrossLane(now, now.shapes[id]!, at))) {
    slots.roomAcrossLanes?.(page, step, before, after, [least, READABLE]);
    return;
  }
  // Along the line all lengths are counted in its own direction.
  const sign = room.end > room.start ? 1 : -1;
  const edgesOf = (box: Rect) => (sign > 0 ? [box[at], box[at] + box[size]] : [-box[at] - box[size], -box[at]]);
  /** What stands beside a shape, such as the name below an icon, where it takes up room on the line. */
  const nameOf = (id: string): Rect | undefined => {
    const name = besideBounds(doc, now, now.shapes[id]!);
    return name && isInLine(room.axis, name, own) ? name : undefined;
  };
  const [nameBefore, nameAfter] = [nameOf(before), nameOf(after)];
  const start = Math.max(sign * room.start, ...(nameBefore ? [edgesOf(nameBefore)[1]!] : []));
  const end = Math.min(sign * room.end, ...(nameAfter ? [edgesOf(nameAfter)[0]!] : []));
  const whole = unionRect(own, nameOf(step));
  const edge = edgesOf(whole)[0]!;
  const length = whole[size];
  if (edge - start >= least - 1e-6 && end - edge - length >= READABLE - 1e-6) return;
  // A valve lies in its pipe: others stay in their rows as far as they can.
  const isValve = now.shapes[step]!.sol?.pidKind === 'valve';
  const usual = isValve || isPlainWire(doc, now, wire) ? READABLE : stepGap(now);
  const { ahead, behind, missing } = gapsIn(end - start - length, least, usual);
  const slide = (first: number, last: number): Rect => {
    const by = sign * (clamp(edge, first + ahead, last - behind - length) - edge);
    // What it came to lie on isn't its own.
    moveShapes(page, [step], at === 'x' ? by : 0, at === 'y' ? by : 0, { withMembers: false });
    return { ...whole, [at]: whole[at] + by };
  };
  // A bend gives way where the line doesn't lead on to what comes next.
  const leadsOn = sign * centerOf(to)[at] > end - 0.01;
  if (missing < 1e-6 || !leadsOn) {
    slide(start, leadsOn ? end : end + missing);
    slots.roomInPhases?.(page, now, step);
    return;
  }

  const others = new MovingOn(doc, page, wholes, room.axis, step, [
    { whole: first, box: from },
    { whole: last, box: to },
  ]);
  const onward = others.when(true, sign);
  // Pages have no room before their upper and left edge, and lanes grow at their ends.
  const isBack =
    sign < 0 &&
    (others.lacksRoom(onward, missing) || [step, first.id, last.id].some(id => laneOf(now, now.shapes[id]!)));
  const ways = [onward, others.when(false, sign)];
  const moving = (isBack ? ways.toReversed() : ways).find(
    (way, i) => !others.isBarred(way, missing) && (i === 0 || !others.lacksRoom(way, missing)),
  );
  // Then the step goes beside its line.
  if (!moving) return;
  const placed = moving.isBehind ? slide(start, end + missing) : slide(start - missing, end);
  others.move(moving, missing, placed);
}
