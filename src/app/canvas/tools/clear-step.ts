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
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { moveShapes } from '../../core/pages/move.ts';
import type { Doc, Page, Point, Rect } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { AIR, makeStrip, type Solid } from './make-strip.ts';
import { isHeldIn, isInList } from './moving-on.ts';
import { Wholes } from './wholes.ts';

/** Inches that a step goes off its line, before others move for it. */
const ASIDE = 0.5;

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
      const old = before.seenOf(before.page.shapes[whole.id]!);
      return { whole, boxes: wholes.seenOf(whole).filter((_, i) => !(old[i] && pointInRect(old[i], at))) };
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
  const { memberOf } = page.shapes[step] ?? {};
  if (memberOf !== undefined) clearGrown(doc, page, before, memberOf);
}

/** Whether another shape that stood nearer than `air` to one that grew may stay: unless that has come to lie over it. */
export function mayStayNear(grown: { was: Rect; is: Rect }, other: { was: Rect; is: Rect }, air: number): boolean {
  const covers = (when: 'was' | 'is', by = 0) => rectsIntersect(other[when], inflateRect(grown[when], by), -1e-6);
  return covers('was', air) && (covers('was') || !covers('is'));
}

/** What a shape of a draft page comes nearer to than `air`, since it is larger than on the page as it was `before`, makes room. */
export function clearGrown(doc: Doc, page: Page, before: Page, id: string, air = 0): void {
  const now = plain(page);
  const [home, old] = [now.shapes[id], before.shapes[id]];
  if (!home || !old || isChartPart(home) || isInList(now, home)) return;
  const [was, is] = [shapeBounds(before, old), shapeBounds(now, home)];
  const wholes = new Wholes(doc, now);
  const solids = wholes
    .solid(true)
    .filter(other => other !== home && !isChartPart(other) && !isHeldIn(now, other, home.id))
    .filter(other => !isHeldIn(now, home, other.id))
    .map((whole): Solid => {
      const there = before.shapes[whole.id];
      const own = shapeBounds(now, whole);
      const isBeside = !there || !mayStayNear({ was, is }, { was: shapeBounds(before, there), is: own }, air);
      return { whole, boxes: isBeside ? wholes.boxesOf(whole) : [] };
    });
  const isCovered = solids.some(({ boxes }) => boxes.some(box => rectsIntersect(box, inflateRect(is, air), -1e-6)));
  if (isCovered) makeStrip(page, now, home.id, solids, true);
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
