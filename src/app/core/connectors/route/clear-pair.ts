import { partWithin, runsThrough } from '../../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { avoidRules } from '../../registries/rules.ts';
import type { ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { connectorObstacles } from './obstacles.ts';
import { EDGE } from './ortho.ts';
import type { RoutePort } from './port.ts';
import { dataBeside, nameBeside, textsInWay } from './texts-in-way.ts';

/** Straight lines may run over the corner of a shape by so much. */
const GRAZE = 0.02;
/** One that runs along the edge of a shape for so long can't be told from it. */
const ALONG = 0.2;

type Pair = readonly [Point, Point];

const lengthOf = ([p, q]: Pair): number => pointDistance(p, q);

const isSame = (a: Pair, b: Pair): boolean => a[0] === b[0] && a[1] === b[1];

/** Whether a straight line to a point runs along the side of its own shape. */
const runsAlong = ({ p, dir }: RoutePort, to: Point): boolean =>
  dir !== null && (to.x - p.x) * dir.x + (to.y - p.y) * dir.y < GRAZE;

/** Whether a straight line runs through a shape or along its edge. */
const isInWay = ([p, q]: Pair, box: Rect): boolean =>
  runsThrough(p, q, inflateRect(box, -GRAZE)) || partWithin(p, q, inflateRect(box, EDGE)) * lengthOf([p, q]) > ALONG;

/** The places between which a straight line is shortest. */
export function nearestPair(from: readonly RoutePort[], to: readonly RoutePort[]): Pair {
  let best: Pair = [from[0]!.p, to[0]!.p];
  for (const { p } of from) for (const { p: q } of to) if (lengthOf([p, q]) < lengthOf(best)) best = [p, q];
  return best;
}

/**
 * The nearest places between which a straight line runs through no shape, strikes out as few names and data as can be, and
 * ends where it is welcome; null where shapes stand between all of them.
 */
export function clearPair(
  doc: Doc,
  page: Page,
  line: Shape,
  from: readonly RoutePort[],
  to: readonly RoutePort[],
): Pair | null {
  const nearest = nearestPair(from, to);
  // A lifeline is left to both sides from one place: a message has no other way, whatever fragments and bars it passes.
  const isOnlyWay = [from, to].every(ports => ports.every(({ p }) => pointDistance(p, ports[0]!.p) < 1e-9));
  if (isOnlyWay) return nearest;
  const struck = ([p, q]: Pair, boxes: readonly Rect[]) =>
    boxes.reduce((sum, box) => sum + Number(runsThrough(p, q, inflateRect(box, -GRAZE))), 0);
  const area = pointsBounds([...from, ...to].map(port => port.p));
  const obstacles = connectorObstacles(page, line, area);
  const own = [line.conn!.begin, line.conn!.end].flatMap(glue => (glue && page.shapes[glue.shape]) ?? []);
  const beside = own.flatMap(shape => [nameBeside, dataBeside].flatMap(find => find(doc, page, shape) ?? []));
  const texts = [...textsInWay(doc, page, line, area), ...beside];
  const isClear = !obstacles.some(box => isInWay(nearest, box));
  const { begin, end } = line.conn!;
  const isAvoided = (glue: ConnEnd | undefined, at: Point) =>
    glue !== undefined && avoidRules.some(rule => rule(page, line, glue.shape, at));
  const faults = (pair: Pair) =>
    struck(pair, texts) + Number(isAvoided(begin, pair[0])) + Number(isAvoided(end, pair[1]));
  if (isClear && faults(nearest) === 0) return nearest;
  const boxes = [...obstacles, ...own.map(shape => shapeBounds(page, shape))];
  const pairs = from.flatMap(a =>
    to.map(b => ({ pair: [a.p, b.p] as const, isAlong: runsAlong(a, b.p) || runsAlong(b, a.p) })),
  );
  const [best] = pairs
    .filter(({ pair }) => !boxes.some(box => isInWay(pair, box)) || (isClear && isSame(pair, nearest)))
    .map(({ pair, isAlong }) => ({ pair, faults: faults(pair) + Number(isAlong), length: lengthOf(pair) }))
    .sort((a, b) => a.faults - b.faults || a.length - b.length);
  return best?.pair ?? null;
}
