import { keyHooks } from '../canvas/view/entry-points.ts';
import { store } from '../core/store/store.ts';
import type { Page, Point, Shape } from '../core/types/index.ts';

const WAYS: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

let presses = 0;

/**
 * Lets the arrow keys move selected shapes of a kind from one place of theirs to the next: a step of the grid would seldom
 * lead there. `step` moves one of them on a draft page. What a held key does is undone at once.
 */
export function stepsByArrows(
  is: (shape: Shape) => boolean,
  step: (page: Page, shape: Shape, way: Point) => void,
): void {
  keyHooks.push(event => {
    const way = Object.hasOwn(WAYS, event.key) ? WAYS[event.key] : undefined;
    const { selShapes } = store;
    if (!way || selShapes.length === 0 || !selShapes.every(is)) return false;
    if (!event.repeat) presses++;
    store.exec(
      'Move',
      (_, page) => {
        for (const shape of selShapes) step(page, shape, way);
      },
      { merge: `places ${presses}` },
    );
    return true;
  });
}
