import { centerOf } from '../../core/geometry/rect.ts';
import { shapeBounds, wayIntoFrame } from '../../core/model/frame.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { containerAt } from '../../core/pages/drop-target.ts';
import { alongEdge, edgeEvents, hostAt, innerEvents, isActivity } from '../../core/process/edge-events.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { companionRules, dependentRules, dropRules } from '../../core/registries/rules.ts';
import type { Shape } from '../../core/types/index.ts';
import { original, plain } from '../../core/update.ts';

const PLACE = ['x', 'y', 'w', 'h', 'angle'] as const;
const hasMoved = (was: Shape, is: Shape) => PLACE.some(key => was[key] !== is[key]);

/** What stands on the edge of an activity is beside the steps in it, and lies in what holds that. */
dropRules.push((page, container, shape, at) => {
  const host = hostAt(page, shape, at);
  if (!host) return undefined;
  const home = containerAt(page, centerOf(shapeBounds(page, host)), new Set([host.id]), host);
  return home === container ? undefined : false;
});

/** Copies of an activity have its events, too. */
companionRules.push((draft, { id }) => {
  const page = original(draft);
  const activity = page.shapes[id];
  return activity && isActivity(activity) ? edgeEvents(page, activity).map(event => event.id) : [];
});

/** An event on the edge of an activity interrupts that alone. */
dependentRules.push((page, shape) => (isActivity(shape) ? edgeEvents(page, shape).map(({ id }) => id) : []));

/** Events on the edge of an activity go where it goes, unless the edit moved them itself, and belong to the same lane. */
recalcHooks.add(edit => {
  const { before, page, changed, base, isGoingOn } = edit;
  if (!before || innerEvents(before).length === 0) return;
  const activities = [...changed].filter(id => isActivity(before.shapes[id]) && base.shapes[id]);
  const now = edit.now();
  for (const id of activities) {
    const [old, activity] = [before.shapes[id]!, now.shapes[id]!];
    if (!hasMoved(old, activity)) continue;
    const [was, is] = [shapeBounds(before, old), shapeBounds(now, activity)];
    for (const shape of edgeEvents(before, old)) {
      const event = shape.id;
      if (changed.has(event) || !base.shapes[event]) continue;
      const p = centerOf(shapeBounds(before, shape));
      const to = alongEdge(p, was, is);
      const by = wayIntoFrame(now, shape, { x: to.x - p.x, y: to.y - p.y });
      if (Math.abs(by.x) + Math.abs(by.y) < 1e-9) continue;
      const draft = page.shapes[event]!;
      draft.x += by.x;
      draft.y += by.y;
      changed.add(event);
    }
  }
  if (isGoingOn) return;
  const settled = plain(page);
  for (const id of innerEvents(settled)) {
    const event = settled.shapes[id]!;
    if (!changed.has(id) || event.parent !== undefined) continue;
    const host = hostAt(settled, event, centerOf(shapeBounds(settled, event)));
    if (host && host.parent === undefined && host.memberOf !== event.memberOf) setContainer(page, id, host.memberOf);
  }
});
