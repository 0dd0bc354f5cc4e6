import { notBuilt } from '../../lib/not-built.ts';
import type { Doc, Page } from '../types/index.ts';

export type Update = (base: Doc, recipe: (draft: Doc) => unknown) => Doc;

/** Brings the pages that an edit changed up to date; gives the document to keep. */
export function recalcAfterEdit(_before: Doc, after: Doc, _update: Update): Doc {
  return after;
}

export interface PageChanges {
  changed: Set<string>;
  deleted: Set<string>;
}

export function pageChanges(_before: Page | undefined, _page: Page): PageChanges {
  return notBuilt('pageChanges');
}

/** Does the same for one page that may be changed in place. */
export function propagateEdits(
  _doc: Doc,
  _before: Page | undefined,
  _page: Page,
  _changes: PageChanges,
  _options: { base?: Page } = {},
): void {
  notBuilt('propagateEdits');
}
