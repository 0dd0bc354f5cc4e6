import { centerOf, inflateRect, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { edgeEvents, isActivity } from '../../process/edge-events.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { MAX_STEP, straightWay } from './in-line.ts';
import { connectorObstacles, keptInBatch } from './obstacles.ts';
import {
  comesBack,
  EDGE,
  fallbackRoute,
  leastCost,
  OBSTACLE_MARGIN,
  routeCost,
  routeHitsObstacle,
  searchRoute,
} from './ortho.ts';
import { axisDir, type EndPorts, type RoutePort } from './port.ts';
import { PRICES } from './prices.ts';
import { dataBeside, leavesThroughName, nameBeside, strikesOwnName, textsInWay } from './texts-in-way.ts';
import { turningInGap } from './turn-in-gap.ts';

/** Added for an end that looks away from the other, when the most promising ways are chosen. */
const AWAY_COST = 0.8;
/** Added for an end on a side with a neighbour before it: into shapes in a row, lines lead from above or below. */
const NEIGHBOUR_COST = 0.3;
/** So near is a neighbour. */
const NEIGHBOURHOOD = 1.5;
/** Added for an end on a side that doesn't look across the widest gap between the shapes; it only decides between equals. */
const ASIDE_COST = 0.05;
/** The same for either end of shapes that face each other with nothing between them: more than the way that it saves. */
const FACING_COST = 1.2;
/** Added for an end beside an event on the edge of its activity. */
const EVENT_COST = 5;
/** Shapes that face each other overlap by so much at least, or one lies so near to the line through the other's middle. */
const OVERLAP = 0.1;
const NEAR_MIDDLE = 0.45;
/** They leave room for two bends between them. */
const ROOM = 0.5;

/** What one sees between a shape and its own connector that goes round it, and what a way may cost more for that. */
const [BESIDE, MAX_MORE] = [0.09, 0.6];

/** The boxes of the shapes at both ends. */
type Boxes = (Rect | undefined)[];

/** A place where a connector may begin or end, and what that costs. */
export interface Place {
  port: RoutePort;
  cost: number;
}

export interface Found {
  points: Point[];
  cost: number;
  /** Whether it keeps away from all shapes. */
  isClear: boolean;
}

/** A way from one place to another. */
export interface Way {
  from: Place;
  to: Place;
  straight: Point[] | null;
  /** What it may cost. */
  estimate: number;
  /** Undefined when it costs no less than `limit`. */
  search(limit: number): Found | undefined;
  /** The same where it leads through gaps so narrow that it keeps less of a distance; null when there is none. */
  tight(): Found | null;
}

export interface Ways {
  all: readonly Way[];
  /** Shapes, and what others show beside them. */
  obstacles: readonly Rect[];
  /** Those of them that no way may run through, even if there is no other. */
  solid: readonly Rect[];
  own: Boxes;
}

/** All ways between the ends of a connector. They stay the same while others make way for it. */
export function waysOf(
  doc: Doc,
  page: Page,
  line: Shape,
  begin: EndPorts,
  end: EndPorts,
  isFanIn: boolean,
  written: readonly Rect[] = [],
): Ways {
  if (written.length > 0) return findWays(doc, page, line, begin, end, isFanIn, written);
  return keptInBatch(`${line.id} ${begin.fixed} ${end.fixed}`, () =>
    findWays(doc, page, line, begin, end, isFanIn, written),
  );
}

function findWays(
  doc: Doc,
  page: Page,
  line: Shape,
  begin: EndPorts,
  end: EndPorts,
  isFanIn: boolean,
  written: readonly Rect[],
): Ways {
  const span = pointsBounds([...begin.ports, ...end.ports].map(port => port.p));
  const margin = Math.min(6, Math.max(1.5, (span.w + span.h) / 2));
  const area = inflateRect(span, margin);
  const solid = connectorObstacles(page, line, area);
  const texts = [...textsInWay(doc, page, line, area), ...written];
  const obstacles = texts.length > 0 ? [...solid, ...texts] : solid;
  const ends = [line.conn!.begin, line.conn!.end].map(glue => glue && page.shapes[glue.shape]);
  const own = ends.map(shape => shape && shapeBounds(page, shape));
  const beside = ends.flatMap(shape => (shape && dataBeside(doc, page, shape)) ?? []);
  const shown = [...beside, ...ends.flatMap(shape => (shape && nameBeside(doc, page, shape)) ?? [])];
  const facing = facingCost(own, [...obstacles, ...beside]);
  const [besideFrom, besideTo] = ends.map(shape => eventCost(page, shape)) as [PlaceCost, PlaceCost];
  const from = onSides(begin.ports).map(port => ({
    port: turningInGap(port, own[0], obstacles),
    cost: facing(port) + besideFrom(port),
  }));
  const to = onSides(end.ports).map(port => ({
    port,
    cost: sideCost(port, own, obstacles) + facing(port) + besideTo(port),
  }));
  const [first, last] = [begin, end].map(({ fixed }, i) => (fixed ? undefined : ends[i]));
  const all = from.flatMap(a =>
    to.map((b): Way => {
      const straight = straightWay(
        doc,
        page,
        line,
        { port: a.port, box: own[0], shape: first },
        { port: b.port, box: own[1], shape: last },
        isFanIn,
      );
      const isStruck = (points: readonly Point[]) =>
        strikesOwnName(doc, page, line, points) || leavesThroughName(doc, page, line, points);
      const searches = searchOnce(a.port, b.port, straight, { obstacles, solid, own, beside, shown, isStruck });
      const striking = isInto(a.port, shown) || isInto(b.port, shown) ? PRICES.throughText : 0;
      const least = straight ? routeCost(straight) : estimate(a.port, b.port);
      return { from: a, to: b, straight, estimate: least + striking, ...searches };
    }),
  );
  return { all, obstacles, solid, own };
}

function searchOnce(
  a: RoutePort,
  b: RoutePort,
  straight: Point[] | null,
  {
    obstacles,
    solid,
    own,
    beside,
    shown,
    isStruck,
  }: Omit<Ways, 'all'> & {
    beside: readonly Rect[];
    shown: readonly Rect[];
    isStruck(points: readonly Point[]): boolean;
  },
): Pick<Way, 'search' | 'tight'> {
  const judged = (points: Point[], isFound: boolean): Found => {
    // What comes close to nothing runs through nothing.
    const isClose = isAlong(points, obstacles, own);
    const isClear = !isClose || (!routeHitsObstacle(points, solid) && !comesBack(points, own));
    const isStriking = isClose && routeHitsObstacle(points, obstacles);
    const isOnEdge = isClose ? PRICES.alongEdge : 0;
    const more = isClear ? (isStriking ? PRICES.throughText : isOnEdge) : PRICES.throughShape;
    const isOverData = routeHitsObstacle(points, beside);
    return {
      points,
      cost: routeCost(points) + more + (isOverData || isStruck(points) ? PRICES.throughText : 0),
      isClear: isClear && !isStriking && !isOverData && isFound,
    };
  };
  let narrowed: Point[] | null | undefined;
  const narrow = () => {
    if (narrowed === undefined) narrowed = tightWay(a, b, obstacles, solid, own);
    return narrowed;
  };
  const tight = () => {
    const points = narrow();
    return points && judged(points, true);
  };

  let found: Found | undefined;
  let least: number | undefined;
  const search = (limit: number) => {
    least ??= straight ? routeCost(straight) : leastCost(a, b);
    if (found || limit <= least) return found;
    const isStraight = straight && !routeHitsObstacle(straight, obstacles);
    const searched = isStraight ? straight : searchRoute(a, b, obstacles, { limit });
    least = limit;
    if (searched === undefined) return undefined;
    const around = searched ?? fallbackRoute(a, b);
    const isThrough = solid !== obstacles && (searched === null || routeHitsObstacle(around, solid));
    // Names and data leave no way, but shapes may.
    const striking = (isThrough && searchRoute(a, b, solid)) || null;
    const loose = striking ?? around;
    found = judged(awayFrom(own, solid, loose, narrow), (searched ?? striking) !== null);
    // What its own shapes show is gone round where the line needn't begin or end there.
    const isOverOwn = isStruck(found.points) || routeHitsObstacle(found.points, beside);
    const round = isOverOwn ? searchRoute(a, b, [...obstacles, ...shown]) : null;
    const other = round && judged(awayFrom(own, solid, round, narrow), true);
    if (other && other.cost < found.cost) found = other;
    return found;
  };
  return { search, tight };
}

/**
 * A way, or another one that keeps a distance that one sees from the shapes at its ends where it goes round them, and runs
 * along the edge of no other: there it would seem to end at the pins that it passes.
 */
function awayFrom(own: Boxes, solid: readonly Rect[], way: Point[], find: () => Point[] | null): Point[] {
  const isOnEdge = isAlong(way, solid, own);
  if (isOnEdge && (comesBack(way, own) || routeHitsObstacle(way, solid))) return way;
  const other = isOnEdge || comesBack(way, own, BESIDE) ? find() : null;
  const more = isOnEdge ? PRICES.alongEdge : MAX_MORE;
  return other && !comesBack(other, own, BESIDE) && routeCost(other) < routeCost(way) + more ? other : way;
}

/** Whether a way runs through a shape or along its edge, once out of its own. */
const isAlong = (points: readonly Point[], obstacles: readonly Rect[], own: Boxes): boolean =>
  routeHitsObstacle(points, obstacles, EDGE) || comesBack(points, own, EDGE);

/** A way round all shapes, and round the texts beside them if there is one, that keeps as far from them as its ends do. */
function tightWay(
  a: RoutePort,
  b: RoutePort,
  obstacles: readonly Rect[],
  solid: readonly Rect[],
  own: Boxes,
): Point[] | null {
  const boxes = own.flatMap(r => r ?? []);
  // Shapes that touch leave no gap at all.
  if (boxes.length > 1 && rectsIntersect(boxes[0]!, boxes[1]!, EDGE)) return null;
  for (const around of new Set([obstacles, solid])) {
    const way = searchRoute(a, b, [...around, ...boxes], { isStrict: true });
    if (way && !isAlong(way, solid, own)) return way;
  }
  return null;
}

/** Inches within which a place is on the side of its shape's box: figures don't fill it to the last digit. */
const ON_SIDE = 1e-3;

/** The places on the sides of a shape, if it has some on all four: on the shoulders of a circle a level line looks lost. */
function onSides(ports: readonly RoutePort[]): readonly RoutePort[] {
  const sides = ports.filter(({ depth = 0 }) => depth < ON_SIDE);
  const ways = new Set(sides.flatMap(({ dir }) => (dir ? Object.values(axisDir(dir)).join() : [])));
  return ways.size === 4 ? sides : ports;
}

/** Inches between the shapes across the page and down it; below 0 where they overlap. */
const gapsBetween = (a: Rect, b: Rect) => ({
  x: Math.max(a.x - b.x - b.w, b.x - a.x - a.w),
  y: Math.max(a.y - b.y - b.h, b.y - a.y - a.h),
});

/** What it costs to arrive at a place, by the side on which it lies. */
function sideCost({ p, dir, depth = 0 }: RoutePort, [begin, end]: Boxes, obstacles: readonly Rect[]): number {
  if (!begin || !end || !dir) return 0;
  const gaps = gapsBetween(begin, end);
  const { x, y } = axisDir(dir);
  const reach = depth + NEIGHBOURHOOD;
  const ahead = pointsBounds([p, { x: p.x + x * reach, y: p.y + y * reach }]);
  const isCrowded = obstacles.some(r => rectsIntersect(ahead, r, -0.01));
  return (isCrowded ? NEIGHBOUR_COST : 0) + ((x === 0) === gaps.y >= gaps.x ? 0 : ASIDE_COST);
}

/** What it costs to leave or reach either shape by another side than those between which there is nothing but a gap. */
function facingCost([begin, end]: Boxes, obstacles: readonly Rect[]): (port: RoutePort) => number {
  const gaps = begin && end && gapsBetween(begin, end);
  if (!gaps) return () => 0;
  const isUpright = gaps.y > gaps.x;
  const [at, size, gap] = isUpright ? (['x', 'w', gaps.x] as const) : (['y', 'h', gaps.y] as const);
  const [a, b] = [centerOf(begin), centerOf(end)];
  const step = Math.abs(a[at] - b[at]);
  // A straight line needs no room.
  if (Math.max(gaps.x, gaps.y) < (step > MAX_STEP ? ROOM : 0)) return () => 0;
  const off = step - Math.max(begin[size], end[size]) / 2;
  if (gap > -OVERLAP && off > NEAR_MIDDLE) return () => 0;
  const between = pointsBounds([a, b]);
  if (obstacles.some(r => rectsIntersect(between, r, -0.01))) return () => 0;
  return ({ dir }) => (dir && (axisDir(dir).x === 0) !== isUpright ? FACING_COST : 0);
}

type PlaceCost = (port: RoutePort) => number;

/** What it costs to leave or reach an activity right beside an event on its edge: the line would seem to be that one's. */
function eventCost(page: Page, shape: Shape | undefined): PlaceCost {
  const events = isActivity(shape) ? edgeEvents(page, shape!).map(event => shapeBounds(page, event)) : [];
  return ({ p, dir }) => {
    const isUpright = dir !== null && axisDir(dir).x === 0;
    const isBeside = (event: Rect) => {
      const { x, y } = centerOf(event);
      const [along, across] = isUpright ? [x - p.x, y - p.y] : [y - p.y, x - p.x];
      return Math.abs(across) < event.w / 4 && Math.abs(along) < 1.5 * event.w;
    };
    return events.some(isBeside) ? EVENT_COST : 0;
  };
}

/** Whether a way out of a place leads into one of some rectangles. */
function isInto({ p, dir, depth = 0 }: RoutePort, rects: readonly Rect[]): boolean {
  if (!dir || rects.length === 0) return false;
  const { x, y } = axisDir(dir);
  const reach = depth + OBSTACLE_MARGIN;
  return routeHitsObstacle([p, { x: p.x + x * reach, y: p.y + y * reach }], rects);
}

function estimate(a: RoutePort, b: RoutePort): number {
  const dx = b.p.x - a.p.x;
  const dy = b.p.y - a.p.y;
  const looksAway = (dir: Point | null, sign: number) => dir !== null && (dir.x * dx + dir.y * dy) * sign < 0;
  const away = Number(looksAway(a.dir, 1)) + Number(looksAway(b.dir, -1));
  return Math.abs(dx) + Math.abs(dy) + AWAY_COST * away;
}
