import type { Page, Shape } from '../types/index.ts';
import { resizeContainers } from './containers.ts';
import { followGlue, followTargets } from './followers.ts';
import { restackLists } from './lists.ts';
import { fitOneDShapes } from './one-d.ts';
import { rerouteConnectors } from './reroute.ts';
import { fitTextHeights } from './text-height.ts';
import type { WorkPage } from './work-page.ts';

/** Brings everything on a page into place that follows from its changed shapes. */
export function settlePage(work: WorkPage, before: Page | undefined): void {
  const kinds = sortedOut(work.page.shapes);
  fitTextHeights(work);
  if (before) followTargets(work, before, kinds.callouts);
  restackLists(work, kinds.lists);
  followGlue(work, kinds.followers);
  fitOneDShapes(work, before, kinds.oneD);
  resizeContainers(work, kinds.containers);
  rerouteConnectors(work, kinds.connectors);
}

/** The ids of the shapes that a step looks at, in the page's order. */
function sortedOut(shapes: Record<string, Shape>) {
  const kinds = {
    callouts: [] as string[],
    lists: [] as string[],
    followers: [] as string[],
    oneD: [] as string[],
    containers: [] as string[],
    connectors: [] as string[],
  };
  for (const id in shapes) {
    const { kind, conn, callout, glue2d, oneD, cont } = shapes[id]!;
    if (conn && kind === 'line') kinds.connectors.push(id);
    if (callout?.target) kinds.callouts.push(id);
    if (glue2d) kinds.followers.push(id);
    if (oneD) kinds.oneD.push(id);
    if (!cont) continue;
    kinds.containers.push(id);
    if (cont.kind === 'list') kinds.lists.push(id);
  }
  return kinds;
}
