import { centerOf, pointInRect } from '../geometry/rect.ts';
import { idsOfKind } from '../model/found-on-page.ts';
import { shapeBounds } from '../model/frame.ts';
import type { Page, Point, Rect, Shape } from '../types/index.ts';
import { masterIdOf } from './steps.ts';

/** Whether events can stand on the edge of a shape. */
export const isActivity = (shape: Shape | undefined): boolean =>
  shape !== undefined && /^bpmn\.(?:task|collapsedSub|expandedSub)$/.test(masterIdOf(shape));

const INNER = /^bpmn\.(?:intermediate|timer|messageEvent)$/;

/** The events of a page that can stand on an edge. */
export const innerEvents = idsOfKind(({ master = '' }) => INNER.test(master));

/** Inches between the middle of an event and the edge that it stands on. */
const NEAR = 0.1;

const isOnEdge = (box: Rect, p: Point) => pointInRect(box, p, NEAR) && !pointInRect(box, p, -NEAR);

/** Whether a shape whose middle is at a page point is an event on the edge of an activity. */
export const standsOnEdge = (page: Page, event: Shape, at: Point, activity: Shape): boolean =>
  INNER.test(masterIdOf(event)) && isActivity(activity) && isOnEdge(shapeBounds(page, activity), at);

const activities = idsOfKind(isActivity);

/** The activity on whose edge a shape stands when its middle is at a page point, if it is such an event. */
export function hostAt(page: Page, event: Shape, at: Point): Shape | undefined {
  if (!INNER.test(masterIdOf(event))) return undefined;
  const id = activities(page).find(id => standsOnEdge(page, event, at, page.shapes[id]!));
  return id === undefined ? undefined : page.shapes[id];
}

/** Where an event on the edge of an activity stands once that has another place or size. */
export const alongEdge = (p: Point, was: Rect, is: Rect): Point => ({
  x: is.x + ((p.x - was.x) / (was.w || 1)) * is.w,
  y: is.y + ((p.y - was.y) / (was.h || 1)) * is.h,
});

const openActivities = idsOfKind(shape => shape.cont !== undefined && isActivity(shape));

/** The activity that shows its steps, on whose edge an event of a plain page stands. */
export function openHost(page: Page, event: Shape | undefined): Shape | undefined {
  if (!event || !INNER.test(masterIdOf(event))) return undefined;
  const at = centerOf(shapeBounds(page, event));
  const id = openActivities(page).find(id => {
    const activity = page.shapes[id]!;
    return activity.parent === event.parent && isOnEdge(shapeBounds(page, activity), at);
  });
  return id === undefined ? undefined : page.shapes[id];
}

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
