import { pointDistance } from '../../geometry/rect.ts';
import { pipes } from '../../registries/pair-lines.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { routeCost } from '../route/ortho.ts';
import { axisDir, endPorts } from '../route/port.ts';
import { PRICES } from '../route/prices.ts';
import { type Place, waysOf } from '../route/ways.ts';
import type { Way } from './legs.ts';

/** Inches of a step that looks like a slip. */
const SLIP = 0.15;

/**
 * What a way of a connector costs a reader: all that he stumbles over by the list of prices, its length and its bends, and
 * the sides of its shapes that it takes.
 */
export function pricesOf(router: LineRouter, line: Shape): (way: Way) => number {
  const { tracks, meetings, shown } = router;
  const sides = sidesOf(router, line);
  const goingOn = pipes.has(line.master ?? '') ? PRICES.flowingBack : PRICES.goingOn;
  return way =>
    routeCost(way) +
    PRICES.slip * slipsIn(way) +
    sides(way) +
    tracks.falseJoins(line, way).reduce((sum, join) => sum + (join.isVague ? PRICES.aimed : PRICES.falseJoin), 0) +
    PRICES.mistaken * tracks.faults(line, way) +
    goingOn * meetings.besides(line.id, way).length +
    PRICES.crossing * tracks.crossed(line, way) +
    PRICES.beside * tracks.besides(line, way) +
    PRICES.otherSides * Number(shown.hasOtherSides(line.id, way)) +
    PRICES.alongEdge * Number(tracks.hugsOwn(line, way)) +
    PRICES.throughText * Number(tracks.strikesOwn(line, way)) +
    throughCost(router, line, way);
}

/**
 * Tries other ways for some lines: each of `tries` lets them run there, and gives whether there was any. In the end they run
 * where that costs a reader least, which may be as before. Gives whether they run elsewhere now.
 */
export function keepBest(router: LineRouter, lines: readonly Shape[], tries: Iterable<() => boolean>): boolean {
  const { tracks } = router;
  const prices = lines.map(line => pricesOf(router, line));
  const now = () => {
    const ways = lines.map(line => tracks.wayOf(line));
    return { ways, price: ways.reduce((sum, way, i) => sum + prices[i]!(way), 0) };
  };
  const first = now();
  let best = first;
  for (const run of tries) {
    const tried = run() ? now() : undefined;
    if (tried && tried.price < best.price - 1e-6) best = tried;
    for (const [i, line] of lines.entries()) tracks.take(line, first.ways[i]!);
  }
  if (best === first) return false;
  for (const [i, line] of lines.entries()) if (best.ways[i] !== first.ways[i]) router.lay(line, best.ways[i]!);
  return true;
}

/** What it costs that a way runs through others' shapes, or through what they show and what is written on the ground. */
export function throughCost({ tracks }: LineRouter, line: Shape, way: Way): number {
  if (tracks.keepsClear(line, way)) return 0;
  return tracks.meetsShape(line, way) ? PRICES.throughShape : PRICES.throughText;
}

/** How many steps to the side a way makes that are so small that they look like slips. */
const slipsIn = (way: Way): number => way.slice(2, -1).filter((p, i) => pointDistance(way[i + 1]!, p) < SLIP).length;

/** What it costs that a way leaves and reaches its shapes where it does. */
function sidesOf({ work, tracks, meetings }: LineRouter, line: Shape): (way: Way) => number {
  const { doc, page } = work;
  const ends = [line.conn!.begin, line.conn!.end].map((glue, i) =>
    endPorts(doc, page, glue, tracks.wayOf(line).at(-i)!, line),
  );
  const { all } = waysOf(doc, page, line, ends[0]!, ends[1]!, false);
  const { spread } = meetings.othersOf(line);
  const [from, to] = [all.map(way => way.from), all.map(way => way.to)];
  return way => {
    const [before, end] = way.slice(-2) as [Point, Point];
    const isBetween = spread !== undefined && Math.abs(before[spread] - end[spread]) > 1e-6;
    return placeCost(from, way[0]!, way[1]!) + placeCost(to, end, before) + (isBetween ? PRICES.between : 0);
  };
}

/** What the places cost that lie on the side of a shape by which a way leaves it, and that it leaves beside them. */
function placeCost(places: readonly Place[], p: Point, next: Point): number {
  const out = axisDir({ x: next.x - p.x, y: next.y - p.y });
  const costs = places.flatMap(({ port: { dir }, cost }) =>
    dir && axisDir(dir).x === out.x && axisDir(dir).y === out.y ? cost : [],
  );
  const isOff = places.every(({ port }) => pointDistance(port.p, p) > 1e-6);
  return (costs.length > 0 ? Math.min(...costs) : 0) + (isOff ? PRICES.offPlace : 0);
}
