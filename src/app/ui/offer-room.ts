import { rectInside, rectsIntersect } from '../core/geometry/rect.ts';
import { keptBounds } from '../core/model/bounds.ts';
import { takesPart } from '../core/model/layers.ts';
import { SAME_LENGTH } from '../core/model/paper.ts';
import { isScenery } from '../core/model/scenery.ts';
import { boxAround, movePageContents, setPageBox, wayOntoSheet } from '../core/pages/auto-size.ts';
import { store } from '../core/store/store.ts';
import type { Page, Rect } from '../core/types/index.ts';
import { fitPage } from '../core/view/viewport.ts';
import { runsForDrawing } from './commands.ts';
import { ask } from './message.ts';

const boxOf = ({ w, h }: Page): Rect => ({ x: 0, y: 0, w, h });

/** The shapes that lay on a page, in part at least: what was put aside stays there. */
const drawnOn = (page: Page): string[] =>
  page.root.filter(id => {
    const shape = page.shapes[id];
    if (!shape || isScenery(shape) || !takesPart(page, shape)) return false;
    return rectsIntersect(keptBounds(page, shape), boxOf(page));
  });

/**
 * Tells the user when the current page, of a fixed size, has become too small for what lay on it before, and offers to move
 * the drawing or to add sheets.
 */
export async function offerRoom(before: Page): Promise<void> {
  const page = store.docPage;
  if (page.id !== before.id || page.autoSize || (page.w === before.w && page.h === before.h)) return;
  const ids = drawnOn(before);
  const isWhole = (on: Page) => (id: string) => {
    const shape = on.shapes[id];
    return !shape || rectInside(keptBounds(on, shape), boxOf(on), SAME_LENGTH);
  };
  const lost = ids.filter(id => isWhole(before)(id) && !isWhole(page)(id)).length;
  if (lost === 0 || runsForDrawing()) return;
  const way = wayOntoSheet(store.doc, page, ids, page);
  const choices = [...(way ? ['Move the Drawing'] : []), 'Add Sheets', 'Leave It'];
  const message = 'The page is too small for its drawing now.';
  const answer = await ask(message, 'What lies beside the page is neither printed nor exported.', choices);
  if (store.docPage !== page) return;
  if (choices[answer] === 'Add Sheets') {
    const box = boxAround(store.doc, page, ids);
    if (box) store.exec('Add Sheets', (_, draft) => void setPageBox(draft, box));
  } else if (way && answer === 0) {
    const moving = page.root.filter(id => !page.shapes[id]?.sol?.background);
    store.exec('Move the Drawing', (_, draft) => movePageContents(draft, moving, way.x, way.y));
  } else return;
  fitPage();
}
