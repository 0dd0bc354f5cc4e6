import { runsThrough } from '../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { connectorObstacles } from './obstacles.ts';
import type { RoutePort } from './port.ts';
import { dataBeside, nameBeside, textsInWay } from './texts-in-way.ts';

/** Straight lines may run over the edge of a shape by so much. */
const GRAZE = 0.02;

type Pair = readonly [Point, Point];

const lengthOf = ([p, q]: Pair): number => pointDistance(p, q);

/** The places between which a straight line is shortest. */
export function nearestPair(from: readonly RoutePort[], to: readonly RoutePort[]): Pair {
  let best: Pair = [from[0]!.p, to[0]!.p];
  for (const { p } of from) for (const { p: q } of to) if (lengthOf([p, q]) < lengthOf(best)) best = [p, q];
  return best;
}

/**
 * The nearest places between which a straight line runs through no shape, and strikes out as few names and data as can be;
 * the nearest of all where shapes stand between all of them.
 */
export function clearPair(
  doc: Doc,
  page: Page,
  line: Shape,
  from: readonly RoutePort[],
  to: readonly RoutePort[],
): Pair {
  const nearest = nearestPair(from, to);
  if (from.length * to.length === 1) return nearest;
  const struck = ([p, q]: Pair, boxes: readonly Rect[]) =>
    boxes.reduce((sum, box) => sum + Number(runsThrough(p, q, inflateRect(box, -GRAZE))), 0);
  const area = pointsBounds([...from, ...to].map(port => port.p));
  const obstacles = connectorObstacles(page, line, area);
  const own = [line.conn!.begin, line.conn!.end].flatMap(glue => (glue && page.shapes[glue.shape]) ?? []);
  const beside = own.flatMap(shape => [nameBeside, dataBeside].flatMap(find => find(doc, page, shape) ?? []));
  const texts = [...textsInWay(doc, page, line, area), ...beside];
  const isClear = struck(nearest, obstacles) === 0;
  if (isClear && struck(nearest, texts) === 0) return nearest;
  const boxes = [...obstacles, ...own.map(shape => shapeBounds(page, shape))];
  const pairs = from.flatMap(a => to.map((b): Pair => [a.p, b.p]));
  const [best] = pairs
    .filter(pair => struck(pair, boxes) === 0 || (isClear && pair === nearest))
    .map(pair => ({ pair, texts: struck(pair, texts), length: lengthOf(pair) }))
    .sort((a, b) => a.texts - b.texts || a.length - b.length);
  return best?.pair ?? nearest;
}
