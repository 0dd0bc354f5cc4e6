import { centerOf, pointInRect } from '../geometry/rect.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { masterIdOf } from './steps.ts';

/** Whether events can stand on the edge of a shape. */
export const isActivity = (shape: Shape | undefined): boolean =>
  shape !== undefined && /^bpmn\.(?:task|collapsedSub|expandedSub)$/.test(masterIdOf(shape));

/** The events of a page that can stand on an edge. */
export const innerEvents = idsOfKind(({ master = '' }) => /^bpmn\.(?:intermediate|timer|messageEvent)$/.test(master));

/** Inches between the middle of an event and the edge that it stands on. */
const NEAR = 0.1;

const isOnEdge = (box: Rect, p: Point) => pointInRect(box, p, NEAR) && !pointInRect(box, p, -NEAR);

const middles = new WeakMap<Page['shapes'], { event: Shape; at: Point }[]>();

/** The events on the edge of an activity of a plain page. */
export function edgeEvents(page: Page, activity: Shape): Shape[] {
  let found = middles.get(page.shapes);
  if (!found) {
    found = innerEvents(page).map(id => {
      const event = page.shapes[id]!;
      return { event, at: centerOf(shapeBounds(page, event)) };
    });
    middles.set(page.shapes, found);
  }
  if (found.length === 0) return [];
  const box = shapeBounds(page, activity);
  return found.flatMap(({ event, at }) => (event.parent === activity.parent && isOnEdge(box, at) ? event : []));
}
