import type { Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isHeld, isLaid } from '../reading/akin.ts';
import type { Way } from '../reading/legs.ts';

/**
 * How bad it is to cross a line, when it is 1 to hide its text and more to be taken for it; between pins or rows it is less.
 * Sides and bends don't count here: while the others have yet to find better ways, a side that is taken now may soon be free.
 */
const [CROSSED, CROSSED_HELD] = [0.5, 0.05];

/**
 * Routes those of some lines again that cross others or are taken for them: the first ones were laid when there was nothing
 * in their way yet. Gives those that run better now.
 */
export function uncross(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks } = router;
  const faultsOf = (line: Shape, way: Way) =>
    tracks.faults(line, way) + (isHeld(line) ? CROSSED_HELD : CROSSED) * tracks.crossed(line, way);
  return ids.filter(id => {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    const faults = faultsOf(line, way);
    const result = faults > 0 ? router.route(line) : null;
    const isBetter = result !== null && faultsOf(line, tracks.wayOf(line)) < faults;
    if (isBetter) router.put(line, result);
    else if (faults > 0) tracks.take(line, way);
    return isBetter;
  });
}

/** Lets others make way that run over the arrowheads, crow's feet and the like of some lines. Gives those that do. */
export function keepOffMarks(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks, isThorough } = router;
  if (!isThorough) return [];
  const over = new Set(ids.flatMap(id => tracks.runningOver(work.get(id)!)));
  return uncross(
    router,
    [...over].filter(id => !ids.includes(id) && isLaid(work.get(id)!) && !work.staysPut(work.get(id)!)),
  );
}
