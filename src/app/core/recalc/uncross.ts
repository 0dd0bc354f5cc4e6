import type { RouteResult } from '../routing/route.ts';
import type { Shape } from '../types/index.ts';
import type { Tracks, Way } from './tracks.ts';
import type { WorkPage } from './work-page.ts';

/** With more lines than this none is routed again. */
const MAX_LINES = 150;

/**
 * Routes those of some lines again that cross others: the first ones were laid when there was nothing to cross yet. A line
 * takes the new way if it crosses fewer and isn't taken for another.
 */
export function uncross(
  work: WorkPage,
  tracks: Tracks,
  ids: readonly string[],
  route: (line: Shape) => RouteResult | null,
  put: (line: Shape, result: RouteResult) => void,
): void {
  if (ids.length > MAX_LINES) return;
  const misread = (line: Shape, way: Way) => tracks.misread(line, way).reduce((sum, leg) => sum + leg, 0);
  for (const id of ids) {
    const line = work.get(id)!;
    const was = tracks.wayOf(line);
    const crossed = tracks.crossed(line, was);
    if (crossed === 0) continue;
    const confusion = misread(line, was);
    const result = route(line);
    const is = tracks.wayOf(line);
    if (result && tracks.crossed(line, is) < crossed && misread(line, is) <= confusion) put(line, result);
    else tracks.take(line, was);
  }
}
