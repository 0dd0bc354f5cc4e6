import { boundsOfIds } from '../../core/model/bounds.ts';
import { fitRules } from '../../core/registries/rules.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { axesOf, frameLanes, isFrame, isLane } from './chart.ts';
import { isPool, lanesOf } from './pool-lanes.ts';

function contentsOf(page: Page, lanes: readonly Shape[]): Rect | null {
  const held = lanes.flatMap(({ cont }) => cont!.members);
  return boundsOfIds(
    page,
    held.filter(id => page.shapes[id]?.kind !== 'line'),
  );
}

/** The lanes of a chart are equally long: the one that is fitted leaves room for the steps of all. */
fitRules.push((page, lane) => {
  const home = page.shapes[lane.memberOf ?? ''];
  if (!isLane(lane) || !home) return null;
  const lanes = isFrame(home) ? frameLanes(page, home) : isPool(home) ? lanesOf(page, home) : [];
  const [own, all] = [contentsOf(page, [lane]), contentsOf(page, lanes)];
  const { along, length } = axesOf(home);
  return own && all && { ...own, [along]: all[along], [length]: all[length] };
});
