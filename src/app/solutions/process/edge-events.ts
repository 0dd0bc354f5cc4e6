import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { shapeBounds, wayIntoFrame } from '../../core/model/frame.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { companionRules } from '../../core/pages/move.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { original } from '../../core/update.ts';
import { pageNow } from '../page-now.ts';

const ACTIVITY = /^bpmn\.(?:task|collapsedSub|expandedSub)$/;
const events = idsOfKind(({ master = '' }) => /^bpmn\.(?:intermediate|timer|messageEvent)$/.test(master));

/** Inches between the middle of an event and the edge that it stands on. */
const NEAR = 0.1;

const isOnEdge = (box: Rect, p: Point) => pointInRect(box, p, NEAR) && !pointInRect(box, p, -NEAR);

const PLACE = ['x', 'y', 'w', 'h', 'angle'] as const;
const hasMoved = (was: Shape, is: Shape) => PLACE.some(key => was[key] !== is[key]);

const middles = new WeakMap<Page['shapes'], { event: Shape; at: Point }[]>();

/** The events on the edge of an activity of a plain page. */
function eventsOn(page: Page, activity: Shape): Shape[] {
  let found = middles.get(page.shapes);
  if (!found) {
    found = events(page).map(id => {
      const event = page.shapes[id]!;
      return { event, at: centerOf(shapeBounds(page, event)) };
    });
    middles.set(page.shapes, found);
  }
  if (found.length === 0) return [];
  const box = shapeBounds(page, activity);
  return found.flatMap(({ event, at }) => (event.parent === activity.parent && isOnEdge(box, at) ? event : []));
}

/** Copies of an activity have its events, too. */
companionRules.push((draft, { id, master = '' }) => {
  const page = original(draft);
  const activity = ACTIVITY.test(master) && page.shapes[id];
  return activity ? eventsOn(page, activity).map(event => event.id) : [];
});

/** Events on the edge of an activity go where it goes, unless the edit moved them itself. */
recalcHooks.add((_doc, before, page, changed, base) => {
  if (!before || events(before).length === 0) return;
  const activities = [...changed].filter(id => ACTIVITY.test(before.shapes[id]?.master ?? '') && base.shapes[id]);
  if (activities.length === 0) return;
  const now = pageNow(base, page, changed);
  for (const id of activities) {
    const [old, activity] = [before.shapes[id]!, now.shapes[id]!];
    if (!hasMoved(old, activity)) continue;
    const [was, is] = [shapeBounds(before, old), shapeBounds(now, activity)];
    for (const shape of eventsOn(before, old)) {
      const event = shape.id;
      if (changed.has(event) || !base.shapes[event]) continue;
      const p = centerOf(shapeBounds(before, shape));
      const to = { x: is.x + ((p.x - was.x) / (was.w || 1)) * is.w, y: is.y + ((p.y - was.y) / (was.h || 1)) * is.h };
      const by = wayIntoFrame(now, shape, { x: to.x - p.x, y: to.y - p.y });
      if (Math.abs(by.x) + Math.abs(by.y) < 1e-9) continue;
      const draft = page.shapes[event]!;
      draft.x += by.x;
      draft.y += by.y;
      if (shape.memberOf === old.memberOf && old.memberOf !== activity.memberOf) {
        setContainer(page, event, activity.memberOf);
      }
      changed.add(event);
    }
  }
});
