import type { Doc, Page } from '../types/index.ts';
import { copyOf, leftByEdit, noteCopy } from './edit-copy.ts';
import { changedSince, noteEdit } from './found-on-page.ts';

/** What an edit made of a drawing, without what was written in its copies since. */
export function asEdited(base: Doc, doc: Doc): Doc {
  // What followed from earlier edits is part of the drawing.
  const old = new Set(base.pages.map(({ shapes }) => shapes));
  const pages = doc.pages.map(page => (old.has(page.shapes) ? page : withoutRest(base, page)));
  return pages.every((page, i) => page === doc.pages[i]) ? doc : { ...doc, pages };
}

function withoutRest(base: Doc, page: Page): Page {
  const edited = leftByEdit(page.shapes);
  if (!edited) return page;
  const shapes = copyOf(page.shapes);
  for (const [id, shape] of edited) shapes[id] = shape;
  const restored = { ...page, shapes };
  const before = base.pages.find(({ id }) => id === page.id);
  const changed = before && changedSince(before, page);
  if (changed) noteEdit(before, restored, changed);
  noteCopy(restored);
  return restored;
}
