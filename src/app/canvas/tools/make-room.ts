import { clamp, rectsIntersect } from '../../core/geometry/rect.ts';
import { lengthenLane } from '../../core/layout/lengthen-lane.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import { containerMargin, topAncestor } from '../../core/model/tree.ts';
import { isBareGroup } from '../../core/pages/delete.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { poolsOf } from '../../core/process/pools.ts';
import { stepGap } from '../../core/process/step-gap.ts';
import { labelGap } from '../../core/routing/label-gap.ts';
import { slots } from '../../core/slots.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { Leg } from './onto-connector.ts';
import { railsAcross } from './rails.ts';
import { READABLE, roomOnLine } from './room-on-line.ts';

/** Inches of wire that a symbol with leads leaves at least, both pieces together. */
const LEAST_WIRE = 0.02;
/** Inches between a part and a wire that doesn't go round it. */
const OFF_RAIL = 0.06;

/** Where a new step was put: the connector that leads to it now, what both joined as one, and where that ran. */
export interface Place {
  line: string;
  before: string;
  after: string;
  leg: Leg;
  ends: readonly [first: WireEnd, last: WireEnd];
  /** The whole way to the step is on that leg, and so is the text of the connector. */
  isFirst: boolean;
}

/**
 * A new step of a draft page that leaves too little to be seen of the leg of a connector into which it was put gets room
 * there, also for the text of the connector: it slides along, and what comes behind it moves on in the line's direction.
 * Lanes grow at their ends: along them what lies further down or to the right moves on. Between lanes these make the room.
 */
export function makeRoom(doc: Doc, page: Page, step: string, { line, before, after, ...place }: Place): void {
  const now = plain(page);
  const shapes = [step, before, after].map(id => now.shapes[id]);
  if (shapes.some(shape => !shape) || shapes[0]!.parent) return;
  // A group moves on as a whole.
  const wholes = shapes.map(shape => now.shapes[topAncestor(now, shape!.id)]!);
  if (wholes[1] === wholes[2] || wholes.some(shape => isInList(now, shape))) return;
  const [own, from, to] = shapes.map(shape => shapeBounds(now, shape!)) as [Rect, Rect, Rect];
  // A part with two ends of its own is turned for the leg on which it lies.
  const isPart = now.shapes[line]!.conn?.end?.point !== undefined;
  const isKink = place.ends.every(end => end === 'bend');
  const others = solidShapes(now).filter(({ id }) => id !== step);
  const taken = () => others.flatMap(shape => boxesOf(doc, now, shape));
  const room = roomOnLine({ ...place, isKink, isPart }, own, [from, to], taken);
  if (!room) return;

  const [at, size] = room.axis;
  const laneOf = ({ memberOf }: Shape) => {
    const lane = now.shapes[memberOf ?? ''];
    return lane?.sol?.cff ? lane : undefined;
  };
  const isAcrossLane = (shape: Shape) => {
    const lane = laneOf(shape);
    return lane !== undefined && (lane.sol!.dir === 'v') !== (at === 'y');
  };
  const least = Math.max(READABLE, room.isFirst ? labelGap(doc, now, now.shapes[line]!, at) : 0);
  if (wholes.some(isAcrossLane)) {
    slots.roomAcrossLanes?.(page, step, before, after, [least, READABLE]);
    return;
  }
  // Along the line all lengths are counted in its own direction.
  const sign = room.end > room.start ? 1 : -1;
  const [start, end] = [sign * room.start, sign * room.end];
  const edge = sign > 0 ? own[at] : -own[at] - own[size];
  if (edge - start >= least - 1e-6 && end - edge - own[size] >= READABLE - 1e-6) return;
  const free = end - start - own[size];
  const move = (ids: string[], by: number) => moveShapes(page, ids, at === 'x' ? by : 0, at === 'y' ? by : 0);
  const isPlainWire = isPlain(doc, now, now.shapes[line]!);
  const usual = isPlainWire ? READABLE : stepGap(now);
  const hasRoom = free >= least + READABLE;
  const behind = hasRoom ? Math.min(free / 2, free - least, usual) : usual;
  const ahead = hasRoom ? Math.max(least, Math.min(free - behind, usual)) : Math.max(least, usual);
  const shift = Math.max(0, ahead + behind - free);
  const slide = (first: number, last: number): Rect => {
    const by = sign * (clamp(edge, first + ahead, last - behind - own[size]) - edge);
    move([step], by);
    return { ...own, [at]: own[at] + by };
  };
  if (shift < 1e-6) {
    slide(start, end);
    return;
  }

  const rails = railsAcross(doc, now, at);
  const { poolOf } = poolsOf(now);
  // Each pool is a process of its own.
  const pools = new Set([undefined, ...wholes.slice(1).map(poolOf)]);
  const mayMoveOn = (shape: Shape) =>
    !(isInList(now, shape) || isAcrossLane(shape) || rails.has(shape.id)) && pools.has(poolOf(shape));
  // A container that gets longer with what it holds moves on what comes behind it, once that is known.
  const around = wholes.slice(1).map(({ memberOf = '' }) => memberOf);
  const growing = around[0] === around[1] && isGrowing(now.shapes[around[0]!]) ? around[0] : undefined;
  const goesOn = (shape: Shape) => mayMoveOn(shape) && (growing === undefined || isHeldIn(now, shape, growing));
  /** Whether a line runs straight from the side: what it joins stays in a row, however large it is. */
  const isRow = ({ route }: Shape) => route?.length === 2 && Math.abs(route[0]![at] - route[1]![at]) < 1e-6;
  /** What moves, and in which direction, when that is what comes behind the step, or else what comes before it. */
  const movingWhen = (movesOn: boolean) => {
    const way = movesOn ? sign : 1;
    const [other, next] = (movesOn ? wholes.slice(1) : wholes.slice(1).reverse()).map(({ id }) => id) as [
      string,
      string,
    ];
    const edgeOf = (box: Rect) => (way > 0 ? box[at] : -box[at] - box[size]);
    const limit = edgeOf(movesOn ? to : from) - 1e-6;
    const isFurther = (shape: Shape) => goesOn(shape) && boxesOf(doc, now, shape).some(box => edgeOf(box) > limit);
    const how = { isForth: movesOn, isFurther, mayMoveOn: goesOn, isRow };
    return { movesOn, way, other, next, joined: rails.has(next) ? [] : joinedTo(now, next, [step, other], how) };
  };
  const onward = movingWhen(true);
  const boxOf = (id: string) => shapeBounds(now, now.shapes[id]!);
  // Pages have no room before their upper and left edge, and lanes grow at their ends.
  const hasNoRoom = onward.joined.some(id => boxOf(id)[at] >= 0 && boxOf(id)[at] < shift);
  const isBack = sign < 0 && (hasNoRoom || wholes.some(laneOf));
  const { movesOn, way, other, next, joined } = isBack ? movingWhen(false) : onward;
  const placed = movesOn ? slide(start, end + shift) : slide(start - shift, end);
  move(joined, way * shift);
  for (const parts of new Set(rails.values())) {
    // A rail stays where it is as long as the wires that lead to it are long enough.
    const left = Object.values(now.shapes).flatMap(({ conn, begin, end }) => {
      const ends = [conn?.begin?.shape ?? '', conn?.end?.shape ?? ''];
      if (!begin || !end || !ends.some(id => joined.includes(id)) || !ends.some(id => parts.includes(id))) return [];
      const length = parts.includes(ends[1]!) ? end[at] - begin[at] : begin[at] - end[at];
      return way * length > 0 ? [way * length - READABLE / 2] : [];
    });
    const by = parts.includes(next) ? shift : shift - Math.min(shift, ...left);
    if (by > 0) move([...parts], way * by);
  }
  const pushed = pushes(
    // The step comes into the way of others, too.
    [{ ...placed, [at]: placed[at] - way * shift }, ...joined.flatMap(id => boxesOf(doc, now, now.shapes[id]!))],
    others
      .filter(shape => ![other, ...joined].includes(shape.id) && goesOn(shape))
      .map(shape => ({ id: shape.id, boxes: boxesOf(doc, now, shape) })),
    { at, size, way, shift },
  );
  for (const [id, by] of pushed) move([id], way * by);

  let [holder, inside, by] = [now.shapes[next]!.memberOf ?? '', joined, shift];
  for (
    ;
    growing !== undefined && way > 0 && isGrowing(now.shapes[holder]);
    holder = now.shapes[holder]!.memberOf ?? ''
  ) {
    const container = now.shapes[holder]!;
    const box = boxOf(holder);
    const edge = box[at] + box[size];
    const held = inside.filter(id => now.shapes[id]!.memberOf === holder).map(boxOf);
    by = Math.max(...held.map(inner => inner[at] + inner[size])) + by + containerMargin(container.cont!) - edge;
    if (by < 1e-6) return;
    const isBehind = (shape: Shape) => mayMoveOn(shape) && boxOf(shape.id)[at] > edge - 1e-6;
    const how = { isForth: true, isFurther: isBehind, mayMoveOn: isBehind, isRow };
    const onwards = joinedTo(now, holder, [step, ...joined], how).filter(id => id !== holder);
    const around = solidShapes(now).filter(shape => isBehind(shape) && !onwards.includes(shape.id));
    const places = around.map(shape => ({ id: shape.id, boxes: boxesOf(doc, now, shape) }));
    move(onwards, by);
    const met = pushes([box, ...onwards.map(boxOf)], places, { at, size, way, shift: by });
    for (const [id, further] of met) move([id], further);
    inside = [holder, ...onwards];
  }
  const lane = now.shapes[holder];
  if (!lane?.sol?.cff) return;
  const ends = inside.map(boxOf).map(box => box[at] + box[size]);
  lengthenLane(page, lane.id, Math.max(...ends) + by);
  slots.roomInPhases?.(page, now, step);
}

function isHeldIn(page: Page, shape: Shape, container: string): boolean {
  for (let { memberOf } = shape; memberOf !== undefined; memberOf = page.shapes[memberOf]?.memberOf) {
    if (memberOf === container) return true;
  }
  return false;
}

/** Whether a shape is a container, and gets larger with what it holds. */
const isGrowing = (shape: Shape | undefined): boolean => shape?.cont?.autoResize === 'expand' && !shape.sol?.cff;

/** Where a part was put into a wire: on which straight piece, and at which of its ends the wire ends, joined or free. */
export interface WirePlace {
  line: string;
  leg: Leg;
  ends: readonly [first: WireEnd, last: WireEnd];
}
export type WireEnd = 'joined' | 'free' | 'bend';

/**
 * Lets a part that was put into a plain wire slide along until it leaves something of the wire on both sides; a bend gives
 * way. At a free end it always does so, though it be too long: there the wire meets another one, such as a rail, which would
 * go round the part. Gives whether there was room.
 */
export function slideOnWire(doc: Doc, page: Page, step: string, { line, leg: [a, b], ends }: WirePlace): boolean {
  const now = plain(page);
  const at = Math.abs(a.x - b.x) < 1e-6 ? 'y' : 'x';
  if ((at === 'x' && Math.abs(a.y - b.y) > 1e-6) || !isPlain(doc, now, now.shapes[line]!)) return false;
  const box = shapeBounds(now, now.shapes[step]!);
  const size = box[at === 'x' ? 'w' : 'h'];
  const [low, high] = a[at] < b[at] ? ends : [ends[1], ends[0]];
  const more = (end: WireEnd) => (end === 'bend' ? size + 2 * READABLE : 0);
  const start = Math.min(a[at], b[at]) - more(low);
  const end = Math.max(a[at], b[at]) + more(high) - size;
  const hasRoom = end - start > LEAST_WIRE;
  if (!hasRoom && !ends.includes('free')) return false;
  const beside = Math.min((end - start) / 2, READABLE);
  const first = start + (low === 'free' ? Math.max(beside, OFF_RAIL) : beside);
  const last = end - (high === 'free' ? Math.max(beside, OFF_RAIL) : beside);
  const to = low === 'free' ? Math.max(first, Math.min(last, box[at])) : Math.min(last, Math.max(first, box[at]));
  if (Math.abs(to - box[at]) > 1e-6) page.shapes[step]![at] += to - box[at];
  return hasRoom;
}

/** Whether nothing is written on a wire. */
const isPlain = (doc: Doc, page: Page, line: Shape): boolean => !hasText(line) && isWire(doc, page, line);

/** Whether a connector without arrows leads to a symbol's own end: the leads of the symbol go on as the wire does. */
function isWire(doc: Doc, page: Page, line: Shape): boolean {
  if (line.conn?.end?.point === undefined) return false;
  const { beginArrow = 0, endArrow = 0 } = effectiveStyle(doc, line, themeOf(doc, page)).line;
  return !beginArrow && !endArrow;
}

/** What nothing may come to lie on. */
const solidShapes = (page: Page): Shape[] =>
  page.root
    .map(id => page.shapes[id]!)
    .filter(shape => shape.kind !== 'line' && shape.kind !== 'guide' && !shape.cont && !isScenery(shape))
    .filter(shape => takesPart(page, shape));

/** The places that a shape takes up: with a group that draws nothing itself those of its members, which may lie far apart. */
function boxesOf(doc: Doc, page: Page, shape: Shape): Rect[] {
  const members = isBareGroup(doc, shape) && !hasText(shape) ? (shape.children ?? []) : [];
  const boxes = members.flatMap(id => boxesOf(doc, page, page.shapes[id]!));
  return boxes.length > 0 ? boxes : [shapeBounds(page, shape)];
}

/** Lists put their members in order themselves. */
const isInList = (page: Page, { memberOf }: Shape): boolean => page.shapes[memberOf ?? '']?.cont?.kind === 'list';

/**
 * A step and those that connectors lead to from it, or back from it, as far as they lie further on; also all that is in a
 * row with one of them.
 */
function joinedTo(
  page: Page,
  first: string,
  except: readonly string[],
  {
    isForth,
    isFurther,
    mayMoveOn,
    isRow,
  }: {
    isForth: boolean;
    isFurther: (shape: Shape) => boolean;
    mayMoveOn: (shape: Shape) => boolean;
    isRow: (line: Shape) => boolean;
  },
): string[] {
  const next = new Map<string, { to: string; goes: (shape: Shape) => boolean }[]>();
  const add = (from: string, to: string, goes: (shape: Shape) => boolean) => {
    const ends = next.get(from);
    if (ends) ends.push({ to, goes });
    else next.set(from, [{ to, goes }]);
  };
  for (const line of Object.values(page.shapes)) {
    const { conn } = line;
    if (!conn?.begin || !conn.end) continue;
    const ends = [conn.begin.shape, conn.end.shape].map(id => topAncestor(page, id)) as [string, string];
    const [from, to] = isForth ? ends : [ends[1], ends[0]];
    const isInRow = isRow(line);
    add(from, to, isInRow ? mayMoveOn : isFurther);
    if (isInRow) add(to, from, mayMoveOn);
  }
  const found = new Set([first]);
  // What is added while the loop runs is visited too.
  for (const id of found) {
    for (const { to, goes } of next.get(id) ?? []) {
      const shape = page.shapes[to];
      if (!except.includes(to) && shape && goes(shape)) found.add(to);
    }
  }
  return [...found];
}

/** How far other shapes go on before some boxes that are shifted, so that none comes to lie on them. */
function pushes(
  moved: readonly Rect[],
  others: readonly { id: string; boxes: readonly Rect[] }[],
  { at, size, way, shift }: { at: 'x' | 'y'; size: 'w' | 'h'; way: number; shift: number },
): ReadonlyMap<string, number> {
  const found = new Map<string, number>();
  const queue: { box: Rect; by: number; of?: string }[] = moved.map(box => ({ box, by: shift }));
  // What is added while the loop runs is visited too.
  for (const { box, by, of } of queue) {
    const there = { ...box, [at]: box[at] + way * by };
    for (const { id, boxes } of others) {
      if (id === of) continue;
      const inTheWay = boxes.filter(other => rectsIntersect(there, other) && !rectsIntersect(box, other));
      const covered = inTheWay.map(other =>
        way > 0 ? there[at] + there[size] - other[at] : other[at] + other[size] - there[at],
      );
      const needed = Math.min(shift, Math.max(...covered) + READABLE / 2);
      if (needed <= (found.get(id) ?? 0) + 1e-6) continue;
      found.set(id, needed);
      queue.push(...boxes.map(other => ({ box: other, by: needed, of: id })));
    }
  }
  return found;
}
