import { clamp } from '../../core/geometry/rect.ts';
import { lengthenLane } from '../../core/layout/lengthen-lane.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import { stepGap } from '../../core/process/step-gap.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { Leg } from './onto-connector.ts';

const DOWN = ['y', 'h', 'x', 'w'] as const;
const ACROSS = ['x', 'w', 'y', 'h'] as const;

/** Inches of a line that one sees between two steps, and can take hold of. */
const READABLE = 0.25;

/** Whether a leg is level or upright, and with a slanting one, in which direction the boxes that it joins follow each other. */
function axisOf([a, b]: Leg, from: Rect, to: Rect): typeof DOWN | typeof ACROSS | undefined {
  if (Math.abs(a.x - b.x) < 1e-6) return DOWN;
  if (Math.abs(a.y - b.y) < 1e-6) return ACROSS;
  return [DOWN, ACROSS].find(
    ([at, size, side, breadth]) =>
      from[side] < to[side] + to[breadth] &&
      to[side] < from[side] + from[breadth] &&
      (from[at] + from[size] <= to[at] || to[at] + to[size] <= from[at]),
  );
}

/**
 * A new step of a draft page that leaves too little to be seen of the leg of a connector into which it was put gets room
 * there: it slides along, and what lies further down or to the right moves on, in lanes only along these.
 */
export function makeRoom(page: Page, step: string, before: string, after: string, leg: Leg): void {
  const now = plain(page);
  const shapes = [step, before, after].map(id => now.shapes[id]);
  if (shapes.some(shape => !shape || shape.parent || isInList(now, shape))) return;
  const [own, from, to] = shapes.map(shape => shapeBounds(now, shape!)) as [Rect, Rect, Rect];
  const axis = axisOf(leg, from, to);
  if (!axis) return;

  const [at, size] = axis;
  const isAcrossLane = ({ memberOf }: Shape) => {
    const lane = now.shapes[memberOf ?? ''];
    return Boolean(lane?.sol?.cff) && (lane!.sol!.dir === 'v') !== (at === 'y');
  };
  if (shapes.some(shape => isAcrossLane(shape!))) return;
  const isForth = leg[1][at] > leg[0][at];
  const [start, end] = isForth ? [leg[0][at], leg[1][at]] : [leg[1][at], leg[0][at]];
  const [first, last] = isForth ? [before, after] : [after, before];
  if (Math.min(own[at] - start, end - own[at] - own[size]) >= READABLE - 1e-6) return;
  const spare = (end - start - own[size]) / 2;
  const gap = spare >= READABLE ? Math.min(spare, stepGap(now)) : stepGap(now);
  const shift = Math.max(0, 2 * (gap - spare));
  const move = (ids: string[], by: number) => moveShapes(page, ids, at === 'x' ? by : 0, at === 'y' ? by : 0);
  move([step], clamp(own[at], start + gap, end + shift - own[size] - gap) - own[at]);
  if (shift < 1e-6) return;

  const limit = (isForth ? to : from)[at] - 1e-6;
  const isFurther = (shape: Shape) =>
    !(shape.parent || isInList(now, shape) || isAcrossLane(shape)) && shapeBounds(now, shape)[at] > limit;
  const moved = joinedTo(now, last, first, isForth, isFurther);
  move(moved, shift);
  const lane = now.shapes[now.shapes[last]!.memberOf ?? ''];
  if (!lane?.sol?.cff) return;
  const ends = moved.map(id => shapeBounds(now, now.shapes[id]!)).map(box => box[at] + box[size]);
  lengthenLane(page, lane.id, Math.max(...ends) + shift);
}

/** Lists put their members in order themselves. */
const isInList = (page: Page, { memberOf }: Shape): boolean => page.shapes[memberOf ?? '']?.cont?.kind === 'list';

/** A step and those that connectors lead to from it, or back from it, as far as they lie further on. */
function joinedTo(
  page: Page,
  first: string,
  except: string,
  isForth: boolean,
  isFurther: (shape: Shape) => boolean,
): string[] {
  const next = new Map<string, string[]>();
  for (const { conn } of Object.values(page.shapes)) {
    if (!conn?.begin || !conn.end) continue;
    const [from, to] = isForth ? [conn.begin.shape, conn.end.shape] : [conn.end.shape, conn.begin.shape];
    const ends = next.get(from);
    if (ends) ends.push(to);
    else next.set(from, [to]);
  }
  const found = new Set([first]);
  // What is added while the loop runs is visited too.
  for (const id of found) {
    for (const other of next.get(id) ?? []) {
      const shape = page.shapes[other];
      if (other !== except && shape && isFurther(shape)) found.add(other);
    }
  }
  return [...found];
}
