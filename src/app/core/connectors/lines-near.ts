import { runsThrough } from '../geometry/polyline.ts';
import { centerOf, inflateRect, isSameRect, pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { isInk } from '../model/ink.ts';
import type { WorkPage } from '../model/work-page.ts';
import type { Point, Rect, Shape } from '../types/index.ts';
import { copiesOnOriginals, leavesOriginals } from './on-originals.ts';
import { branchesFrom, ON_LINE } from './reading/legs.ts';
import { MAX_STEP } from './route/in-line.ts';
import {
  gluedShapes,
  isSeenPhase,
  joinedHolders,
  obstacleOf,
  partsInWay,
  phaseName,
  settledObstacles,
} from './route/obstacles.ts';
import { EDGE } from './route/ortho.ts';
import { textBeside } from './route/texts-in-way.ts';
import { routeLeft } from './routes-left.ts';

/** With more changed shapes than this, no other connector makes way for them. */
const MAX_CHANGED = 39;
/** So many connectors make way at most, the shortest first. */
const MAX_CROSSING = 60;
/** One that runs along the line of a phase for longer than this can't be told from it. */
const ALONG = 0.1;
/** Inches between a shape and the connectors that make way for it, at most. */
const WAY = 0.25;
/** The same for those that are known to have made way. */
const FAR = 2;

/**
 * The dynamic connectors that run through a shape that has moved, or through the texts beside it; of those with bends of
 * their own only the ones that didn't do so before.
 */
export function crossingLines(work: WorkPage, moved: readonly string[], affected: ReadonlySet<string>): string[] {
  const boxes = new Map<string, Rect[]>();
  const edges = new Map<string, Rect[]>();
  const holders = joinedHolders(work.page);
  const copies = copiesOnOriginals(work);
  for (const id of moved) {
    const shape = work.get(id);
    if (!shape || shape.kind === 'line' || isInk(shape) || (shape.cont && !holders.includes(id))) continue;
    if (copies.has(id)) continue;
    // What moves with its group meets no other in it.
    if (shape.parent && shape === work.before?.shapes[id]) continue;
    if (boxes.size === MAX_CHANGED) return [];
    if (isSeenPhase(shape)) {
      // Steps and their lines stand on it.
      boxes.set(id, [phaseName(work.page, shape)]);
      edges.set(id, edgesOf(work.bounds(shape), shape.sol?.dir === 'v'));
      continue;
    }
    const text = textBeside(work.doc, work.page, shape);
    boxes.set(id, [...partsInWay(work.page, shape).map(r => inflateRect(r, EDGE)), ...(text ? [text] : [])]);
  }
  return shortest(
    work,
    [...boxes.values(), ...edges.values()].flat(),
    line => {
      if (affected.has(line.id) || joinsNothing(work, line)) return false;
      // The groups that its ends lie in are in no connector's way, but what else is in these groups.
      const own = gluedShapes(work.page, line);
      const groups = new Set([...own].map(id => work.get(id)?.parent));
      const isEntered = (id: string) =>
        holders.includes(id) &&
        [...own].some(
          end => end !== line.id && rectsIntersect(work.bounds(work.get(end)!), work.bounds(work.get(id)!)),
        );
      const isInWay = (id: string) =>
        !own.has(id) && (!work.get(id)!.parent || groups.has(work.get(id)!.parent)) && !isEntered(id);
      const points = pageRoutePoints(work.page, line);
      const legs = points.slice(1).map((p, i) => pointsBounds([points[i]!, p]));
      const isMet = (covered: readonly Rect[]) =>
        legs.some((leg, i) =>
          covered.some(
            box => rectsIntersect(leg, box) && (!isSlanted(leg) || runsThrough(points[i]!, points[i + 1]!, box)),
          ),
        );
      const wasMet = (id: string) => {
        const old = work.before?.shapes[id];
        return old !== undefined && isMet([shapeBounds(work.before!, old)]);
      };
      const isNew = (id: string) => !line.conn!.manual?.length || !wasMet(id);
      const isAlong = (lines: readonly Rect[] = []) =>
        legs.some(leg => lines.some(edge => sharedBy(leg, edge) > ALONG));
      return [...boxes].some(([id, covered]) => isInWay(id) && (isMet(covered) || isAlong(edges.get(id))) && isNew(id));
    },
    true,
  );
}

const isSlanted = ({ w, h }: Rect): boolean => Math.min(w, h) > 1e-6;

/**
 * Whether a line joins neither shapes nor other lines, such as the rail of a ladder diagram: it is where it was drawn, and what
 * ends on it would be left in the air if it went round what comes near.
 */
function joinsNothing(work: WorkPage, line: Shape): boolean {
  if (line.conn?.begin || line.conn?.end) return false;
  const way = pageRoutePoints(work.page, line);
  if (way.length === 2) return true;
  const isOnOther = (p: Point) =>
    work.index.lines.near(inflateRect({ ...p, w: 0, h: 0 }, ON_LINE)).some(({ id }) => {
      const other = work.get(id)!;
      return id !== line.id && branchesFrom(other, pageRoutePoints(work.page, other), p).length > 0;
    });
  return !isOnOther(way[0]!) && !isOnOther(way.at(-1)!);
}

/** The lines at which a phase begins and ends. */
function edgesOf({ x, y, w, h }: Rect, isLevel: boolean): Rect[] {
  const lines = isLevel ? [y, y + h].map(at => ({ x, y: at, w, h: 0 })) : [x, x + w].map(at => ({ x: at, y, w: 0, h }));
  return lines.map(line => inflateRect(line, EDGE));
}

/** How long a leg runs within a rectangle; below 0 beside it. */
function sharedBy(leg: Rect, r: Rect): number {
  const width = Math.min(leg.x + leg.w, r.x + r.w) - Math.max(leg.x, r.x);
  const height = Math.min(leg.y + leg.h, r.y + r.h) - Math.max(leg.y, r.y);
  return Math.min(width, height) < 0 ? -1 : Math.max(width, height);
}

/**
 * The dynamic connectors that take a detour near places that shapes have left; those that could run straight also further
 * off, and at the shapes of some lines.
 */
export function releasedLines(work: WorkPage, affected: ReadonlySet<string>): string[] {
  if (leavesOriginals(work)) return [];
  const isMeant = ({ id, route }: Shape) => !affected.has(id) && isDetour(route!);
  const isSlack = (line: Shape) => isMeant(line) && isInLine(work, line);
  const near = shortest(work, placesLeft(work, WAY), isMeant);
  return [
    ...new Set([...near, ...shortest(work, placesLeft(work, FAR), isSlack), ...linesBeside(work, affected, isSlack)]),
  ];
}

/** Whether a connector could run straight between its shapes, as far as what has not changed lets it. */
function isInLine(work: WorkPage, { conn }: Shape): boolean {
  const { before, changed } = work;
  const [from, to] = [conn?.begin, conn?.end].map(end => end && work.get(end.shape));
  if (!before || !from || !to || from === to) return false;
  const [a, b] = [centerOf(work.bounds(from)), centerOf(work.bounds(to))];
  if (Math.min(Math.abs(a.x - b.x), Math.abs(a.y - b.y)) > MAX_STEP) return false;
  const own = [from.id, to.id];
  return settledObstacles(before)
    .near(pointsBounds([a, b]))
    .every(({ id }) => own.includes(id) || changed.has(id));
}

/** The connectors that meet a condition at the shapes where some lines end now, or ended before. */
export function linesBeside(work: WorkPage, lines: ReadonlySet<string>, isMeant: (line: Shape) => boolean): string[] {
  const { page, before, others, index } = work;
  const found = new Set<string>();
  for (const id of [...lines, ...others]) {
    for (const line of [before?.shapes[id], page.shapes[id]]) {
      for (const end of [line?.conn?.begin, line?.conn?.end]) {
        for (const other of (end && index.glued.get(end.shape)) ?? []) found.add(other);
      }
    }
  }
  return [...found].filter(id => isFreeAnd(isMeant, work, work.get(id)!));
}

/** The connectors that once made way near such places. */
export const returningLines = (work: WorkPage, affected: ReadonlySet<string>): string[] =>
  shortest(work, placesLeft(work, FAR), line => !affected.has(line.id) && routeLeft(line) !== undefined);

/** Where changed and deleted shapes were in the way of connectors that are no longer there, with so much around. */
function placesLeft({ before, changed, others, page }: WorkPage, around: number): Rect[] {
  if (!before) return [];
  const boxes: Rect[] = [];
  for (const id of [...changed, ...others]) {
    const old = before.shapes[id];
    if (!old || old.kind === 'line' || old.parent || old.cont) continue;
    const now = page.shapes[id];
    // An ungrouped one leaves its members.
    if (!now && old.children?.some(member => page.shapes[member])) continue;
    if (now && isSameRect(shapeBounds(page, now), shapeBounds(before, old), 1e-9)) continue;
    const left = obstacleOf(before, id);
    if (left.length === 0) continue;
    if (boxes.length >= MAX_CHANGED) return [];
    boxes.push(...left.map(box => inflateRect(box, around)));
  }
  return boxes;
}

/** Whether a route goes back on its way, or around more corners than a free one needs. */
export const isDetour = (route: readonly Point[]): boolean =>
  route.length > 4 || routeLength(route) > routeLength([...route.slice(0, 1), ...route.slice(-1)]) + 0.01;

/** Whether a connector whose way the program alone lays meets a condition. */
function isFreeAnd(isMeant: (line: Shape) => boolean, work: WorkPage, line: Shape, withBends = false): boolean {
  const { dynamic, route, manual } = line.conn!;
  if (!dynamic || (manual?.length && !withBends) || !line.route) return false;
  // One that should be straight only has a way of its own while it goes round shapes: it leaves that for nothing else.
  if (route === 'straight' && line.route.length < 3 && !withBends) return false;
  return isMeant(line) && !work.staysPut(line);
}

/** The shortest of the dynamic connectors around some boxes that meet a condition. */
function shortest(
  work: WorkPage,
  boxes: readonly Rect[],
  isMeant: (line: Shape) => boolean,
  withBends = false,
): string[] {
  if (boxes.length === 0) return [];
  const { lines, order } = work.index;
  const near = new Set(boxes.flatMap(box => lines.near(box).map(({ id }) => id)));
  const found: { id: string; order: number; length: number }[] = [];
  for (const id of near) {
    const line = work.get(id)!;
    if (!isFreeAnd(isMeant, work, line, withBends)) continue;
    found.push({ id, order: order.get(id)!, length: routeLength(pageRoutePoints(work.page, line)) });
  }
  return found
    .sort((a, b) => a.length - b.length || a.order - b.order)
    .slice(0, MAX_CROSSING)
    .map(({ id }) => id);
}

const routeLength = (points: readonly Point[]): number =>
  points.reduce((sum, p, i) => (i ? sum + Math.abs(p.x - points[i - 1]!.x) + Math.abs(p.y - points[i - 1]!.y) : 0), 0);
