import { pointDistance } from '../geometry/rect.ts';
import { routeCost } from '../routing/ortho.ts';
import { PRICES } from '../routing/prices.ts';
import type { RouteResult } from '../routing/route.ts';
import type { Shape } from '../types/index.ts';
import { otherAnswers } from './answers.ts';
import { newlyMeant } from './hung-lines.ts';
import { pricesOf } from './judge.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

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
 * would rather follow them then. What runs straight, or as a layout has just meant it to, stays, and so do the answers of a
 * decision, which have sides of their own. Gives those that run elsewhere now.
 */
export function leadElsewhere(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks, meetings, shown } = router;
  const isTroubled = (line: Shape, way: Way) => tracks.crossed(line, way) + tracks.faults(line, way) > 0;
  return ids.filter(id => {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    if (way.length < 3 || !isTroubled(line, way) || newlyMeant(work, line)) return false;
    if (otherAnswers(work, line).length > 0 || shown.isResting(id, 'elsewhere')) return false;
    const priceOf = pricesOf(router, line);
    const price = priceOf(way);
    const { begin, end } = meetings.opposite(id);
    const isWorth = (other: Way) => routeCost(other) + PRICES.crossing * tracks.crossed(line, other) < price;
    // While something is dragged, there is no time to spare every crossing.
    const isThorough = !work.isGoingOn || tracks.faults(line, way) > 0;
    let best: { result: RouteResult; way: Way; price: number } | undefined;
    for (const [atBegin, atEnd] of isThorough ? OTHER_PLACES : OTHER_PLACES.slice(0, 1)) {
      const taken = { begin: atBegin ? [...begin, way[0]!] : begin, end: atEnd ? [...end, way.at(-1)!] : end };
      const result = router.route(line, taken, isWorth);
      const found = tracks.wayOf(line);
      const hasRoom = found.slice(1).every((p, i) => pointDistance(found[i]!, p) >= LEAST_LEG);
      const cost = result !== null && hasRoom ? priceOf(found) : Infinity;
      if (cost < (best?.price ?? price) - 1e-6) best = { result: result!, way: found, price: cost };
      tracks.take(line, way);
    }
    if (best) {
      tracks.take(line, best.way);
      router.put(line, best.result);
      return true;
    }
    shown.rest(id, 'elsewhere');
    return false;
  });
}
