import { dropRedundantPoints } from '../../geometry/polyline.ts';
import {
  inflateRect,
  pointDistance,
  pointInRect,
  pointsBounds,
  rectInside,
  rectsIntersect,
  unionRect,
} from '../../geometry/rect.ts';
import type { Point, Rect } from '../../types/index.ts';
import { BESIDE, lineIndex, makeGrid, type Taken, TRACK } from './grid.ts';
import { MinHeap } from './heap.ts';
import { axisDir, type RoutePort } from './port.ts';
import { PRICES } from './prices.ts';

/** A line so close along a shape looks like its edge. */
export const EDGE = 0.04;
/** Routes keep this distance from shapes. */
export const OBSTACLE_MARGIN = 0.12;
/** An end with a direction leaves its shape straight for this length. */
export const ROUTE_STUB = 0.2;
/** Ends that are less far apart and not in line don't share the gap between them. */
const LEAST_GAP = 0.2;
/** So far a line leads out of its shape at least, even when a junction is close. */
const LEAST_STUB = 0.05;
/** The same for one that turns back behind its first leg, and before its last one, where an arrowhead may be. */
const [LEAST_TURN, LEAST_ARRIVAL] = [0.03, 0.1];
/** A way that turns back further aside than this leads round something. */
const MAX_HOOK = 0.25;
/** Added for each inch close beside what is taken: of ways that are as good, a line takes the one with more room. */
const CLOSE_BY = 0.01;
/** Obstacles count within this distance of the stubs. */
const WINDOW = 1.5;
const MAX_OBSTACLES = 70;
const MAX_GRID_POINTS = 40_000;
const MAX_STEPS = 200_000;

interface Ends {
  a: Point;
  b: Point;
  /** The directions out of the ends, along an axis. */
  da: Point;
  db: Point;
  /** Where the search begins and ends. */
  sa: Point;
  sb: Point;
}

/** Stubs that lead out of their shapes' boxes end halfway to an obstacle of those given that they would run into. */
function endsOf(a: RoutePort, b: RoutePort, ahead?: readonly Rect[]): Ends {
  const da = axisDir(a.dir ?? { x: b.p.x - a.p.x, y: b.p.y - a.p.y });
  const db = axisDir(b.dir ?? { x: a.p.x - b.p.x, y: a.p.y - b.p.y });
  // Ends that face each other closely share the gap, or the way would double back in it.
  const isFacing = a.dir && b.dir && da.x * db.x + da.y * db.y < 0;
  const way = { x: b.p.x - a.p.x, y: b.p.y - a.p.y };
  const between = isFacing ? way.x * da.x + way.y * da.y : 0;
  // In a narrower one there is no room for a leg across.
  const gap = between > LEAST_GAP || Math.abs(way.x * da.y) + Math.abs(way.y * da.x) < 1e-6 ? between : 0;
  const stub = ({ p, dir, depth = 0, stub: least = ROUTE_STUB }: RoutePort, along: Point, other: RoutePort): Point => {
    if (!dir) return p;
    const free = Math.max(ahead ? ROUTE_STUB : least, depth > 1e-6 ? depth + (least && OBSTACLE_MARGIN) : 0);
    // A line turns level with a junction, not behind it.
    const before = other.stub === 0 ? (other.p.x - p.x) * along.x + (other.p.y - p.y) * along.y : 0;
    const longest = Math.min(free, gap > 0 ? gap / 2 : free, before > LEAST_STUB ? before : free);
    const tip = (length: number) => ({ x: p.x + along.x * length, y: p.y + along.y * length });
    const room = (ahead ?? []).flatMap(r => (pointInRect(r, tip(longest)) ? distanceAlong(p, along, r) : []));
    return tip(Math.min(longest, ...room.filter(distance => distance > 1e-6).map(distance => distance / 2)));
  };
  return { a: a.p, b: b.p, da, db, sa: stub(a, da, b), sb: stub(b, db, a) };
}

/** How far a point lies before a rectangle in a direction along an axis. */
export const distanceAlong = (p: Point, { x, y }: Point, r: Rect): number =>
  x > 0 ? r.x - p.x : x < 0 ? p.x - r.x - r.w : y > 0 ? r.y - p.y : p.y - r.y - r.h;

/** The cheapest path of horizontal and vertical legs around the obstacles; a plain one when there is none. */
export function orthoRoute(a: RoutePort, b: RoutePort, obstacles: readonly Rect[]): Point[] {
  return searchRoute(a, b, obstacles) ?? fallbackRoute(a, b);
}

/** What searches write into, one after the other: a page takes thousands of them. */
const heap = new MinHeap();
let costs = new Float64Array(0);
let previous = new Int32Array(0);

interface Search {
  isStrict?: boolean;
  limit?: number;
  taken?: readonly Taken[];
  track?: number;
}

/**
 * The same, or null when there is no way through, and undefined when each costs at least `limit`. An obstacle so close to
 * an end that its margin covers the end is passed over, or, when `isStrict`, gone round as closely as the end stands. It runs on
 * nothing that is `taken`, but for its first and last steps, and keeps a `track` from it.
 */
export function searchRoute(
  a: RoutePort,
  b: RoutePort,
  obstacles: readonly Rect[],
  search: Search = {},
): Point[] | null | undefined {
  const ends = endsOf(a, b, search.isStrict ? obstacles : undefined);
  const near = inflateRect(pointsBounds([ends.sa, ends.sb]), WINDOW);
  const found = searchWithin(near, ends, a, b, obstacles, search);
  const span = found && pointsBounds(found);
  // One that leads further round meets obstacles there that it didn't know.
  const isBlind = span && !rectInside(span, near) && routeHitsObstacle(found, obstacles);
  return isBlind ? searchWithin(inflateRect(unionRect(near, span), WINDOW), ends, a, b, obstacles, search) : found;
}

function searchWithin(
  near: Rect,
  ends: Ends,
  a: RoutePort,
  b: RoutePort,
  obstacles: readonly Rect[],
  { isStrict = false, limit = Infinity, taken = [], track = TRACK }: Search,
): Point[] | null | undefined {
  const { sa, sb, da, db } = ends;
  // Where a shape or an end lies nowhere there is no way to look for; the search would not end.
  if (!isFinitePoint(sa) || !isFinitePoint(sb)) return null;
  const grid = makeGrid(sa, sb, obstaclesBetween(sa, sb, near, obstacles, isStrict), MAX_GRID_POINTS, taken, track);
  if (!grid) return null;
  const { xs, ys, closed } = grid;
  const width = xs.length;
  const indexOf = (p: Point) => lineIndex(ys, p.y - 1e-9) * width + lineIndex(xs, p.x - 1e-9);
  const goal = indexOf(sb);
  const arrival = heading({ x: -db.x, y: -db.y });
  const goalX = xs.map(x => Math.abs(x - sb.x));
  const goalY = ys.map(y => Math.abs(y - sb.y));

  // A state is a point of the grid and the heading in which it was reached.
  const states = width * ys.length * 4;
  if (costs.length < states) {
    costs = new Float64Array(states);
    previous = new Int32Array(states);
  }
  costs.fill(Infinity, 0, states);
  heap.clear();
  // A way may turn at an end that hangs free, which is no bend.
  let most = a.dir && b.dir ? limit - pointDistance(a.p, sa) - pointDistance(sb, b.p) : Infinity;
  const start = indexOf(sa) * 4 + heading(da);
  costs[start] = 0;
  previous[start] = -1;
  heap.push(0, start);

  for (let steps = 0; heap.size > 0 && steps < MAX_STEPS; steps++) {
    const { key } = heap;
    if (key >= most) return undefined;
    const state = heap.pop();
    const at = state >> 2;
    if (at === goal) return wayBack(state);
    const cost = costs[state]!;
    const ix = at % width;
    const iy = (at - ix) / width;
    // A better entry of the same state was taken before.
    if (key > cost + goalX[ix]! + goalY[iy]! + 1e-9) continue;
    const facing = state & 3;
    const shut = closed[at]! | (1 << (facing ^ 1));
    for (let turn = 0; turn < 4; turn++) {
      if (shut & (1 << turn)) continue;
      const by = turn & 1 ? -1 : 1;
      const isAcross = turn < 2;
      const nx = isAcross ? ix + by : ix;
      const ny = isAcross ? iy : iy + by;
      const next = ny * width + nx;
      const step = (isAcross ? xs[nx]! - xs[ix]! : ys[ny]! - ys[iy]!) * by;
      let nextCost = cost + (shut & (1 << (turn + BESIDE)) ? step * (1 + CLOSE_BY) : step);
      if (turn !== facing) nextCost += PRICES.bend;
      if (next === goal && turn !== arrival) {
        const isReverse = turn === (arrival ^ 1);
        nextCost += isReverse ? 3 * PRICES.bend : PRICES.bend;
        // A way that turns back at its end costs less than it does here.
        if (isReverse && nextCost - 2 * PRICES.bend < most) most = Infinity;
      }
      const nextState = next * 4 + turn;
      if (nextCost >= costs[nextState]! - 1e-12) continue;
      costs[nextState] = nextCost;
      previous[nextState] = state;
      heap.push(nextCost + (goalX[nx]! + goalY[ny]!), nextState);
    }
  }
  return null;

  function wayBack(last: number): Point[] {
    const points = [ends.b];
    for (let state = last; state >= 0; state = previous[state]!) {
      const at = state >> 2;
      points.push({ x: xs[at % width]!, y: ys[(at / width) | 0]! });
    }
    points.push(ends.a);
    const way = unfolded(dropRedundantPoints(orthogonalize(points.reverse()), 1e-6));
    const straight = unhooked(way, LEAST_TURN, obstacles, taken);
    return unhooked([...straight].reverse(), LEAST_ARRIVAL, obstacles, taken).reverse();
  }
}

/** A way that runs past where its last leg begins, and back over itself, turns into that leg at once. */
function unfolded(way: Point[]): Point[] {
  if (way.length < 4) return way;
  const [before, tip, end] = way.slice(-3) as [Point, Point, Point];
  const [past, back] = [pointDistance(before, tip), pointDistance(tip, end)];
  const isFolded = past < back && Math.abs(back - past - pointDistance(before, end)) < 1e-6;
  return isFolded ? dropRedundantPoints(way.toSpliced(-2, 1)) : way;
}

/** A way that leads out of its shape and at once back beside that turns earlier, where nothing is in the way. */
function unhooked(way: Point[], least: number, obstacles: readonly Rect[], taken: readonly Taken[]): Point[] {
  const [from, out, aside, back, ...rest] = way;
  if (!from || !out || !aside || !back || rest.length === 0) return way;
  const isLevel = Math.abs(out.x - from.x) < 1e-6;
  const [along, across] = isLevel ? (['y', 'x'] as const) : (['x', 'y'] as const);
  const sign = Math.sign(out[along] - from[along]);
  const isHook = (aside[along] - back[along]) * sign > 1e-6 && (back[along] - from[along]) * sign >= least;
  if (!isHook || Math.abs(aside[across] - out[across]) > MAX_HOOK) return way;
  const turn = { ...from, [along]: back[along] };
  const [start, end] = [turn[across], back[across]].sort((a, b) => a - b) as [number, number];
  const isTaken = (leg: Taken) =>
    leg.isLevel === isLevel && Math.abs(leg.at - back[along]) < LEAST_STUB && leg.from < end && leg.to > start;
  if (routeHitsObstacle([from, turn, back], obstacles) || taken.some(isTaken)) return way;
  return dropRedundantPoints([from, turn, back, ...rest], 1e-6);
}

const isFinitePoint = ({ x, y }: Point) => Number.isFinite(x) && Number.isFinite(y);

/** Right, left, down, up: a heading and its reverse differ in the lowest bit. */
const heading = (dir: Point) => (dir.x > 0 ? 0 : dir.x < 0 ? 1 : dir.y > 0 ? 2 : 3);

/** All ways of a connector are searched among the same obstacles. */
const margins = new WeakMap<readonly Rect[], readonly Rect[]>();

function withMargin(obstacles: readonly Rect[]): readonly Rect[] {
  const known = margins.get(obstacles) ?? obstacles.map(r => inflateRect(r, OBSTACLE_MARGIN));
  margins.set(obstacles, known);
  return known;
}

/** How far a rectangle can grow on all sides before it reaches a point. */
const distanceTo = ({ x, y, w, h }: Rect, p: Point): number => Math.max(x - p.x, p.x - x - w, y - p.y, p.y - y - h);

/** The obstacles near the way, with their margin; those that an end stands in don't count. */
function obstaclesBetween(sa: Point, sb: Point, near: Rect, obstacles: readonly Rect[], isStrict: boolean): Rect[] {
  const holdsEnd = (r: Rect) => pointInRect(r, sa, -1e-6) || pointInRect(r, sb, -1e-6);
  const found: Rect[] = [];
  withMargin(obstacles).forEach((r, i) => {
    if (!rectsIntersect(r, near) || !Number.isFinite(r.x + r.y + r.w + r.h)) return;
    if (!holdsEnd(r)) found.push(r);
    else if (isStrict && !holdsEnd(obstacles[i]!)) {
      const distances = [sa, sb].map(p => distanceTo(obstacles[i]!, p));
      found.push(inflateRect(obstacles[i]!, Math.min(OBSTACLE_MARGIN, ...distances)));
    }
  });
  if (found.length <= MAX_OBSTACLES) return found;
  const x = (sa.x + sb.x) / 2;
  const y = (sa.y + sb.y) / 2;
  return nearest(found, r => Math.hypot(r.x + r.w / 2 - x, r.y + r.h / 2 - y));
}

/** As many obstacles as count; of those that are as far away the first ones. */
function nearest(obstacles: readonly Rect[], distanceOf: (r: Rect) => number): Rect[] {
  const distances = obstacles.map(distanceOf);
  heap.clear();
  for (const distance of distances) {
    if (heap.size === MAX_OBSTACLES && distance >= -heap.key) continue;
    heap.push(-distance, 0);
    if (heap.size > MAX_OBSTACLES) heap.pop();
  }
  const most = -heap.key;
  let room = MAX_OBSTACLES - distances.filter(distance => distance < most).length;
  return obstacles.filter((_, i) => distances[i]! < most || (distances[i] === most && room-- > 0));
}

/** Out of both shapes and across in the middle, or in line with the end. */
export function fallbackRoute(a: RoutePort, b: RoutePort): Point[] {
  const { da, db, sa, sb, ...ends } = endsOf(a, b);
  const corners: Point[] = [];
  if (da.x !== 0) {
    const x = db.x !== 0 ? (sa.x + sb.x) / 2 : sb.x;
    corners.push({ x, y: sa.y }, { x, y: sb.y });
  } else {
    const y = db.x === 0 ? (sa.y + sb.y) / 2 : sb.y;
    corners.push({ x: sa.x, y }, { x: sb.x, y });
  }
  return dropRedundantPoints(orthogonalize([ends.a, sa, ...corners, sb, ends.b]), 1e-6);
}

/** Puts a corner into every slanting leg: across first, then up or down. */
function orthogonalize(points: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const p of points) {
    const last = kept.at(-1);
    if (last && Math.abs(last.x - p.x) > 1e-7 && Math.abs(last.y - p.y) > 1e-7) kept.push({ x: p.x, y: last.y });
    kept.push(p);
  }
  return kept;
}

export function routeCost(points: readonly Point[]): number {
  let cost = PRICES.bend * (points.length - 2);
  for (let i = 1; i < points.length; i++) {
    cost += Math.abs(points[i]!.x - points[i - 1]!.x) + Math.abs(points[i]!.y - points[i - 1]!.y);
  }
  return cost;
}

/** No route between two ports costs less than this. */
export function leastCost(a: RoutePort, b: RoutePort): number {
  const { da, db, sa, sb, ...ends } = endsOf(a, b);
  const isAcross = Math.abs(sa.x - sb.x) > 1e-6;
  const isAbove = Math.abs(sa.y - sb.y) > 1e-6;
  let bends = isAcross && isAbove ? 1 : 0;
  if (a.dir && b.dir) bends = da.x * db.x + da.y * db.y === 0 ? 1 : (da.x !== 0 ? isAbove : isAcross) ? 2 : 0;
  return routeCost([ends.a, sa]) + routeCost([sa, sb]) + routeCost([sb, ends.b]) + PRICES.bend * bends;
}

/** Whether a leg runs through the inside of one of the rectangles, or comes as close to one as `near`. */
export function routeHitsObstacle(points: readonly Point[], obstacles: readonly Rect[], near = -0.01): boolean {
  // No way is judged without it: it makes nothing that would have to be cleared away.
  for (let i = 1; i < points.length; i++) {
    const [p, q] = [points[i - 1]!, points[i]!];
    const [left, top] = [Math.min(p.x, q.x), Math.min(p.y, q.y)];
    const [right, bottom] = [left + Math.abs(p.x - q.x), top + Math.abs(p.y - q.y)];
    for (const { x, y, w, h } of obstacles) {
      if (left - near < x + w && x - near < right && top - near < y + h && y - near < bottom) return true;
    }
  }
  return false;
}

/** Whether a route, once out of the shape that it begins at or ends at, runs through it, or comes as close to it as `near`. */
export function comesBack(points: readonly Point[], [begin, end]: readonly (Rect | undefined)[], near = 0): boolean {
  const isWithin = (r: Rect, p: Point) => pointInRect(r, p, -1e-6);
  const isMet = (r: Rect, legs: readonly Point[]) => routeHitsObstacle(legs, [r], near || -0.01);
  return (
    (begin !== undefined && !isWithin(begin, points.at(-1)!) && isMet(begin, points.slice(1))) ||
    (end !== undefined && !isWithin(end, points[0]!) && isMet(end, points.slice(0, -1)))
  );
}
