import { isSelectable } from '../../core/pages/touch.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isUpsideDown } from '../place-in.ts';

/** How tall a milestone is that was never given a place. */
export const USUAL_H = 1;

/** Whether a marker of a page may be given another height, and stand at another one. */
export const mayMove = (page: Page, marker: Shape): boolean =>
  isSelectable(page, marker) && !marker.prot?.y && !marker.prot?.height;

/** Whether a milestone stands where it was put by itself, so that it may make room for others. */
export function mayMakeRoom(page: Page, timeline: Shape, { id }: Shape): boolean {
  const marker = page.shapes[id];
  if (marker?.sol?.kind !== 'milestone' || marker.sol.tl !== timeline.id || !mayMove(page, marker)) return false;
  const { h, headDown } = marker.sol.found ?? { h: USUAL_H, headDown: false };
  return marker.h === h && isUpsideDown(page, timeline, marker) === headDown;
}
