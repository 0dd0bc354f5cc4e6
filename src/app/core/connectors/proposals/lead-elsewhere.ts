import { isEqual } from '../../equal.ts';
import { pointDistance } from '../../geometry/rect.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isLaid } from '../reading/akin.ts';
import { otherAnswers } from '../reading/answers.ts';
import { pricesOf } from '../reading/judge.ts';
import type { Way } from '../reading/legs.ts';
import { routeCost } from '../route/ortho.ts';
import { axisDir } from '../route/port.ts';
import { PRICES } from '../route/prices.ts';
import type { RouteResult } from '../route/route.ts';
import { newlyMeant } from './hung-lines.ts';

/** Inches that a line runs straight before it turns or ends, at least: there are arrowheads, and smaller steps look like slips. */
const LEAST_LEG = 0.15;

/** Whether a line takes another place at its begin, and at its end. */
const OTHER_PLACES = [
  [true, true],
  [true, false],
  [false, true],
] as const;

/**
 * Lets those of some connectors that cross others or are taken for them leave their shapes by other sides, where a reader
 * would rather follow them then. What runs straight, or as a layout has just meant it to, stays. Each answer of a decision
 * keeps a side of its own. Gives those that run elsewhere now.
 */
export function leadElsewhere(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks, meetings, shown } = router;
  const isTroubled = (line: Shape, way: Way) => tracks.crossed(line, way) + tracks.faults(line, way) > 0;
  return ids.filter(id => {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    if (way.length < 3 || !isTroubled(line, way) || newlyMeant(work, line)) return false;
    if (shown.isResting(id, 'elsewhere')) return false;
    const priceOf = pricesOf(router, line);
    const price = priceOf(way);
    const answered = otherAnswers(work, line).length > 0 ? endsBeside(router, line) : [];
    const hasOwnSide = (other: Way) => !answered.some(({ side }) => isEqual(side, sideOf(other)));
    const { begin, end } = meetings.opposite(id);
    const isWorth = (other: Way) => routeCost(other) + PRICES.crossing * tracks.crossed(line, other) < price;
    let best: { result: RouteResult; way: Way; price: number } | undefined;
    // While something is dragged, there is no time to try each end by itself.
    for (const [atBegin, atEnd] of work.isGoingOn ? OTHER_PLACES.slice(0, 1) : OTHER_PLACES) {
      const taken = {
        begin: [...begin, ...answered.map(({ p }) => p), ...(atBegin ? [way[0]!] : [])],
        end: atEnd ? [...end, way.at(-1)!] : end,
      };
      const result = router.route(line, taken, isWorth);
      const found = tracks.wayOf(line);
      const hasRoom = found.slice(1).every((p, i) => pointDistance(found[i]!, p) >= LEAST_LEG);
      const cost = result !== null && hasRoom && hasOwnSide(found) ? priceOf(found) : Infinity;
      if (cost < (best?.price ?? price) - 1e-6) best = { result: result!, way: found, price: cost };
      tracks.take(line, way);
    }
    if (best) {
      tracks.take(line, best.way);
      router.put(line, best.result);
      return true;
    }
    if (!work.isGoingOn && takeTurns(router, line, ids)) return true;
    shown.rest(id, 'elsewhere');
    return false;
  });
}

/** The direction in which a way leaves. */
const sideOf = ([from, next]: Way): Point => axisDir({ x: next!.x - from!.x, y: next!.y - from!.y });

/** Where other lines leave or reach the shape at which a line begins. */
function endsBeside({ work, tracks }: LineRouter, line: Shape): { p: Point; side: Point }[] {
  const from = line.conn!.begin!.shape;
  return (work.index.glued.get(from) ?? []).flatMap(id => {
    const other = work.get(id);
    if (!other?.conn || id === line.id) return [];
    const way = tracks.wayOf(other);
    const ways = [other.conn.begin?.shape === from ? way : [], other.conn.end?.shape === from ? way.toReversed() : []];
    return ways.flatMap(way => (way.length > 1 ? { p: way[0]!, side: sideOf(way) } : []));
  });
}

/**
 * Where a line crosses another one at a shape of both, that one may have taken the better place there: this one is led first
 * then, if that is better for the two.
 */
function takeTurns(router: LineRouter, line: Shape, ids: readonly string[]): boolean {
  const { work, tracks } = router;
  const ends = ({ conn }: Shape) => [conn!.begin?.shape, conn!.end?.shape].flatMap(id => id ?? []);
  const way = tracks.wayOf(line);
  for (const id of tracks.crossedLines(line)) {
    const other = work.get(id)!;
    if (!ids.includes(id) || !isLaid(other) || !ends(other).some(shape => ends(line).includes(shape))) continue;
    const theirs = tracks.wayOf(other);
    const [priceOf, theirPrice] = [pricesOf(router, line), pricesOf(router, other)];
    const price = () => priceOf(tracks.wayOf(line)) + theirPrice(tracks.wayOf(other));
    const before = price();
    tracks.release(other);
    const [first, second] = [router.route(line), router.route(other)];
    if (first && second && price() < before - 1e-6) {
      router.put(line, first);
      router.put(other, second);
      return true;
    }
    tracks.take(line, way);
    tracks.take(other, theirs);
  }
  return false;
}
