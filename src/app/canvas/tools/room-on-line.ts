import { AXES } from '../../core/geometry/axes.ts';
import type { Rect } from '../../core/types/index.ts';
import type { Leg } from './onto-connector.ts';

const { x: ACROSS, y: DOWN } = AXES;
export type Axis = typeof DOWN | typeof ACROSS;

/** Inches of a line that one sees between two steps, and can take hold of. */
export const READABLE = 0.25;

/** Inches between a step and others beside its line. */
const AIR = 0.1;

/** Where a step may slide that was put into a line, in the line's direction. */
export interface RoomOnLine {
  axis: Axis;
  start: number;
  end: number;
  /** It begins at the shape that the line comes from. */
  isFirst: boolean;
}

/** So much a leg may miss being level or upright, as a part of its length: in other programs many are drawn by hand. */
const ASKEW = 0.05;

/** Whether a leg is level or upright, and with a slanting one, in which direction the boxes that it joins follow each other. */
function axisOf([a, b]: Leg, from: Rect, to: Rect): Axis | undefined {
  const [across, down] = [Math.abs(a.x - b.x), Math.abs(a.y - b.y)];
  if (Math.min(across, down) <= ASKEW * Math.max(across, down)) return across < down ? DOWN : ACROSS;
  return [DOWN, ACROSS].find(axis => isInLine(axis, from, to) && between(axis, from, to));
}

/** Whether two boxes lie one behind the other on an axis. */
export const isInLine = ([, , side, breadth]: Axis, a: Rect, b: Rect): boolean =>
  a[side] < b[side] + b[breadth] && b[side] < a[side] + a[breadth];

/** The free room between two boxes that follow each other on an axis. */
function between([at, size]: Axis, from: Rect, to: Rect): readonly [start: number, end: number] | undefined {
  if (from[at] + from[size] <= to[at]) return [from[at] + from[size], to[at]];
  return to[at] + to[size] <= from[at] ? [from[at], to[at] + to[size]] : undefined;
}

/** The part of some room, nearest to a step, in which it can stand and meets no other box. */
function freePart([start, end]: readonly [number, number], axis: Axis, step: Rect, others: readonly Rect[]) {
  const [at, size, side, breadth] = axis;
  const [low, high] = start < end ? [start, end] : [end, start];
  const met = others
    .filter(box => isInLine(axis, box, { ...step, [side]: step[side] - AIR, [breadth]: step[breadth] + 2 * AIR }))
    .sort((a, b) => a[at] - b[at]);
  let from = low;
  let best: { from: number; to: number; far: number } | undefined;
  for (const box of [...met, { [at]: high, [size]: 0 } as unknown as Rect]) {
    const to = Math.min(high, box[at]);
    if (to - from >= step[size] + 2 * READABLE) {
      const place = Math.max(from + READABLE, Math.min(step[at], to - READABLE - step[size]));
      const far = Math.abs(place - step[at]);
      if (!best || far < best.far) best = { from, to, far };
    }
    from = Math.max(from, box[at] + box[size]);
  }
  if (!best) return undefined;
  return start < end ? { start: best.from, end: best.to } : { start: best.to, end: best.from };
}

/**
 * The room for a step that was put on a leg of a line between two boxes. On a small kink, or on a short piece beside one of
 * the boxes, it has all that the line has as a whole, as far as that is free of `others`.
 */
export function roomOnLine(
  { leg, isFirst, isKink, isPart }: { leg: Leg; isFirst: boolean; isKink: boolean; isPart: boolean },
  step: Rect,
  [from, to]: readonly [Rect, Rect],
  others: () => readonly Rect[],
): RoomOnLine | undefined {
  const axis = axisOf(leg, from, to);
  if (!axis) return undefined;
  const [at, size] = axis;
  const [start, end] = [leg[0][at], leg[1][at]];
  const own = { axis, start, end, isFirst };
  if (isPart || Math.abs(end - start) >= step[size] + 2 * READABLE) return own;
  const gap = between(axis, from, to);
  const other = axis === DOWN ? ACROSS : DOWN;
  const whole = isKink || !gap ? between(other, from, to) : undefined;
  const [way, room] = whole ? [other, whole] : [axis, gap];
  if (!room || (!whole && room[1] > room[0] !== end > start)) return own;
  const part = freePart(room, way, step, others());
  if (part) return { axis: way, ...part, isFirst: part.start === room[0] };
  // Where nothing else is between the two, they make room.
  const isTight = Math.abs(room[1] - room[0]) < step[way[1]] + 2 * READABLE;
  return isTight && whole ? { axis: way, start: room[0], end: room[1], isFirst: true } : own;
}
