import { store } from '../../../core/store/store.ts';
import type { Doc, Page, QuickStyle, ThemeRef } from '../../../core/types/index.ts';
import { plain, update } from '../../../core/update.ts';
import { util } from '../../../ui/commands.ts';
import { setQuickStyle } from '../../edit/shape-format.ts';

/** Gives an action that shows on the canvas what a change would look like; the document stays as it is. */
export const livePreviewOf = (recipe: (doc: Doc) => void) => (): void =>
  store.set('liveDoc', update(store.doc, recipe));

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
