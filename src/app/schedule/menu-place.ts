import { rightClicks } from '../core/registries/canvas.ts';
import type { Point } from '../core/types/index.ts';
import { toPage } from '../core/view/viewport.ts';

let place: Point | undefined;

rightClicks.push((event, _hit, at) => {
  place = event.button < 0 ? undefined : toPage(at);
});

/** The page point on which the menu was opened whose entry runs now; nothing when a key opened it. */
export const menuPlace = (): Point | undefined => place;
