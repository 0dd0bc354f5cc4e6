import { isEqual } from '../equal.ts';
import { apply, invertMatrix } from '../geometry/matrix.ts';
import { inflateRect, isSameRect, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { routeOnPage } from '../model/bounds.ts';
import { originalLine, type Stance, type Standing, stanceOf, standingOf } from '../model/copied.ts';
import { parentMatrix } from '../model/frame.ts';
import { shift } from '../model/line-points.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { isOnlyMoved } from '../model/only-moved.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { isDetour } from './lines-near.ts';
import { copiesOnOriginals, leavesOriginals } from './on-originals.ts';
import { isAkin } from './reading/akin.ts';
import { legsOf, sharedBy, type Way } from './reading/legs.ts';
import { seemsJoined } from './reading/seems-joined.ts';
import { hasSameFigure } from './redrawn.ts';
import { bentBetween, noteBends } from './route/kept-bends.ts';
import { connectorObstacles } from './route/obstacles.ts';
import { routeHitsObstacle } from './route/ortho.ts';
import { makeRoute, type RouteResult } from './route/route.ts';
import { textsInWay } from './route/texts-in-way.ts';

/** Inches that connectors keep from shapes and names, if there is room. */
const CLOSE = 0.09;
/** What stands this near to a way may be what it goes round. */
const AROUND = 0.3;
/** Two lines that run closer to each other than that, and for longer, lie on each other to the eye. */
const [ON, ALONG] = [0.05, 0.05];
/** Shapes that go along with others move by a few ways: what a lane pushes on, and what was dragged into it. */
const MOST_WAYS = 2;
/** Less is no difference, in inches, and no other way of shapes that go along. */
const [SAME, ALIKE] = [1e-6, 1e-4];

/** A connector whose two ends went the same way. */
interface Moved {
  line: Shape;
  was: Standing;
  by: Point;
  way: Way;
}

/**
 * The routes of those connectors among some that an edit moved or copied as a whole: both ends went the same way, and so did
 * all that lies around them, or nothing else is in their way.
 */
export function carriedLines(work: WorkPage, ids: ReadonlySet<string>): Map<string, { by: Point; route: RouteResult }> {
  const moved = new Map<string, Moved>();
  for (const id of isPutInOrder(work) ? [] : ids) {
    const found = movedAsIs(work, work.get(id)!);
    if (found) moved.set(id, found);
  }
  const [first] = moved.values();
  const isWhole = first !== undefined && isAllAlong(work, first.by);
  const isStill = (id: string) => !ids.has(id);
  const copies = copiesOnOriginals(work);
  const carried = [...moved].filter(
    ([id, each]) =>
      isWhole || copies.has(id) || isOnLockedLayer(work.page, each.line) || isUndisturbed(work, each, isStill),
  );
  return new Map(carried.map(([id, { line, by, way }]) => [id, { by, route: asRoute(work.page, line, way) }]));
}

/** Whether an edit moved shapes by so many ways that it has laid them out anew: their lines follow the new order. */
export function isPutInOrder({ before, page, changed }: WorkPage): boolean {
  const ways: Point[] = [];
  for (const id of before ? changed : []) {
    const [was, now] = [before!.shapes[id], page.shapes[id]];
    if (!was || !now || now.parent || now.kind === 'line' || (was.x === now.x && was.y === now.y)) continue;
    const by = { x: now.x - was.x, y: now.y - was.y };
    if (ways.some(way => pointDistance(way, by) < ALIKE)) continue;
    ways.push(by);
    if (ways.length > MOST_WAYS) return true;
  }
  return false;
}

/**
 * The route of a connector with bends of its own that keeps these though one end went elsewhere; nothing where they don't
 * lead there any more, or something is in their way.
 */
export function bentRoute(work: WorkPage, line: Shape): RouteResult | undefined {
  const { before, page } = work;
  const old = before?.shapes[line.id];
  const was = old?.conn === line.conn && line.conn!.manual?.length && standingOf(before!, old!);
  const [by, other] = was ? waysOfEnds(work, line, was) : [];
  if (!was || !by || !other) return undefined;
  const [from, to] = [was.way[0]!, was.way.at(-1)!];
  const way = bentBetween(was.way, shift(by.x, by.y)(from), shift(other.x, other.y)(to), Infinity);
  if (!way || !isUndisturbed(work, { line, was, way }, id => id !== line.id)) return undefined;
  const result = asRoute(page, line, way);
  noteBends(result.route);
  return result;
}

function movedAsIs(work: WorkPage, line: Shape): Moved | undefined {
  const old = work.before?.shapes[line.id];
  const was = old ? standingOf(work.before!, old) : originalLine(line);
  const [by, other] = was ? waysOfEnds(work, line, was) : [];
  if (!was || !by || !other || pointDistance(by, other) > SAME) return undefined;
  const isStill = Math.hypot(by.x, by.y) < SAME;
  const isLeft = old && isStill && (isOnLockedLayer(work.page, line) || isLetGo(work.page, old, line));
  // Something else has to do with it than a move.
  if (old && !isLeft && (isStill || !leadsAsBefore(old, line, by))) return undefined;
  return { line, was, by, way: was.way.map(shift(by.x, by.y)) };
}

/** How far the ends of a connector went; nothing for one whose shape was turned, sized or changed in another way. */
function waysOfEnds({ doc, before, page }: WorkPage, line: Shape, was: Standing): (Point | undefined)[] {
  const isCopy = !before?.shapes[line.id];
  return (['begin', 'end'] as const).map(end => {
    const glue = line.conn![end];
    const shape = glue && page.shapes[glue.shape];
    if (shape) {
      const old = isCopy ? undefined : before?.shapes[shape.id];
      const isAlike = !old || isOnlyMoved(old, shape) || hasSameFigure(doc, old, shape);
      return was[end] && isAlike ? between(was[end], stanceOf(page, shape)) : undefined;
    }
    const [p, q] = [was.way.at(end === 'begin' ? 0 : -1)!, line[end]];
    // A copy without its shapes hangs where the original is glued, and so does what is left of a deleted shape.
    const isGone = !page.shapes[before?.shapes[line.id]?.conn?.[end]?.shape ?? ''];
    if (!q || (was[end] && !isCopy && !isGone)) return undefined;
    const { x, y } = line.parent ? apply(parentMatrix(page, line), q) : q;
    return { x: x - p.x, y: y - p.y };
  });
}

/** How far a shape went that stands as before; nothing when it was turned or sized. */
function between(a: Stance, b: Stance): Point | undefined {
  const isSame = (p: number, q: number) => Math.abs(p - q) < SAME;
  const [[p, q, r, s, x, y], [p1, q1, r1, s1, x1, y1]] = [a.M, b.M];
  const isAlike =
    isSame(p, p1) && isSame(q, q1) && isSame(r, r1) && isSame(s, s1) && isSame(a.w, b.w) && isSame(a.h, b.h);
  return isAlike ? { x: x1 - x, y: y1 - y } : undefined;
}

/** Whether nothing of a connector changed but that a way which was shaped by hand went along: a layout leads it anew. */
function leadsAsBefore({ conn: was, arc }: Shape, { conn, arc: now }: Shape, by: Point): boolean {
  if (arc !== now) return false;
  if (was === conn) return true;
  const manual = was?.manual?.map(shift(by.x, by.y));
  return manual !== undefined && isEqual({ ...was, manual }, conn, SAME);
}

/** Whether nothing of a connector changed but that a shape at one of its ends is gone. */
function isLetGo(page: Page, { conn: was, arc }: Shape, { conn, arc: now }: Shape): boolean {
  const { begin, end, ...rest } = was!;
  const [from, to] = [begin, end].map(glue => glue && page.shapes[glue.shape] && glue);
  const isOther = from !== begin || to !== end;
  return isOther && arc === now && isEqual({ ...rest, ...(from && { begin: from }), ...(to && { end: to }) }, conn);
}

/** Whether all that is on the page went the same way, or is new on a new one. */
function isAllAlong({ before, page, changed }: WorkPage, by: Point): boolean {
  if (!before) return true;
  return page.root.every(id => {
    const [was, now] = [before.shapes[id], page.shapes[id]!];
    if (now.kind === 'line' && now.conn) return true;
    return changed.has(id) && was && Math.abs(now.x - was.x - by.x) + Math.abs(now.y - was.y - by.y) < SAME;
  });
}

/** Whether a way that goes along meets nothing new, and went round nothing that stayed behind. */
function isUndisturbed(
  work: WorkPage,
  { line, was, by, way }: Omit<Moved, 'by'> & Partial<Moved>,
  isStill: (id: string) => boolean,
): boolean {
  const { before } = work;
  const old = before?.shapes[line.id];
  const now = inWay(work, work.page, line, way);
  if (!old) {
    // What was copied with it stands around it as it did.
    const there = before ? inWay(work, before, line, way) : [];
    return !hitBy(way, now).some(r => isAt(there, r)) && !liesOnOthers(work, line, way, isStill);
  }
  const then = inWay(work, before!, old, was.way);
  const along = by ? then.map(r => ({ ...r, x: r.x + by.x, y: r.y + by.y })) : [];
  const met = hitBy(was.way, then);
  if (hitBy(way, now).some(r => !isAt(along, r) && !isAt(met, r))) return false;
  if (by && isDetour(was.way) && !leavesOriginals(work) && along.some(r => !isAt(now, r))) return false;
  return !liesOnOthers(work, line, way, isStill);
}

/** Whether the way that a connector had before an edit meets no more now than it did then. */
export function meetsNothingNew(work: WorkPage, line: Shape, way: Way): boolean {
  const { before, page } = work;
  const met = hitBy(way, inWay(work, before!, before!.shapes[line.id]!, way));
  return hitBy(way, inWay(work, page, line, way)).every(r => isAt(met, r));
}

/** What a connector goes round near a way. */
function inWay({ doc }: WorkPage, on: Page, line: Shape, way: Way): Rect[] {
  const area = inflateRect(pointsBounds(way), AROUND);
  return [...connectorObstacles(on, line, area), ...textsInWay(doc, on, line, area)];
}

const hitBy = (way: Way, rects: readonly Rect[]): Rect[] => rects.filter(r => routeHitsObstacle(way, [r], CLOSE));

const isAt = (rects: readonly Rect[], r: Rect): boolean => rects.some(other => isSameRect(other, r, SAME));

/** Whether a way lies on that of a connector which stays where it is, or turns there. */
function liesOnOthers(work: WorkPage, line: Shape, way: Way, isStill: (id: string) => boolean): boolean {
  const legs = legsOf(line, way);
  return work.index.lines.near(inflateRect(pointsBounds(way), ON)).some(({ id }) => {
    const other = isStill(id) && work.get(id);
    if (!other || isAkin(work.doc, line, other)) return false;
    const ran = routeOnPage(work.page, other);
    if (seemsJoined(line, way, other, ran)) return true;
    const theirs = legsOf(other, ran);
    const isOn = (leg: (typeof legs)[number]) =>
      theirs.some(
        ({ isLevel, at, ...span }) =>
          isLevel === leg.isLevel && Math.abs(at - leg.at) < ON && sharedBy(leg, { ...leg, ...span }) > ALONG,
      );
    return legs.some(isOn);
  });
}

/** A way on the page as the route of a connector; its own one where it runs like that already. */
function asRoute(page: Page, line: Shape, way: Way): RouteResult {
  const { begin, end, route, x, y, w, h } = line;
  const own = routeOnPage(page, line);
  const isThere = route && own.length === way.length && own.every((p, i) => pointDistance(p, way[i]!) < SAME);
  if (isThere && begin && end) return { begin, end, route, x, y, w, h };
  if (!line.parent) return makeRoute(way);
  const fromPage = invertMatrix(parentMatrix(page, line));
  return makeRoute(way.map(p => apply(fromPage, p)));
}
