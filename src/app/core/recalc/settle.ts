import { leadBranches } from '../connectors/branches.ts';
import { freeLabels } from '../connectors/labels/free-labels.ts';
import { rerouteConnectors } from '../connectors/reroute.ts';
import type { WorkPage } from '../model/work-page.ts';
import { keepPointing } from './callout-tips.ts';
import { resizeContainers } from './containers.ts';
import { changedFollowers, followGlue, followTargets } from './followers.ts';
import { restackLists } from './lists.ts';
import { fitOneDShapes } from './one-d.ts';
import { fitTextHeights } from './text-height.ts';

/** A container that grows within a list moves what lies behind it, so that the list's own container may grow too. */
const MAX_PASSES = 4;

/** Brings everything on a page into place that follows from its changed shapes. */
export function settlePage(work: WorkPage): void {
  const { index } = work;
  const ledByTarget = new Set<string>();
  fitTextHeights(work);
  followTargets(work, index.of('callouts'), ledByTarget);
  restackLists(work, index.of('lists'));
  const ledByGlue = changedFollowers(work, index.of('followers'));
  followGlue(work, index.of('followers'), ledByGlue);
  fitOneDShapes(work, index.of('oneD'));
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const isMoved = [
      resizeContainers(work, index.of('containers')),
      restackLists(work, index.of('lists')),
      followTargets(work, index.of('callouts'), ledByTarget),
      followGlue(work, index.of('followers'), ledByGlue),
    ];
    if (!isMoved.includes(true)) break;
  }
  keepPointing(work, index.of('callouts'));
  leadBranches(work);
  rerouteConnectors(work);
  freeLabels(work);
}
