import { AXES } from '../../core/geometry/axes.ts';
import {
  centerOf,
  inflateRect,
  pointDistance,
  pointInRect,
  pointsBounds,
  rectInside,
  rectsIntersect,
} from '../../core/geometry/rect.ts';
import { connectedOn } from '../../core/layout/connected.ts';
import { isLegend } from '../../core/layout/is-node.ts';
import { liesOnOther } from '../../core/layout/lying-on.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { isFixed, isHeldIn, isInList, laneOf } from './moving-on.ts';
import { READABLE } from './room-on-line.ts';
import { Wholes } from './wholes.ts';

/** Inches between a step and others that its line passes, or other lines. */
const AIR = 0.1;
/** Inches that a step goes off its line, before others move for it. */
const ASIDE = 0.5;

interface Solid {
  whole: Shape;
  boxes: readonly Rect[];
}

/**
 * A new step of a draft page that was put into a connector and covers what stands beside that goes aside a little, or else all
 * that is further down or to the right makes room. What lay under its middle `before` there was room along the line may stay
 * there.
 */
export function clearStep(page: Page, before: Wholes, wholes: Wholes, step: string, isLevel: boolean): void {
  const now = wholes.page;
  const shape = now.shapes[step]!;
  const at = centerOf(shapeBounds(before.page, before.page.shapes[step]!));
  if (isInList(now, shape)) return;
  const own = shapeBounds(now, shape);
  const solids = wholes
    .solid(true)
    .filter(other => other.id !== step && !isChartPart(other) && !isHeldIn(now, shape, other.id))
    .map((whole): Solid => {
      const old = before.boxesOf(before.page.shapes[whole.id]!);
      return { whole, boxes: wholes.boxesOf(whole).filter((_, i) => !pointInRect(old[i]!, at)) };
    });
  const taken = solids.flatMap(({ boxes }) => boxes);
  if (!taken.some(box => rectsIntersect(box, own, -1e-6))) return;
  const home = now.shapes[shape.memberOf ?? ''];
  const around = home ? shapeBounds(now, home) : { x: 0, y: 0, w: Infinity, h: Infinity };
  const places = placesBeside(own, taken, around);
  const lines = linesOf(now, step);
  const [along, aside] = isLevel ? (['x', 'y'] as const) : (['y', 'x'] as const);
  const near = places.find(
    place =>
      Math.abs(place[aside] - own[aside]) <= ASIDE &&
      Math.abs(place[along] - own[along]) <= 2 * ASIDE &&
      !lines.some(leg => rectsIntersect(inflateRect({ ...own, ...place }, AIR), leg)),
  );
  if (near || !makeStrip(page, now, step, solids)) {
    const place = near ?? places[0] ?? own;
    moveShapes(page, [step], place.x - own.x, place.y - own.y, { withMembers: false });
  }
}

/**
 * The container of a new step of a draft page has got larger for it: what it covers now, but not on the page as it was
 * `before`, makes room.
 */
export function clearHome(doc: Doc, page: Page, before: Page, step: string): void {
  const now = plain(page);
  const home = now.shapes[now.shapes[step]?.memberOf ?? ''];
  const old = before.shapes[home?.id ?? ''];
  if (!home || !old || isChartPart(home) || isInList(now, home)) return;
  const [was, is] = [shapeBounds(before, old), shapeBounds(now, home)];
  const wholes = new Wholes(doc, now);
  const solids = wholes
    .solid(true)
    .filter(other => other !== home && !isChartPart(other) && !isHeldIn(now, other, home.id))
    .filter(other => !isHeldIn(now, home, other.id))
    .map((whole): Solid => {
      const there = before.shapes[whole.id];
      const isBeside = !there || !rectsIntersect(shapeBounds(before, there), was, -1e-6);
      return { whole, boxes: isBeside ? wholes.boxesOf(whole) : [] };
    });
  const isCovered = solids.some(({ boxes }) => boxes.some(box => rectsIntersect(box, is, -1e-6)));
  if (isCovered) makeStrip(page, now, home.id, solids);
}

/** Makes room for a shape of a draft page where others are further down or to the right; false where these may not move. */
function makeStrip(page: Page, now: Page, id: string, solids: readonly Solid[]): boolean {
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
  const [strip] = strips.sort((a, b) => a.by - b.by);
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

/** The straight pieces of all connectors but those of a shape. */
function linesOf(page: Page, step: string): Rect[] {
  return Object.values(page.shapes).flatMap(line => {
    const { begin, end } = line.conn ?? {};
    if (line.kind !== 'line' || begin?.shape === step || end?.shape === step || !takesPart(page, line)) return [];
    const way = pageRoutePoints(page, line);
    return way.slice(1).map((to, i) => pointsBounds([way[i]!, to]));
  });
}

/** The places in an area on which a box is clear of others, the nearest first. */
function placesBeside(own: Rect, taken: readonly Rect[], around: Rect): Point[] {
  const edges = (axis: 'x' | 'y') => {
    const [at, size] = AXES[axis];
    return [own[at], ...taken.flatMap(box => [box[at] - AIR - own[size], box[at] + box[size] + AIR])];
  };
  const isClear = (place: Point) => {
    const box = { ...own, ...place };
    return rectInside(box, around) && !taken.some(other => rectsIntersect(inflateRect(box, AIR), other, -1e-6));
  };
  const places = edges('x').flatMap(x => edges('y').map(y => ({ x, y })));
  return places.sort((a, b) => pointDistance(a, own) - pointDistance(b, own)).filter(isClear);
}

/** A strip of the page that gets broader for a step, which stands `from` there. */
interface Strip {
  axis: 'x' | 'y';
  from: number;
  moved: string[];
  by: number;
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
