import { store } from '../../../core/store/store.ts';
import type { Doc, Page, QuickStyle, ThemeRef } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { util } from '../../../ui/commands.ts';
import { setQuickStyle } from '../../edit/shape-format.ts';

/**
 * Gives an action that shows on the canvas what a change would look like; the document stays as it is. What is shown goes
 * when something else changes the document, the page or the selection that it was made from.
 */
export const livePreviewOf = (recipe: (doc: Doc) => void) => (): void => {
  const { doc, pageId, sel } = store;
  const live = update(doc, recipe);
  store.set('liveDoc', live);
  const stop = store.subscribe(() => {
    if (store.liveDoc === live && store.doc === doc && store.pageId === pageId && store.sel === sel) return;
    stop();
    if (store.liveDoc === live) store.set('liveDoc', null);
  });
};

const pageOf = (doc: Doc): Page => doc.pages.find(page => page.id === store.pageId) ?? doc.pages[0]!;

/** Shows the selected shapes in a quick style; nothing without a selection. */
export function quickStylePreview(quick: QuickStyle): void {
  if (!store.sel.length) return;
  const ids = util.withKids(store.docPage);
  livePreviewOf(doc => {
    const { shapes } = pageOf(doc);
    for (const id of ids) {
      const shape = shapes[id];
      if (shape && !shape.prot?.format) setQuickStyle(shape, quick);
    }
  })();
}

/** Shows the page with another theme. */
export function themePreview(change: (theme: ThemeRef) => void): void {
  livePreviewOf(doc => {
    const page = pageOf(doc);
    const theme = { ...plain(page.theme ?? doc.theme) };
    change(theme);
    page.theme = theme;
  })();
}
