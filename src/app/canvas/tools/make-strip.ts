import { AXES } from '../../core/geometry/axes.ts';
import { centerOf, rectsIntersect } from '../../core/geometry/rect.ts';
import { connectedOn } from '../../core/layout/connected.ts';
import { isLegend } from '../../core/layout/is-node.ts';
import { liesOnOther } from '../../core/layout/lying-on.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { isFixed, isInList, laneOf } from './moving-on.ts';
import { READABLE } from './room-on-line.ts';

/** Inches between a step and others that its line passes, or other lines. */
export const AIR = 0.1;

/** What nothing may come to lie on, with the places that it takes up. */
export interface Solid {
  whole: Shape;
  boxes: readonly Rect[];
}

/** A strip of the page that gets broader for a step, which stands `from` there. */
interface Strip {
  axis: 'x' | 'y';
  from: number;
  moved: string[];
  by: number;
}

/**
 * Makes room for a shape of a draft page where others are further down or to the right; false where these may not move. One that
 * has its place already, in a row or a column, rather keeps that.
 */
export function makeStrip(page: Page, now: Page, id: string, solids: readonly Solid[], hasPlace = false): boolean {
  const own = shapeBounds(now, now.shapes[id]!);
  const isFree = ({ axis, moved }: Strip) =>
    moved.every(id => {
      const shape = now.shapes[id]!;
      return !laneOf(now, shape) && !isInList(now, shape) && !isFixed(now, shape, axis);
    });
  const strips = (['x', 'y'] as const)
    .flatMap(axis => stripFor(own, solids, axis) ?? [])
    .map(strip => ({ ...strip, moved: withoutBystanders(now, solids, strip, { ...own, [strip.axis]: strip.from }) }))
    .filter(isFree);
  const cost = ({ axis, by, from }: Strip) => by + (hasPlace ? from - own[axis] : 0);
  const [strip] = strips.sort((a, b) => cost(a) - cost(b));
  if (!strip) return false;
  const { axis, by, from, moved } = strip;
  const move = (ids: string[], by: number) => moveShapes(page, ids, axis === 'x' ? by : 0, axis === 'y' ? by : 0);
  move([id], from - own[axis]);
  move(moved, by);
  return true;
}

/** What a strip moves, but for notes, keys and others on their own that nothing comes near. */
function withoutBystanders(now: Page, solids: readonly Solid[], { axis, by, moved }: Strip, step: Rect): string[] {
  const [, size] = AXES[axis];
  const joined = connectedOn(now);
  const isJoined = (id: string): boolean => joined.has(id) || Boolean(now.shapes[id]!.children?.some(isJoined));
  const isAlone = ({ id, cont, callout }: Shape) => !cont && !callout && !isJoined(id) && !liesOnOther(now, id);
  const passed = (box: Rect) => ({ ...box, [size]: box[size] + by + AIR });
  const moving = solids.filter(({ whole }) => moved.includes(whole.id));
  const going = moving.filter(({ whole }) => !isAlone(whole));
  let alone = moving.filter(({ whole }) => isAlone(whole));
  const ways = [{ ...step, [size]: step[size] + READABLE }, ...going.flatMap(({ boxes }) => boxes.map(passed))];
  // What is added while the loop runs is visited too.
  for (const way of ways) {
    const met = alone.filter(({ boxes }) => boxes.some(box => rectsIntersect(way, box)));
    if (met.length === 0) continue;
    alone = alone.filter(solid => !met.includes(solid));
    ways.push(...met.flatMap(({ boxes }) => boxes.map(passed)));
    going.push(...met);
  }
  return going.map(({ whole }) => whole.id);
}

/** The strip along an axis; nothing where a group stands on both sides of the step. */
function stripFor(own: Rect, solids: readonly Solid[], axis: 'x' | 'y'): Strip | undefined {
  const [at, size, side, breadth] = AXES[axis];
  const middle = centerOf(own)[at];
  const isBeside = (box: Rect) =>
    box[side] < own[side] + own[breadth] + AIR && own[side] < box[side] + box[breadth] + AIR;
  const beside = solids.flatMap(({ boxes }) => boxes.filter(isBeside));
  const ahead = beside.filter(box => centerOf(box)[at] < middle);
  const from = Math.max(own[at], ...ahead.map(box => box[at] + box[size] + READABLE));
  const end = from + own[size] + READABLE;
  const behind = beside.filter(box => !ahead.includes(box) && box[at] < end);
  const start = Math.min(...behind.map(box => box[at])) - 1e-6;
  const moved = solids.filter(({ whole, boxes }) => !isLegend(whole) && boxes.some(box => box[at] >= start));
  if (moved.some(({ boxes }) => boxes.some(box => box[at] < start))) return undefined;
  return { axis, from, moved: moved.map(({ whole }) => whole.id), by: Math.max(0, end - start) };
}
