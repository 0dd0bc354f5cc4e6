import { pointDistance } from '../geometry/rect.ts';
import type { Shape } from '../types/index.ts';
import { newlyMeant } from './hung-lines.ts';
import { pricesOf } from './judge.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** With more lines than this none is led elsewhere, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
/** Inches that a line runs straight at its end, at least: there is an arrowhead. */
const LEAST_END = 0.15;

/**
 * Lets those of some connectors that cross others or are taken for them leave their shapes by other sides, where a reader
 * would rather follow them then. What runs straight, or as a layout
 * has just meant it to, stays. Gives those that run elsewhere now.
 */
export function leadElsewhere(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks, meetings } = router;
  if (ids.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return [];
  const isTroubled = (line: Shape, way: Way) => tracks.crossed(line, way) + tracks.faults(line, way) > 0;
  return ids.filter(id => {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    if (way.length < 3 || !isTroubled(line, way) || newlyMeant(work, line)) return false;
    const priceOf = pricesOf(router, line);
    const { begin, end } = meetings.opposite(id);
    const result = router.route(line, { begin: [...begin, way[0]!], end: [...end, way.at(-1)!] });
    const found = tracks.wayOf(line);
    const hasRoom = pointDistance(found.at(-2)!, found.at(-1)!) >= LEAST_END;
    const isBetter = result !== null && hasRoom && priceOf(found) < priceOf(way) - 1e-6;
    if (isBetter) router.put(line, result);
    else tracks.take(line, way);
    return isBetter;
  });
}
