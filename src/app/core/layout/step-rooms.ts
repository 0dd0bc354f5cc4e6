import { clamp, rectInside } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { moveFreely } from '../pages/move.ts';
import type { Page, Rect, Shape } from '../types/index.ts';
import { original, plain } from '../update.ts';
import { laneOf } from './levels.ts';
import { phasesOfChart } from './place-phases.ts';

/** The lane and the phase that a step stands in, as far as they hold all of it. */
export function stepRooms(page: Page, step: Shape): Rect[] {
  const lane = laneOf(page, step);
  if (!lane) return [];
  const chart = page.shapes[lane.memberOf ?? ''];
  const box = shapeBounds(page, step);
  return [lane, ...(chart ? phasesOfChart(page, chart) : [])]
    .map(room => shapeBounds(page, room))
    .filter(room => rectInside(box, room));
}

/** Steps of a draft page that are put in order go no further than to the edge of their lane and their phase. */
export function keepInRooms(page: Page, ids: readonly string[]): void {
  const before = original(page);
  const now = plain(page);
  for (const id of ids) {
    const [was, step] = [before.shapes[id], now.shapes[id]];
    if (!was || !step) continue;
    const box = shapeBounds(now, step);
    const to = stepRooms(before, was).reduce(
      ({ x, y, ...size }, room) => ({
        ...size,
        x: clamp(x, room.x, room.x + room.w - box.w),
        y: clamp(y, room.y, room.y + room.h - box.h),
      }),
      box,
    );
    moveFreely(page, [id], to.x - box.x, to.y - box.y);
  }
}
