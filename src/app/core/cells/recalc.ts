import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page } from '../types/index.ts';

/** Whether the page, the document or any shape of the page holds a formula. Kept by record. */
export function pageHasFormulas(_doc: Doc, _page: Page): boolean {
  return notBuilt('pageHasFormulas');
}

/**
 * Drops the formulas that the edit overrode, evaluates all others and writes what differs into the draft page and
 * document; the shapes it wrote join `changed`. `base` is the page as the edit left it, as a plain record.
 */
export function recalcPageFormulas(
  _doc: Doc,
  _before: Page | undefined,
  _page: Page,
  _changed: Set<string>,
  _base?: Page,
): void {
  notBuilt('recalcPageFormulas');
}
