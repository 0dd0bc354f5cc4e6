import type { Shape } from '../types/index.ts';
import { isHeld } from './akin.ts';
import { followMeant } from './follow-meant.ts';
import { keepClear } from './keep-clear.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** With more lines than this none is routed again, while something is dragged and else. */
const [MAX_DRAGGED, MAX_LINES] = [12, 150];
/** How bad it is to cross a line, when it is 1 to hide its text and more to be taken for it; between pins or rows it is less. */
const [CROSSED, CROSSED_HELD] = [0.5, 0.05];

/**
 * Routes those of some lines again that cross others or are taken for them: the first ones were laid when there was nothing
 * in their way yet. A line takes the new way if that is better.
 */
export function uncross(router: LineRouter, ids: readonly string[]): void {
  const { work, tracks } = router;
  if (ids.length > (work.isGoingOn ? MAX_DRAGGED : MAX_LINES)) return;
  const faultsOf = (line: Shape, way: Way) =>
    tracks.faults(line, way) + (isHeld(line) ? CROSSED_HELD : CROSSED) * tracks.crossed(line, way);
  for (const id of ids) {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    const faults = faultsOf(line, way);
    if (faults === 0) continue;
    const result = router.route(line);
    if (result && faultsOf(line, tracks.wayOf(line)) < faults) router.put(line, result);
    else tracks.take(line, way);
  }
  keepClear(router, ids);
  followMeant(router, ids);
}
