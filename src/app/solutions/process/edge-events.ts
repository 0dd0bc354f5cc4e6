import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds, wayIntoFrame } from '../../core/model/frame.ts';
import { setContainer } from '../../core/pages/containers.ts';
import { idsOfKind } from '../../core/pages/found-on-page.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Point, Rect, Shape } from '../../core/types/index.ts';
import { pageNow } from '../page-now.ts';

const ACTIVITY = /^bpmn\.(?:task|collapsedSub|expandedSub)$/;
const events = idsOfKind(({ master = '' }) => /^bpmn\.(?:intermediate|timer|messageEvent)$/.test(master));

/** Inches between the middle of an event and the edge that it stands on. */
const NEAR = 0.1;

const isOnEdge = (box: Rect, p: Point) => pointInRect(box, p, NEAR) && !pointInRect(box, p, -NEAR);

const PLACE = ['x', 'y', 'w', 'h', 'angle'] as const;
const hasMoved = (was: Shape, is: Shape) => PLACE.some(key => was[key] !== is[key]);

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
    for (const event of events(before)) {
      const shape = before.shapes[event]!;
      if (changed.has(event) || !base.shapes[event] || shape.parent !== old.parent) continue;
      const p = centerOf(shapeBounds(before, shape));
      if (!isOnEdge(was, p)) continue;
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
