import type { Doc, Page } from '../types/index.ts';
import { update } from '../update.ts';
import { DraftShapes } from './draft-shapes.ts';
import { everyShape, foundOnPage, noteEdit, searchEdit } from './found-on-page.ts';

/**
 * Edits a document and notes which shapes that touched, so that nobody has to search their page for them or to copy it: for
 * edits that are made anew with each move of the pointer, mostly of a few shapes.
 */
export function editFew(base: Doc, recipe: (draft: Doc) => unknown): Doc {
  const drafts = base.pages.map(({ shapes }) => new DraftShapes(shapes));
  const next = update(base, draft => {
    for (const [at, each] of drafts.entries()) each.serve(draft.pages[at]!.shapes);
    recipe(draft);
  });
  for (const page of next.pages) {
    const draft = drafts.find(({ shapes, copy }) => page.shapes === shapes || page.shapes === copy);
    if (!draft) continue;
    const old = { shapes: draft.base };
    if (draft.copy) {
      page.shapes = draft.copy;
      searchEdit(old, page);
      continue;
    }
    // Nobody else has seen this page yet.
    page.shapes = draft.laidOver();
    const ids = [...draft.touched].filter(id => old.shapes[id] !== page.shapes[id]);
    noteEdit(old, page, inOrder(old, ids));
  }
  return next;
}

const placesOn = foundOnPage(
  shapes => new Map(everyShape(shapes).map(({ id }, place) => [id, place])),
  (was, now) => (was === undefined) === (now === undefined),
);

/** Shapes in the order of their page, new ones last: connectors are routed one after the other. */
function inOrder(page: Pick<Page, 'shapes'>, ids: string[]): string[] {
  if (ids.length < 2) return ids;
  const places = placesOn(page);
  const place = (id: string) => places.get(id) ?? places.size;
  return ids.sort((a, b) => place(a) - place(b));
}
