import type { RouteResult } from '../routing/route.ts';
import type { Shape } from '../types/index.ts';
import type { Tracks, Way } from './tracks.ts';
import type { WorkPage } from './work-page.ts';

/** With more lines than this none is routed again, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
/** How bad it is to cross a line, when it is 1 to hide its text and more to be taken for it. */
const CROSSED = 0.5;

/**
 * Routes those of some lines again that cross others or are taken for them: the first ones were laid when there was nothing
 * in their way yet. A line takes the new way if that is better.
 */
export function uncross(
  work: WorkPage,
  tracks: Tracks,
  ids: readonly string[],
  route: (line: Shape) => RouteResult | null,
  put: (line: Shape, result: RouteResult) => void,
): void {
  if (ids.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return;
  const faultsOf = (line: Shape, way: Way) =>
    tracks.misread(line, way).reduce((sum, leg) => sum + leg, 0) + CROSSED * tracks.crossed(line, way);
  for (const id of ids) {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    const faults = faultsOf(line, way);
    if (faults === 0) continue;
    const result = route(line);
    if (result && faultsOf(line, tracks.wayOf(line)) < faults) put(line, result);
    else tracks.take(line, way);
  }
}
