import { isEqual } from '../equal.ts';
import type { Doc, Page } from '../types/index.ts';
import { changedSince, searchEdit } from './found-on-page.ts';
import { descendants } from './tree.ts';

export interface PageChanges {
  changed: Set<string>;
  deleted: Set<string>;
}

/** The shapes of a plain page that an edit changed, with everything in changed groups, and those that it deleted. */
export function pageChanges(before: Page | undefined, page: Page): PageChanges {
  const { shapes } = page;
  if (!before) return { changed: new Set(Object.keys(shapes)), deleted: new Set() };
  const changed = new Set<string>();
  const deleted = new Set<string>();
  for (const id of touchedSince(before, page)) {
    if (shapes[id] === before.shapes[id]) continue;
    if (shapes[id]) changed.add(id);
    else deleted.add(id);
  }
  for (const id of [...changed]) {
    if (shapes[id]!.children) for (const below of descendants(page, id)) changed.add(below);
  }
  return { changed, deleted };
}

/**
 * The shapes of a plain page that may be others than before an edit, the deleted ones included. The page is searched for
 * them once, and not at all when the edit noted what it touched.
 */
export function touchedSince(before: Page, page: Page): Iterable<string> {
  const [old, shapes] = [before.shapes, page.shapes];
  if (old === shapes) return [];
  return changedSince(before, page) ?? searchEdit(before, page);
}

/**
 * Whether two documents hold the same that edits made of one, but for rounding; of the shapes only those are compared that
 * may differ.
 */
export function isSameSince(before: Doc, one: Doc, other: Doc, rounding = 0): boolean {
  const hasSameShapes = (page: Page, i: number) => {
    const next = other.pages[i];
    const old = before.pages.find(({ id }) => id === page.id);
    if (!old || next?.id !== page.id) return isEqual(page.shapes, next?.shapes, rounding);
    const ids = [...touchedSince(old, page), ...touchedSince(old, next)];
    return ids.every(id => isEqual(page.shapes[id], next.shapes[id], rounding));
  };
  return one.pages.every(hasSameShapes) && isEqual(withoutShapes(one), withoutShapes(other), rounding);
}

const withoutShapes = (doc: Doc) => ({ ...doc, pages: doc.pages.map(page => ({ ...page, shapes: undefined })) });
