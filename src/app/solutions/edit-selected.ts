import { store } from '../core/store/store.ts';
import type { Doc, Page, Shape } from '../core/types/index.ts';

type Test = (shape: Shape) => boolean;

/** Whether one of the selected shapes is of a kind. */
export const someSelected = (is: Test): boolean => store.selShapes.some(is);

/** One undoable step on those of the selected shapes that are of a kind. `edit` gets each as a draft. */
export function editSelected(label: string, is: Test, edit: (shape: Shape, page: Page, doc: Doc) => void): boolean {
  const ids = store.selShapes.filter(is).map(({ id }) => id);
  if (ids.length === 0) return false;
  return store.exec(label, (doc, page) => {
    for (const id of ids) edit(page.shapes[id]!, page, doc);
  });
}
