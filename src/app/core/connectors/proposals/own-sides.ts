import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isHeld, isLaid } from '../reading/akin.ts';
import type { Way } from '../reading/legs.ts';
import { routeCost } from '../route/ortho.ts';
import type { RouteResult } from '../route/route.ts';

/** What a way may cost more that leaves a side to another line: a bend, and a little length. */
const MAX_MORE = 0.6;
/** A way with more points is hard to follow. */
const MAX_POINTS = 6;

interface Aside {
  line: Shape;
  way: Way;
  result: RouteResult;
  more: number;
}

/**
 * Where one line arrives at a shape right beside one that leaves it, the two read as one that goes in and out again. One of
 * them takes another side if that costs a bend at most, and nothing else. Gives the lines that run elsewhere now.
 */
export function takeOwnSides(router: LineRouter, ids: readonly string[]): string[] {
  const { work, meetings, tracks } = router;
  const moved = new Set<string>();
  for (const id of ids) {
    for (const other of meetings.besides(id, tracks.wayOf(work.get(id)!))) {
      const pair = [id, other].map(id => work.get(id)!);
      const [best] = pair.flatMap(line => wayAside(router, line) ?? []).sort((a, b) => a.more - b.more);
      if (!best) continue;
      tracks.take(best.line, best.way);
      router.put(best.line, best.result);
      moved.add(best.line.id);
      // The other one had made room for it.
      const left = work.get(best.line.id === id ? other : id)!;
      const straightened = wayAside(router, left);
      if (straightened && straightened.more <= 1e-6) {
        tracks.take(left, straightened.way);
        router.put(left, straightened.result);
        moved.add(left.id);
      }
      if (best.line.id === id) break;
    }
  }
  return [...moved];
}

/** The way of a line that shares no side with one that runs the other way. */
function wayAside(router: LineRouter, line: Shape): Aside | undefined {
  const { work, tracks, meetings } = router;
  if (!isLaid(line) || isHeld(line) || work.staysPut(line)) return undefined;
  const was = tracks.wayOf(line);
  const faults = (way: Way) => tracks.faults(line, way) + tracks.crossed(line, way);
  const least = faults(was);
  const result = router.route(line, meetings.opposite(line.id));
  const way = tracks.wayOf(line);
  const more = routeCost(way) - routeCost(was);
  const isBetter =
    result !== null &&
    more <= MAX_MORE &&
    way.length <= Math.max(MAX_POINTS, was.length) &&
    faults(way) <= least + 1e-6 &&
    (!tracks.strikesOwn(line, way) || tracks.strikesOwn(line, was)) &&
    meetings.besides(line.id, way).length === 0;
  tracks.take(line, was);
  return isBetter ? { line, way, result, more } : undefined;
}
