import { autoSizeBox, setPageBox } from '../pages/auto-size.ts';
import { store } from '../store/store.ts';

/** Makes the current page cover its shapes, when it sizes itself, as every edit that places shapes does. */
export function autoSizePage(): void {
  const box = autoSizeBox(store.doc, store.docPage);
  if (!box) return;
  let by = { x: 0, y: 0 };
  store.exec('Auto Size', (_doc, page) => {
    by = setPageBox(page, box);
  });
  if (by.x || by.y) store.moveViews(new Map([[store.pageId, by]]));
}
