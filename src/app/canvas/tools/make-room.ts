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
 * there: it slides along, and what follows moves on, in lanes only along these.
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
  const way = leg[1][at] > leg[0][at] ? 1 : -1;
  const room = way * (leg[1][at] - leg[0][at]);
  /** From the beginning of the leg to the step. */
  const ahead = way * ((way > 0 ? own[at] : own[at] + own[size]) - leg[0][at]);
  if (Math.min(ahead, room - ahead - own[size]) >= READABLE - 1e-6) return;
  const spare = (room - own[size]) / 2;
  const gap = spare >= READABLE ? Math.min(spare, stepGap(now)) : stepGap(now);
  const shift = Math.max(0, own[size] + 2 * gap - room);
  const move = (ids: string[], by: number) =>
    moveShapes(page, ids, at === 'x' ? way * by : 0, at === 'y' ? way * by : 0);
  move([step], clamp(ahead, gap, room + shift - own[size] - gap) - ahead);
  if (shift < 1e-6) return;
  const isFurther = (shape: Shape) => {
    if (shape.parent || isInList(now, shape) || isAcrossLane(shape)) return false;
    const box = shapeBounds(now, shape);
    return way > 0 ? box[at] > to[at] - 1e-6 : box[at] + box[size] < to[at] + to[size] + 1e-6;
  };
  const moved = followers(now, after, before, isFurther);
  move(moved, shift);
  const lane = now.shapes[now.shapes[after]!.memberOf ?? ''];
  if (way < 0 || !lane?.sol?.cff) return;
  const ends = moved.map(id => shapeBounds(now, now.shapes[id]!)).map(box => box[at] + box[size]);
  lengthenLane(page, lane.id, Math.max(...ends) + shift);
}

/** Lists put their members in order themselves. */
const isInList = (page: Page, { memberOf }: Shape): boolean => page.shapes[memberOf ?? '']?.cont?.kind === 'list';

/** A step and those that connectors lead to from it, as far as they lie further on. */
function followers(page: Page, first: string, except: string, isFurther: (shape: Shape) => boolean): string[] {
  const next = new Map<string, string[]>();
  for (const { conn } of Object.values(page.shapes)) {
    if (!conn?.begin || !conn.end) continue;
    const ends = next.get(conn.begin.shape);
    if (ends) ends.push(conn.end.shape);
    else next.set(conn.begin.shape, [conn.end.shape]);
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
