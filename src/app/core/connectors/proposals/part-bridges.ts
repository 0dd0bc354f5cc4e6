import { pointDistance } from '../../geometry/rect.ts';
import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isLaid } from '../reading/akin.ts';
import { pricesOf } from '../reading/judge.ts';
import { axisAcross, type Way } from '../reading/legs.ts';
import { TRACK } from '../route/grid.ts';
import { PRICES } from '../route/prices.ts';
import { waysApart } from './part-shared.ts';

/** So many lines are looked at, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
const MAX_ASIDE = 10;
/** One line that makes way may meet the next one. */
const TURNS = 3;

/**
 * Lines that rightly share parts of their ways may also seem to join shapes that nobody joined: one of them turns elsewhere,
 * or takes another way altogether. Gives the lines that run elsewhere now.
 */
export function partBridges(router: LineRouter, ids: readonly string[]): string[] {
  const { work } = router;
  if (ids.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return [];
  const moved = new Set<string>();
  for (const id of ids) {
    for (let turn = 0; turn < TURNS; turn++) {
      const best = wayFromBridge(router, work.get(id)!, ids);
      if (!best) break;
      router.lay(best.line, best.way);
      moved.add(best.line.id);
    }
  }
  return [...moved];
}

/** The best other way for one of the lines with which a line seems to join shapes. */
function wayFromBridge(router: LineRouter, line: Shape, ids: readonly string[]) {
  const { work, tracks } = router;
  const joins = tracks.falseJoins(line, tracks.wayOf(line));
  if (joins.length === 0) return undefined;
  const lines = [...new Set(joins.flatMap(join => join.lines.map(course => course.line)))];
  let best: { line: Shape; way: Way; gain: number } | undefined;
  // A line that only turns at an unlucky place turns elsewhere.
  for (const propose of joins.every(join => join.isVague) ? [waysAside] : [waysAside, waysApart]) {
    for (const one of lines) {
      if (!isLaid(one) || work.staysPut(one)) continue;
      const was = tracks.wayOf(one);
      const priceOf = pricesOf(router, one);
      const price = priceOf(was) - (ids.includes(one.id) ? 0 : PRICES.elsewhere);
      const joined = tracks.falseJoins(one, was).length;
      for (const way of propose(router, one, new Set(lines.flatMap(({ id }) => (id === one.id ? [] : id))))) {
        if (tracks.falseJoins(one, way).length >= joined) continue;
        const gain = price - priceOf(way) - PRICES.offPlace * placesLeft(was, way);
        if (gain > (best?.gain ?? 0) + 1e-6) best = { line: one, way, gain };
      }
    }
    if (best) return best;
  }
  return undefined;
}

/** How many ends of a way have left their places. */
const placesLeft = (was: Way, way: Way): number =>
  [0, -1].filter(at => pointDistance(was.at(at)!, way.at(at)!) > 1e-6).length;

function waysAside({ tracks }: LineRouter, line: Shape): Way[] {
  const way = tracks.wayOf(line);
  const ways: Way[] = [];
  for (let i = 0; i < way.length - 1; i++) {
    const offs: number[] = [];
    if (i > 0 && i < way.length - 2) {
      const key = axisAcross(way, i);
      offs.push((way[i - 1]![key] + way[i + 2]![key]) / 2 - way[i]![key], ...tracks.gapsFor(line, way, i));
    }
    for (let by = 1; by <= MAX_ASIDE; by++) offs.push(-by * TRACK, by * TRACK);
    for (const by of offs) {
      const moved = tracks.freely(line, way, i, by);
      if (moved && moved !== way) ways.push(moved);
    }
  }
  return ways;
}
