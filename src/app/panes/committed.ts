import type { EditorStore } from '../core/store/store.ts';
import type { Doc, Page } from '../core/types/index.ts';

/** The document without the drag that is going on: lists follow when it is done. */
export const committedDoc = (store: EditorStore): Doc => store.previewBase ?? store.doc;

/** The current page of that document. */
export function committedPage(store: EditorStore): Page {
  const { pages } = committedDoc(store);
  return pages.find(page => page.id === store.pageId) ?? pages[0]!;
}
