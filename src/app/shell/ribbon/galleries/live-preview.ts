import { pageOf } from '../../../core/model/page-of.ts';
import { type Recipe, store } from '../../../core/store/store.ts';
import type { QuickStyle, ThemeRef } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { util } from '../../../ui/commands.ts';
import { setQuickStyle } from '../../edit/shape-format.ts';

/**
 * Shows on the canvas what a change would look like; the document stays as it is. What is shown goes when something else
 * changes the document, the page or the selection that it was made from.
 */
function showLive(recipe: Recipe): void {
  const { doc, pageId, sel } = store;
  const live = update(doc, draft => recipe(draft, pageOf(draft, pageId)));
  store.set('liveDoc', live);
  const stop = store.subscribe(() => {
    if (store.liveDoc === live && store.doc === doc && store.pageId === pageId && store.sel === sel) return;
    stop();
    if (store.liveDoc === live) store.set('liveDoc', null);
  });
}

/** Shows the selected shapes in a quick style; nothing without a selection. */
export function quickStylePreview(quick: QuickStyle): void {
  if (!store.sel.length) return;
  const ids = util.withKids(store.docPage);
  showLive((_, page) => {
    for (const id of ids) {
      const shape = page.shapes[id];
      if (shape && !shape.prot?.format) setQuickStyle(shape, quick);
    }
  });
}

/** Shows the page with another theme. */
export function themePreview(change: (theme: ThemeRef) => void): void {
  showLive((doc, page) => {
    const theme = { ...plain(page.theme ?? doc.theme) };
    change(theme);
    page.theme = theme;
  });
}
