import { keyHooks, placeName } from '../core/registries/canvas.ts';
import { store } from '../core/store/store.ts';
import type { Page, Point, Shape } from '../core/types/index.ts';
import { say } from '../ui/say.ts';

const WAYS: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

let presses = 0;

/**
 * Lets the arrow keys move selected shapes of a kind from one place of theirs to the next: a step of the grid would seldom
 * lead there. `itemOf` gives what a shape shows, if it is of that kind, and `step` moves that on a draft page. What a held
 * key does is undone at once.
 */
export function stepsByArrows(
  itemOf: (shape: Shape) => Shape | undefined,
  step: (page: Page, item: Shape, way: Point) => void,
): void {
  keyHooks.push(event => {
    const way = Object.hasOwn(WAYS, event.key) ? WAYS[event.key] : undefined;
    const items = way ? store.selShapes.map(itemOf) : [];
    if (!way || items.length === 0 || items.includes(undefined)) return false;
    const ids = new Set(items.map(item => item!.id));
    if (!event.repeat) presses++;
    store.exec(
      'Move',
      (_, page) => {
        for (const id of ids) step(page, page.shapes[id]!, way);
      },
      { merge: `places ${presses}` },
    );
    // Beside the pointer it would be seen.
    const place = placeName(store.docPage, store.docPage.shapes[items[0]!.id]);
    if (place) say(place);
    return true;
  });
}
