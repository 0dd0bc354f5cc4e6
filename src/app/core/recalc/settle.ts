import { resizeContainers } from './containers.ts';
import { followGlue, followTargets } from './followers.ts';
import { restackLists } from './lists.ts';
import { fitOneDShapes } from './one-d.ts';
import { rerouteConnectors } from './reroute.ts';
import { fitTextHeights } from './text-height.ts';
import type { WorkPage } from './work-page.ts';

/** A container that grows within a list moves what lies behind it, so that the list's own container may grow too. */
const MAX_PASSES = 4;

/** Brings everything on a page into place that follows from its changed shapes. */
export function settlePage(work: WorkPage): void {
  const { index } = work;
  fitTextHeights(work);
  followTargets(work, index.of('callouts'));
  restackLists(work, index.of('lists'));
  followGlue(work, index.of('followers'));
  fitOneDShapes(work, index.of('oneD'));
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const isResized = resizeContainers(work, index.of('containers'));
    const isMoved = restackLists(work, index.of('lists'));
    if (!isResized && !isMoved) break;
  }
  rerouteConnectors(work);
}
