import { rectInside } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { fittedContainer } from '../pages/fit-container.ts';
import type { Page } from '../types/index.ts';
import { plain } from '../update.ts';

/**
 * Has a lane of a draft page hold its steps where it would grow by itself later, or where one is larger than the lane. Its
 * chart makes room for it, as it does when the user makes a lane broader.
 */
export function broadenLane(page: Page, id: string): void {
  const now = plain(page);
  const lane = now.shapes[id]!;
  const { members, autoResize = 'none' } = lane.cont!;
  const box = shapeBounds(now, lane);
  const isHeld = (member: string) =>
    !now.shapes[member] || rectInside(shapeBounds(now, now.shapes[member]!), box, 1e-6);
  if (autoResize === 'none' && members.every(isHeld)) return;
  const fitted = fittedContainer(now, lane, { grows: true });
  if (fitted) Object.assign(page.shapes[id]!, fitted);
}
