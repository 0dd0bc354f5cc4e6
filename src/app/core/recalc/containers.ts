/*
 * Fits containers round their members from the innermost outwards, so that an outer one is
 * measured against inner ones that already have their new size. Each resize stretches the members
 * by the same factors and then moves events on the container's edge to the matching place on the
 * new outline. All steps read and write one shared WorkPage, so records are fetched anew after a
 * step that may have replaced them.
 */
import { centerOf } from '../geometry/rect.ts';
import { wayIntoFrame } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { fittedContainer } from '../pages/fit-container.ts';
import { besideOf } from '../pages/seen-box.ts';
import { alongEdge, innerEvents, standsOnEdge } from '../process/edge-events.ts';
import type { Rect, Shape } from '../types/index.ts';

/** Makes containers that follow their members enclose them, the inner ones first. Says whether one was resized. */
export function resizeContainers(work: WorkPage, containers: readonly string[]): boolean {
  let isResized = false;
  const done = new Set<string>();
  const resize = (id: string) => {
    if (done.has(id)) return;
    // Noted before its members are visited: a container that several lists name is handled once,
    // and two that hold each other can't recurse for ever.
    done.add(id);
    const { members, autoResize } = work.get(id)!.cont!;
    for (const member of members) if (work.get(member)?.cont) resize(member);
    const container = work.get(id)!;
    if (members.length === 0 || (autoResize !== 'expand' && autoResize !== 'fit')) return;
    if (!work.changed.has(id) && !members.some(member => work.changed.has(member))) return;
    if (isTurned(work, container)) return;
    const fields = fittedContainer(work.page, container, {
      grows: autoResize === 'expand',
      before: work.before,
      beside: member => besideOf(work.doc, work.page, member),
    });
    if (!fields) return;
    // From 2 to 3 wide gives a factor of 1.5; a size of 0 counts as 1, which keeps the factor
    // finite.
    work.stretchMembers(container, fields.w! / (container.w || 1), fields.h! / (container.h || 1));
    // Collected before the change below, while the events still stand on the outline that they are
    // tested against.
    const events = innerEvents(work.page).filter(event => isOnEdgeOf(work, event, container));
    const was = work.bounds(container);
    const is = work.bounds(work.change(id, fields));
    for (const event of events) keepOnEdge(work, event, was, is);
    isResized = true;
  };
  containers.forEach(resize);
  return isResized;
}

const isOnEdgeOf = (work: WorkPage, id: string, activity: Shape): boolean => {
  const event = work.get(id);
  if (!event || event.parent !== activity.parent || event.memberOf === activity.id) return false;
  return standsOnEdge(work.page, event, centerOf(work.bounds(event)), activity);
};

/** Events on the edge of an activity stay there when it grows. */
function keepOnEdge(work: WorkPage, id: string, was: Rect, is: Rect): void {
  const event = work.get(id)!;
  const from = centerOf(work.bounds(event));
  const to = alongEdge(from, was, is);
  // The way is measured on the page, but x and y count in the frame of the event's parent.
  const by = wayIntoFrame(work.page, event, { x: to.x - from.x, y: to.y - from.y });
  if (Math.abs(by.x) + Math.abs(by.y) > 1e-9) work.change(id, { x: event.x + by.x, y: event.y + by.y });
}

/** Whether a shape or a group around it is turned. */
const isTurned = (work: WorkPage, { angle, parent }: Shape): boolean => {
  const group = parent === undefined ? undefined : work.get(parent);
  return Boolean(angle) || (group !== undefined && isTurned(work, group));
};
