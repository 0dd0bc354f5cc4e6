import { rectsIntersect } from '../../core/geometry/rect.ts';
import { keptBounds } from '../../core/model/bounds.ts';
import { boxAround, setPageBox } from '../../core/pages/auto-size.ts';
import { store } from '../../core/store/store.ts';
import type { Page } from '../../core/types/index.ts';
import { runsForDrawing } from '../../ui/commands.ts';
import { ask } from '../../ui/message.ts';
import { countCutOff } from './drawn-areas.ts';

/** How many shapes are cut off at the edges of some pages. */
export const countOver = (pages: readonly Page[]): number => pages.reduce((sum, page) => sum + countCutOff(page), 0);

/** Says how many shapes are cut off at the edges of their pages. */
export const cutOffNote = (count: number): string =>
  count === 1
    ? '1 shape lies across the edge of its page and is cut off there.'
    : `${count} shapes lie across the edges of their pages and are cut off there.`;

/** Gives the pages at whose edges something is cut off the sheets that they lack. */
export function addSheets(pages: readonly Page[]): void {
  const ids = new Set(pages.filter(page => countCutOff(page) > 0).map(({ id }) => id));
  store.execDoc('Add Sheets', doc => {
    for (const page of store.doc.pages) {
      if (!ids.has(page.id)) continue;
      // What was put beside the page as a whole stays there.
      const sheet = { x: 0, y: 0, w: page.w, h: page.h };
      const isOn = (id: string) => page.shapes[id] && rectsIntersect(keptBounds(page, page.shapes[id]), sheet);
      const box = boxAround(store.doc, page, page.root.filter(isOn));
      if (box) setPageBox(doc.pages.find(({ id }) => id === page.id)!, box);
    }
  });
}

/**
 * Tells the user, before others get to see some pages, that shapes are cut off at their edges, and offers the sheets that these
 * lack. False when he wants to look after them first.
 */
export async function offerWholePages(pages: readonly Page[]): Promise<boolean> {
  const count = countOver(pages);
  if (count === 0 || runsForDrawing()) return true;
  const choices = ['Add Sheets', 'Leave It', 'Cancel'];
  const answer = choices[await ask('A part of the drawing would be missing.', cutOffNote(count), choices)];
  if (answer === 'Add Sheets') addSheets(pages);
  return answer !== 'Cancel';
}
