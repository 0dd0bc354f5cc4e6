import { apply, invertMatrix } from '../geometry/matrix.ts';
import { distanceToPolyline, nearestFraction, pointAtFraction, projectOnSegment } from '../geometry/polyline.ts';
import { clamp, inflateRect, lerpPoint, pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { touchedSince } from '../model/changes.ts';
import { editFew } from '../model/edit-few.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { parentMatrix, shapeBounds } from '../model/frame.ts';
import { isConnector } from '../model/glued-lines.ts';
import { indexOf } from '../model/page-index.ts';
import type { WorkPage } from '../model/work-page.ts';
import { slots } from '../slots.ts';
import type { Doc, Page, Point, Shape } from '../types/index.ts';
import { areCrossing, legsOf, ON_LINE, type Way } from './reading/legs.ts';

/*
 * An end that was let go on another line belongs to that place of it, as a branch of a pipe does. Nothing but the place tells:
 * so it is in files from elsewhere, in copies and in drawings made before.
 */

type Side = 'begin' | 'end';

export interface Branch {
  line: string;
  side: Side;
  /** The line that it lies on, and where. */
  trunk: string;
  at: Point;
}

/** Inches that a branch keeps from the corners and ends of its line when that runs elsewhere. */
const CORNER = 0.1;
/** What an inch aside costs a branch, where an inch along its line costs one. */
const ASIDE = 0.3;

const SIDES = ['begin', 'end'] as const;
/** Connectors with a free end, and lines that are drawn from a shape, such as the tap of a gauge. */
const isLoose = ({ kind, conn, sol }: Shape) =>
  kind === 'line' &&
  conn !== undefined &&
  !(conn.begin && conn.end) &&
  (conn.dynamic === true || (!sol && Boolean(conn.begin ?? conn.end)));
const looseLines = idsOfKind(isLoose);

/** Pipes, wires and drawn lines have branches; walls, roads and dimensions know better what becomes of their ends. */
const isTrunk = (line: Shape) => isConnector(line) && (line.conn!.dynamic === true || !line.sol);

const tipOf = (page: Page, line: Shape, side: Side): Point =>
  line[side] ? apply(parentMatrix(page, line), line[side]) : pageRoutePoints(page, line).at(side === 'begin' ? 0 : -1)!;

/** Whether a point lies on a line, and not just where that ends in the air: two such ends belong to each other alike. */
function isOn(page: Page, line: Shape, p: Point): boolean {
  const way = pageRoutePoints(page, line);
  if (distanceToPolyline(p, way) >= ON_LINE) return false;
  return SIDES.every(side => line.conn![side] || pointDistance(way.at(side === 'begin' ? 0 : -1)!, p) > ON_LINE);
}

const known = new WeakMap<Page['shapes'], readonly Branch[]>();

/** The branches on a plain page. */
function branchesOn(page: Page): readonly Branch[] {
  let branches = known.get(page.shapes);
  if (!branches) {
    branches = looseLines(page).flatMap(id => {
      const line = page.shapes[id]!;
      return SIDES.flatMap(side => (line.conn![side] ? [] : (branchAt(page, line, side) ?? [])));
    });
    known.set(page.shapes, branches);
  }
  return branches;
}

/** The branches of a line on a plain page. */
export const branchesOf = (page: Page, trunk: string): readonly Branch[] =>
  branchesOn(page).filter(branch => branch.trunk === trunk);

slots.branchesOf = branchesOf;

function branchAt(page: Page, line: Shape, side: Side): Branch | undefined {
  const at = tipOf(page, line, side);
  const off = (id: string) => distanceToPolyline(at, pageRoutePoints(page, page.shapes[id]!));
  const [trunk] = indexOf(page)
    .lines.near(inflateRect({ ...at, w: 0, h: 0 }, ON_LINE))
    .flatMap(({ id }) => {
      const other = page.shapes[id]!;
      return id !== line.id && isTrunk(other) && isOn(page, other, at) ? id : [];
    })
    .sort((a, b) => off(a) - off(b));
  return trunk === undefined ? undefined : { line: line.id, side, trunk, at };
}

const isSame = (p: Point, q: Point) => pointDistance(p, q) < 1e-6;

/** The way by which an end of a line has moved with its shape, or by itself; nothing when that can't be said. */
function wayOf(before: Page, page: Page, id: string, side: Side): Point | undefined {
  const [was, line] = [before.shapes[id], page.shapes[id]];
  const glue = line?.conn?.[side];
  if (!was || !line || glue?.shape !== was.conn?.[side]?.shape) return undefined;
  const [held, now] = glue ? [before.shapes[glue.shape], page.shapes[glue.shape]] : [];
  if (glue && (!held || !now)) return undefined;
  const [a, b] = held && now ? [shapeBounds(before, held), shapeBounds(page, now)] : [];
  if (a && b) return isSame({ x: a.w, y: a.h }, { x: b.w, y: b.h }) ? { x: b.x - a.x, y: b.y - a.y } : undefined;
  const [from, to] = [tipOf(before, was, side), tipOf(page, line, side)];
  return { x: to.x - from.x, y: to.y - from.y };
}

/** Whether a line is as it was and where it was. */
const isUntouched = (before: Page, page: Page, id: string) =>
  before.shapes[id] === page.shapes[id] && !page.shapes[id]?.parent;

/** The fields that put an end of a line at a page point. */
const endAt = (page: Page, line: Shape, side: Side, p: Point): Partial<Shape> => ({
  [side]: line.parent ? apply(invertMatrix(parentMatrix(page, line)), p) : p,
});

/**
 * Whether the user has taken an end off its line: it was moved, and not only since its line went along with the shape at its
 * other end.
 */
function isTakenOff(before: Page, edited: Page, { line: id, side, at }: Branch): boolean {
  const line = edited.shapes[id]!;
  const tip = tipOf(edited, line, side);
  if (isSame(tip, at)) return false;
  const other = side === 'begin' ? 'end' : 'begin';
  const way = line.conn?.[other] && wayOf(before, edited, id, other);
  return !way || !isSame(way, { x: tip.x - at.x, y: tip.y - at.y });
}

const STILL: Point = { x: 0, y: 0 };

/** The way by which a line moved as a whole; nothing when it runs elsewhere or is gone. */
function wayOfLine(before: Page, page: Page, id: string): Point | undefined {
  const [from, to] = SIDES.map(end => wayOf(before, page, id, end));
  return from && to && isSame(from, to) ? from : undefined;
}

/**
 * The way by which a branch follows its line: one that is drawn straight doesn't become slanted, and a rung has no bend since
 * its rail has slid.
 */
function upright(before: Page, page: Page, { line: id, side, trunk, at }: Branch, way: Point): Point {
  const line = before.shapes[id]!;
  const other = side === 'begin' ? 'end' : 'begin';
  const from = tipOf(before, line, other);
  const own = wayOf(before, page, id, other);
  const { begin, end } = before.shapes[trunk]!.conn ?? {};
  const isRail = !begin && !end;
  if (!own || (line.conn!.dynamic && line.conn!.route !== 'straight' && !isRail)) return way;
  if (Math.abs(from.x - at.x) < 1e-3) return { x: own.x, y: way.y };
  return Math.abs(from.y - at.y) < 1e-3 ? { x: way.x, y: own.y } : way;
}

/** Takes branches along with lines that move as a whole, and leaves them at those that stay, before any is routed. */
export function leadBranches(work: WorkPage): void {
  const { before, page: edited } = work;
  if (!before || before.shapes === edited.shapes) return;
  const waiting = new Set(branchesOn(before));
  // A branch may have branches itself.
  for (let isFound = true; isFound; ) {
    isFound = false;
    for (const branch of waiting) {
      const { line: id, side, trunk, at } = branch;
      const line = work.get(id);
      if (!line?.conn || line.conn[side] || isTakenOff(before, edited, branch)) continue;
      const way = upright(before, work.page, branch, wayOfLine(before, work.page, trunk) ?? STILL);
      const to = { x: at.x + way.x, y: at.y + way.y };
      const tip = tipOf(work.page, line, side);
      const isAlongside = isOn(before, before.shapes[trunk]!, { x: tip.x - way.x, y: tip.y - way.y });
      if (isSame(tip, to) || (isAlongside && !isSame(tip, at))) continue;
      work.changed.add(id);
      work.put(id, endAt(work.page, line, side, to));
      waiting.delete(branch);
      isFound = true;
    }
  }
}

/** The lines on which a branch may lie now: its own, and those that took the place of a part of it. */
function trunksOf(before: Page, page: Page, { line, trunk }: Branch): Shape[] {
  const own = page.shapes[trunk];
  const ends = (shape: Shape | undefined) => SIDES.flatMap(side => shape?.conn?.[side]?.shape ?? []);
  // Where it still joins what it joined, others are just other lines.
  if (own && ends(own).join() === ends(before.shapes[trunk]).join()) return [own];
  const old = new Set([...ends(before.shapes[trunk]), ...ends(own)]);
  const heirs = [...touchedSince(before, page)].flatMap(id => {
    const [was, now] = [before.shapes[id], page.shapes[id]];
    if (!now || id === trunk || id === line || !isTrunk(now)) return [];
    const isOther = !was || ends(was).join() !== ends(now).join();
    return isOther && ends(now).some(shape => old.has(shape)) ? now : [];
  });
  return own ? [own, ...heirs] : heirs;
}

/**
 * The place on a way for a branch that was at a point of another one, and how much worse it is there. It goes aside with its
 * line rather than along it: what it leads to is still there.
 */
function placeOn(way: Way, p: Point, was: Way): { at: Point; cost: number } {
  const { x, y } = pointAtFraction(was, nearestFraction(was, p)).dir;
  const places = way.slice(1).map((b, i) => {
    const a = way[i]!;
    const room = Math.min(0.5, CORNER / (pointDistance(a, b) || 1));
    const at = lerpPoint(a, b, clamp(projectOnSegment(p, a, b).t, room, 1 - room));
    const [dx, dy] = [at.x - p.x, at.y - p.y];
    return { at, cost: Math.abs(dx * x + dy * y) + ASIDE * Math.abs(dx * y - dy * x) };
  });
  return places.reduce((one, other) => (other.cost < one.cost ? other : one));
}

/** Whether a place of a line is so close to its end that a branch there would seem to leave the shape. */
const isAtEnd = (way: Way, p: Point): boolean =>
  [way[0]!, way.at(-1)!].some(end => pointDistance(end, p) < CORNER - ON_LINE);

/** Where a branch crosses its own line on the way to its place there. */
function firstMet(line: Shape, side: Side, way: Way, trunks: readonly Way[]): Point | undefined {
  const legs = legsOf(line, side === 'end' ? way : [...way].reverse());
  const others = trunks.flatMap(trunk => legsOf(line, trunk));
  for (const leg of legs) {
    const other = others.find(other => areCrossing(leg, other));
    if (other) return leg.isLevel ? { x: other.at, y: leg.at } : { x: leg.at, y: other.at };
  }
  return undefined;
}

type End = Pick<Branch, 'line' | 'side'>;

/** Whether an end lies on a line of a plain page. */
export function isBranchOf(page: Page, trunk: string, { line, side }: End): boolean {
  return (
    distanceToPolyline(tipOf(page, page.shapes[line]!, side), pageRoutePoints(page, page.shapes[trunk]!)) < ON_LINE
  );
}

/** Puts an end that was a branch elsewhere on another line of a draft page; `now` is that page as plain records. */
export function putOn(page: Page, now: Page, trunk: string, { line: id, side }: End): void {
  const line = now.shapes[id]!;
  const way = pageRoutePoints(now, now.shapes[trunk]!);
  Object.assign(page.shapes[id]!, endAt(now, line, side, placeOn(way, tipOf(now, line, side), way).at));
}

/** So often branches follow lines that were led anew for other branches. */
const MOST_TURNS = 3;

/**
 * Puts branches back on their lines where these have come to run elsewhere since an edit. `edited` is the page as the edit
 * left it; `settle` brings the page up to date after some lines have changed.
 */
export function followLines(
  doc: Doc,
  at: number,
  { before, edited }: { before: Page; edited: Page },
  settle: (doc: Doc, changed: Set<string>) => Doc,
): Doc {
  let now = doc;
  for (let turn = 0; turn < MOST_TURNS; turn++) {
    const page = now.pages[at]!;
    const ends = branchesOn(before).flatMap(branch => {
      const { line: id, side, trunk } = branch;
      const line = page.shapes[id];
      if (!line?.conn || line.conn[side] || !edited.shapes[id]) return [];
      if (isUntouched(before, page, id) && isUntouched(before, page, trunk)) return [];
      const tip = tipOf(page, line, side);
      const trunks = trunksOf(before, page, branch);
      const ways = trunks.map(trunk => pageRoutePoints(page, trunk));
      if (ways.length === 0) return [];
      const was = pageRoutePoints(before, before.shapes[trunk]!);
      const isCut = ways.some(way => isAtEnd(way, tip)) && !isAtEnd(was, branch.at);
      if (!isCut && ways.some(way => distanceToPolyline(tip, way) < ON_LINE)) {
        const met = firstMet(line, side, pageRoutePoints(page, line), ways);
        const isNew = met && !firstMet(line, side, pageRoutePoints(before, before.shapes[id]!), [was]);
        return isNew ? [{ id, fields: endAt(page, line, side, met) }] : [];
      }
      if (isTakenOff(before, edited, branch)) return [];
      const place = ways.map(way => placeOn(way, tip, was)).reduce((a, b) => (b.cost < a.cost ? b : a));
      return [{ id, fields: endAt(page, line, side, place.at) }];
    });
    if (ends.length === 0) break;
    const moved = editFew(now, ({ pages }) => {
      for (const { id, fields } of ends) Object.assign(pages[at]!.shapes[id]!, fields);
    });
    now = settle(moved, new Set(ends.map(({ id }) => id)));
  }
  return now;
}
