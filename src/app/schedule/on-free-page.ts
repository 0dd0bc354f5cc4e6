import { addPage, freePageName } from '../core/pages/page-list.ts';
import { store } from '../core/store/store.ts';
import type { Doc, Page } from '../core/types/index.ts';

const LONGEST_NAME = 40;

/** The wanted name for a new page, with a number when another page has it. */
export const pageNameFor = (doc: Doc, wanted: string): string =>
  freePageName(doc, 1, number => (number === 1 ? wanted : `${wanted} (${number})`));

/**
 * Builds something on the current page when that is empty, else on a new one behind it; one step. The function gives the
 * ids to select.
 */
export function onFreePage(label: string, name: string, build: (doc: Doc, page: Page) => string[]): void {
  store.asOneStep(() => {
    if (store.docPage.root.length > 0) {
      const { pageId } = store;
      let id = '';
      store.execDoc(label, doc => {
        id = addPage(doc, pageId, { name: pageNameFor(doc, name.slice(0, LONGEST_NAME).trim()), grows: true }).id;
      });
      store.setPage(id);
    }
    store.exec(label, build);
  });
}
