import { partWithin, runsThrough } from '../../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import { avoidRules } from '../../registries/rules.ts';
import type { ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { connectorObstacles } from './obstacles.ts';
import { EDGE } from './ortho.ts';
import { axisDir, type RoutePort } from './port.ts';
import { slideEnd } from './slide-end.ts';
import { dataBeside, nameBeside, textsInWay } from './texts-in-way.ts';

/** Straight lines may run over the corner of a shape by so much. */
const GRAZE = 0.02;
/** One that runs along the edge of a shape for so long can't be told from it. */
const ALONG = 0.2;

/** So far beside another one a line ends that isn't welcome at its place. */
const ASIDE = 0.15;

const isFree = ({ point, rel }: ConnEnd): boolean => point === undefined && !rel;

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
 * ends where it is welcome; null where shapes stand between all of them. `led` is the page with its lines as they run by now.
 */
export function clearPair(
  doc: Doc,
  page: Page,
  line: Shape,
  [from, to]: readonly [readonly RoutePort[], readonly RoutePort[]],
  led = page,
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
    glue !== undefined && avoidRules.some(rule => rule(led, line, glue.shape, at));
  const faults = (pair: Pair) =>
    struck(pair, texts) + Number(isAvoided(begin, pair[0])) + Number(isAvoided(end, pair[1]));
  if (isClear && faults(nearest) === 0) return nearest;
  /** An end where it is welcome: beside its place, if it isn't there. */
  const welcome = (glue: ConnEnd | undefined, ports: readonly RoutePort[], p: Point, to: Point): Point => {
    const dir = ports.find(port => port.p === p)?.dir;
    const shape = glue && page.shapes[glue.shape];
    if (!dir || !shape || !isFree(glue) || !isAvoided(glue, p)) return p;
    const out = axisDir(dir);
    const across = out.x === 0 ? 'x' : 'y';
    const side = to[across] < p[across] ? -ASIDE : ASIDE;
    const places = [side, -side].map(by => {
      const ahead = { x: p.x + out.x, y: p.y + out.y };
      return slideEnd(doc, page, shape, p, { ...ahead, [across]: p[across] + by }, out.x === 0);
    });
    return places.find(at => at !== null && !isAvoided(glue, at)) ?? p;
  };
  const boxes = [...obstacles, ...own.map(shape => shapeBounds(page, shape))];
  const pairs = from.flatMap(a =>
    to.map(b => ({ pair: [a.p, b.p] as const, isAlong: runsAlong(a, b.p) || runsAlong(b, a.p) })),
  );
  const [best] = pairs
    .filter(({ pair }) => !boxes.some(box => isInWay(pair, box)) || (isClear && isSame(pair, nearest)))
    .map(({ pair, isAlong }) => ({ pair, faults: faults(pair) + Number(isAlong), length: lengthOf(pair) }))
    .sort((a, b) => a.faults - b.faults || a.length - b.length);
  if (!best) return null;
  const [p, q] = best.pair;
  return [welcome(begin, from, p, q), welcome(end, to, q, p)];
}
