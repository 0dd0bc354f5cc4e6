import { apply, invertMatrix } from '../../geometry/matrix.ts';
import { centerOf, inflateRect, pointDistance, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { withoutBends } from '../../model/bends.ts';
import { parentMatrix, shapeBounds } from '../../model/frame.ts';
import type { ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { plain } from '../../update.ts';
import { clearCurve } from './clear-curve.ts';
import { clearPair, nearestPair } from './clear-pair.ts';
import { flowRoute } from './flow-route.ts';
import { bentBetween, noteBends } from './kept-bends.ts';
import { connectorObstacles } from './obstacles.ts';
import { EDGE, fallbackRoute, routeCost, routeHitsObstacle, searchRoute } from './ortho.ts';
import { axisDir, type EndPorts, endPorts, type RoutePort } from './port.ts';
import { PRICES } from './prices.ts';
import { hasRoomBeside } from './slide-end.ts';
import { besideTwins } from './twins.ts';
import { type Found, type Way, waysOf } from './ways.ts';

export { routingBatch } from './obstacles.ts';

/** Assigned whole onto the connector. */
export interface RouteResult {
  begin: Point;
  end: Point;
  route: Point[];
  x: number;
  y: number;
  w: number;
  h: number;
}

/** So many ways are searched, so many while only winding ones are found, and so many between shapes that touch. */
const MAX_WAYS = 4;
const MAX_WAYS_WINDING = 8;
const MAX_WAYS_TOUCHING = 16;
/** Added for a place where another connector arrives, so that the two don't read as one that branches. */
const TAKEN_COST = 5.5;
/** The same where the two can run beside each other. */
const BESIDE_COST = 3;
/** Added for a place that another connector shares, if it need not. */
const SHARED_COST = 0.5;
/** Added for a place where another connector sets out straight ahead: of ways that are as good a branch takes its own. */
const TRUNK_COST = 0.1;
/** Added for a loop between opposite sides of its shape, which runs along a whole third one. */
const OPPOSITE_COST = 10;
/** Added for a curve that swings towards the others: of ways that are as good it takes the outer one. */
const INWARD_COST = 0.3;
/** In a narrower gap a connector crosses over halfway. */
const NARROW = 1.2;
/** Two ends this close lie in one place to the eye. */
const SAME_PLACE = 0.17;

/** The ways out of the shapes at both ends of a connector. */
export type Sides = readonly [begin: Point, end: Point];

/** What a connector has to know of the others at its shapes; all points are the page's. */
export interface Others {
  /** Where it had better not begin. */
  begin: readonly Point[];
  /** Where it had better not end. */
  end: readonly Point[];
  /** Where others leave its end straight for their shapes: it had better end beside. */
  onward: readonly Point[];
  /** Where it may begin if any other place means a detour. */
  shared: readonly Point[];
  /** Where others leave straight for their shapes. */
  trunks: readonly Point[];
  /** So many older straight lines join the same two shapes as it does, if it is straight. */
  twins?: number;
  /** Others lead to the same shape. */
  arrive: boolean;
  /** The axis along which it and another lead apart; it had better not end at a side there. */
  spread?: 'x' | 'y' | undefined;
  /** What is written on them: a way goes round it. */
  texts?: readonly Rect[];
  /** The page as they run on it by now. */
  page?: Page;
  /** How often a way would cross them. */
  crossed?(points: readonly Point[]): number;
  /** The directions in which it may leave the line that an end lies on, as a branch does. */
  branches?: { begin: readonly Point[]; end: readonly Point[] };
  /** The ways out of its shapes that it took a moment ago, when something was dragged less far; what other ones cost. */
  shown?: { sides: Sides; cost: number } | undefined;
}

export const isSamePlace = (p: Point, q: Point): boolean => pointDistance(p, q) < SAME_PLACE;

/** The path of a connector between its ends; null leaves it as it is. */
export function routeConnector(
  doc: Doc,
  page: Page,
  line: Shape,
  others: Others = { begin: [], end: [], onward: [], shared: [], trunks: [], arrive: false },
): RouteResult | null {
  const { kind, conn, arc, route, begin: ownBegin, end: ownEnd } = plain(line);
  if (kind !== 'line' || !conn) return null;
  const toPage = parentMatrix(page, line);
  const onPage = (p: Point) => (line.parent ? apply(toPage, p) : p);
  const fromPage = invertMatrix(toPage);
  const inFrame = (p: Point) => (line.parent ? apply(fromPage, p) : p);
  const ORIGIN = { x: 0, y: 0 };
  const begin = endPorts(doc, page, conn.begin, onPage(ownBegin ?? ORIGIN), line);
  const end = endPorts(doc, page, conn.end, onPage(ownEnd ?? ORIGIN), line);

  if (!conn.dynamic && !arc && route && route.length > 2) {
    const first = nearestPort(begin.ports, onPage(route[1]!));
    const last = nearestPort(end.ports, onPage(route.at(-2)!));
    return makeRoute([inFrame(first), ...route.slice(1, -1), inFrame(last)]);
  }
  const isLoop = conn.begin !== undefined && conn.begin.shape === conn.end?.shape && Boolean(glued(page, conn.begin));
  if (!conn.dynamic || arc) return makeRoute(nearestPair(begin.ports, end.ports).map(inFrame));
  const isStraight = conn.route === 'straight' && !isLoop;
  const ends = [glued(page, conn.begin), glued(page, conn.end)] as const;
  const pair = isStraight && clearPair(doc, page, line, [begin.ports, end.ports], others.page);
  if (isStraight && (pair || !ends[0] || !ends[1])) {
    const [p, q] = pair || nearestPair(begin.ports, end.ports);
    const isFree = ends[0] && ends[1] && !begin.fixed && !end.fixed;
    const way = isFree ? besideTwins(doc, page, [ends[0], ends[1]], [p, q], others.twins ?? 0) : [p, q];
    return makeRoute(way.map(inFrame));
  }
  if (conn.manual?.length && route) {
    const held = heldRoute(route.map(onPage), begin, end);
    if (held) return held.isSame ? null : makeRoute(held.points.map(inFrame));
    const bent = begin.fixed && end.fixed && bentBetween(route.map(onPage), begin.ports[0]!.p, end.ports[0]!.p);
    if (bent) {
      const result = makeRoute(bent.map(inFrame));
      noteBends(result.route);
      return result;
    }
    if (conn.begin?.held || conn.end?.held) {
      const { manual: _, ...led } = conn;
      const [there, free] = [led, withoutBends(conn)].map(conn =>
        routeConnector(doc, page, { ...plain(line), conn }, others),
      );
      const isNear = there && free && routeCost(there.route) < routeCost(free.route) + HELD_COST;
      if (isNear) noteBends(there.route);
      return isNear ? there : free!;
    }
  }
  const costAt = ({ p }: RoutePort, points: readonly Point[], cost: number) =>
    points.some(q => isSamePlace(p, q)) ? cost : 0;
  const takenCost = (port: RoutePort, glue: ConnEnd | undefined, points: readonly Point[], beside = BESIDE_COST) => {
    const shape = points.some(q => isSamePlace(port.p, q)) && glued(page, glue);
    return shape ? (hasRoomBeside(doc, page, shape, port) ? beside : TAKEN_COST) : 0;
  };
  const cost = (a: RoutePort, b: RoutePort) =>
    takenCost(a, conn.begin, others.begin) +
    costAt(a, others.shared, SHARED_COST) +
    costAt(a, others.trunks, TRUNK_COST) +
    takenCost(b, conn.end, others.end) +
    takenCost(b, conn.end, others.onward, 0) +
    (others.shown && !isAt(others.shown.sides, a, b) ? others.shown.cost : 0) +
    (others.spread && b.dir && axisDir(b.dir)[others.spread] !== 0 ? PRICES.between : 0);
  if (isLoop) return makeRoute(loopRoute(page, line, begin.ports, end.ports, cost, others).map(inFrame));
  const touching = touchingEnds(begin, end);
  if (touching) return makeRoute(touching.map(inFrame));
  const flow = flowRoute(
    doc,
    page,
    conn.route,
    page.layout?.routeDir ?? 'tb',
    { shape: glued(page, conn.begin), own: ownBegin && onPage(ownBegin), ports: begin.ports },
    { shape: glued(page, conn.end), own: ownEnd && onPage(ownEnd), ports: end.ports },
  );
  if (flow) return makeRoute(flow.map(inFrame));
  const [from, to] = [asBranch(begin, others.branches?.begin), asBranch(end, others.branches?.end)];
  const around = aroundShapes(doc, page, line, from, to, cost, others);
  // Where one that should be straight can't go round the shapes between its ends either, it runs through them as it should.
  const isInVain = isStraight && routeHitsObstacle(around, connectorObstacles(page, line, pointsBounds(around)));
  if (isInVain) return makeRoute(nearestPair(begin.ports, end.ports).map(inFrame));
  const way =
    conn.route === 'curved' ? clearCurve(around, connectorObstacles(page, line, pointsBounds(around))) : around;
  return makeRoute(way.map(inFrame));
}

/** Inches between two pins that touch to the eye. */
const TOUCHING = 0.1;

/** The ends of a wire between two places that touch each other in line: it needn't leave them and come back. */
function touchingEnds({ ports: [a, ...more] }: EndPorts, { ports: [b, ...others] }: EndPorts): Point[] | null {
  if (!a || !b || more.length + others.length > 0) return null;
  const [x, y] = [Math.abs(a.p.x - b.p.x), Math.abs(a.p.y - b.p.y)];
  return Math.min(x, y) < 1e-6 && x + y < TOUCHING ? [a.p, b.p] : null;
}

const asBranch = (end: EndPorts, dirs: readonly Point[] = []): EndPorts =>
  dirs.length > 0 ? { ...end, ports: dirs.map(dir => ({ ...end.ports[0]!, dir })) } : end;

const isAt = (sides: Sides, ...ports: RoutePort[]): boolean =>
  ports.every(({ dir }, i) => !dir || (axisDir(dir).x === sides[i]!.x && axisDir(dir).y === sides[i]!.y));

/** Whether a point lies before the side that an end is at. */
const isAhead = ({ p, dir }: RoutePort, { x, y }: Point): boolean =>
  !dir || (x - p.x) * axisDir(dir).x + (y - p.y) * axisDir(dir).y > 1e-6;

const isOpposite = ({ dir: a }: RoutePort, { dir: b }: RoutePort): boolean =>
  a !== null && b !== null && pointDistance(axisDir(a), axisDir(b)) === 2;

const glued = (page: Page, glue: { shape: string } | undefined): Shape | undefined => glue && page.shapes[glue.shape];

export function makeRoute(points: readonly Point[]): RouteResult {
  // Ends that lie in one place are two points all the same.
  const route = (points.length > 1 ? points : [points[0]!, points[0]!]).map(({ x, y }) => ({ x, y }));
  return { begin: { ...route[0]! }, end: { ...route.at(-1)! }, route, ...pointsBounds(route) };
}

function nearestPort(ports: readonly RoutePort[], to: Point): Point {
  return ports.reduce((best, port) => (pointDistance(port.p, to) < pointDistance(best.p, to) ? port : best)).p;
}

/** A route that was shaped by hand, while its ends stay as they are to each other; null when one moved on its own. */
function heldRoute(route: readonly Point[], begin: EndPorts, end: EndPorts) {
  if (route.length < 3 || !begin.fixed || !end.fixed) return null;
  const wayOf = ({ ports }: EndPorts, { x, y }: Point) => ({ x: ports[0]!.p.x - x, y: ports[0]!.p.y - y });
  const way = wayOf(begin, route[0]!);
  if (pointDistance(way, wayOf(end, route.at(-1)!)) > 1e-6) return null;
  const isSame = Math.hypot(way.x, way.y) < 1e-6;
  return { isSame, points: route.map(({ x, y }) => ({ x: x + way.x, y: y + way.y })) };
}

/** So much longer may a way be between the places where the ends were held for bends that make no sense any more. */
const HELD_COST = 1;

type PairCost = (from: RoutePort, to: RoutePort) => number;

/** Out of a shape and round its corner back to it. */
function loopRoute(
  page: Page,
  line: Shape,
  from: readonly RoutePort[],
  to: readonly RoutePort[],
  costOf: PairCost,
  { crossed = () => 0 }: Others,
): Point[] {
  const { conn } = line;
  const own = shapeBounds(page, page.shapes[conn!.begin!.shape]!);
  const obstacles = [...connectorObstacles(page, line, inflateRect(own, 1.5)), own];
  const ways = from.flatMap(a => to.flatMap(b => (pointDistance(a.p, b.p) > 1e-6 ? { a, b } : [])));
  const routes = ways.map(({ a, b }) => {
    const points = searchRoute(a, b, obstacles, { isStrict: true }) ?? fallbackRoute(a, b);
    const isHidden = routeHitsObstacle(points, obstacles) || !isAhead(a, points[1]!) || !isAhead(b, points.at(-2)!);
    const cost = routeCost(points) + costOf(a, b) + PRICES.crossing * crossed(points);
    return { points, cost: cost + (isHidden ? PRICES.throughShape : 0) + (isOpposite(a, b) ? OPPOSITE_COST : 0) };
  });
  const best = routes.reduce<(typeof routes)[0] | undefined>(
    (best, way) => (best && best.cost <= way.cost + 1e-6 ? best : way),
    undefined,
  );
  return best?.points ?? [from[0]!.p, to[0]!.p];
}

/** The best path of horizontal and vertical legs between any two ports. */
function aroundShapes(
  doc: Doc,
  page: Page,
  line: Shape,
  begin: EndPorts,
  end: EndPorts,
  costOf: PairCost,
  { arrive, texts, crossed = () => 0 }: Others,
): Point[] {
  const { all, obstacles, solid, own } = waysOf(doc, page, line, begin, end, arrive, texts);
  const ways = all.map(way => {
    const { from, to, straight } = way;
    const [a, b] = [from.port, to.port];
    const meeting = straight ? costOf({ ...a, p: straight[0]! }, { ...b, p: straight[1]! }) : costOf(a, b);
    return { way, estimate: way.estimate + meeting, more: meeting + from.cost + to.cost };
  });
  ways.sort((p, q) => p.estimate - q.estimate);
  const inwards = line.conn!.route === 'curved' ? inwardCost(solid) : () => 0;

  let best: { way: Way; points: Point[]; isClear: boolean } | undefined;
  let bestCost = Infinity;
  const compare = ({ way, more }: (typeof ways)[0], found: Found | null | undefined) => {
    if (!found || found.cost + more >= bestCost) return;
    const cost = found.cost + more + PRICES.crossing * crossed(found.points) + inwards(found.points);
    if (cost < bestCost) [best, bestCost] = [{ way, ...found }, cost];
  };
  // Rounding does not keep a way out that costs as much.
  const search = (way: (typeof ways)[0]) => compare(way, way.way.search(bestCost - way.more + 1e-9));
  for (const [i, way] of ways.entries()) {
    const isWinding = !best?.isClear || best.points.length > 4;
    if (i >= (isWinding ? MAX_WAYS_WINDING : MAX_WAYS)) break;
    search(way);
  }
  // Rather than through a shape it leads through the gap beside it.
  if (bestCost >= PRICES.throughShape) for (const way of ways.slice(0, MAX_WAYS_WINDING)) compare(way, way.way.tight());
  // Between shapes that touch the ways that promise most lead through these.
  const isTouching = own[0] && own[1] && rectsIntersect(own[0], own[1], EDGE);
  if (isTouching && bestCost >= PRICES.throughShape) ways.slice(MAX_WAYS_WINDING, MAX_WAYS_TOUCHING).forEach(search);
  const { way, points, isClear } = best!;
  if (isClear) return ((line.conn!.route === 'curved' || isInGap(points)) && evenBends(points, obstacles)) || points;
  // The way leads round the connector's own shapes, or close by others.
  const boxes = own.flatMap(r => r ?? []);
  const strict = (around: readonly Rect[]) =>
    searchRoute(way.from.port, way.to.port, [...around, ...boxes], { isStrict: true });
  const wide = strict(obstacles);
  if (solid === obstacles || (wide && !routeHitsObstacle(wide, solid))) return wide ?? points;
  // A text is struck out rather than a shape.
  return [points, strict(solid)].find(way => way && !routeHitsObstacle(way, solid)) ?? wide ?? points;
}

/** What it costs that a curve with one turn swings towards the others, so that a circle of steps would have a dent there. */
function inwardCost(others: readonly Rect[]): (points: readonly Point[]) => number {
  const middle = others.length > 0 && centerOf(pointsBounds(others.map(centerOf)));
  return ([from, turn, to, more]) => {
    if (!middle || !to || more) return 0;
    const other = { x: from!.x + to.x - turn!.x, y: from!.y + to.y - turn!.y };
    return pointDistance(turn!, middle) < pointDistance(other, middle) ? INWARD_COST : 0;
  };
}

/** Whether a way begins and ends so close to where it crosses over that both legs need all the room there is. */
const isInGap = ([from, turn, cross, to]: readonly Point[]): boolean =>
  to !== undefined && pointDistance(from!, turn!) + pointDistance(cross!, to) < NARROW;

/** A way that crosses over once, doing so halfway: a curve swings evenly then. Null where something stands there. */
function evenBends([from, turn, , to, ...more]: readonly Point[], obstacles: readonly Rect[]): Point[] | null {
  if (!from || !turn || !to || more.length > 0) return null;
  const { x, y } = centerOf(pointsBounds([from, to]));
  const isLevel = Math.abs(from.y - turn.y) < 1e-6;
  const isOver = isLevel ? (turn.x - from.x) * (to.x - turn.x) > 0 : (turn.y - from.y) * (to.y - turn.y) > 0;
  const points = [from, isLevel ? { x, y: from.y } : { x: from.x, y }, isLevel ? { x, y: to.y } : { x: to.x, y }, to];
  return isOver && !routeHitsObstacle(points, obstacles, EDGE) ? points : null;
}
