import type { Doc, Page } from '../types/index.ts';
import { update, writeTo } from '../update.ts';
import { DraftShapes } from './draft-shapes.ts';
import { everyShape, foundOnPage, noteEdit } from './found-on-page.ts';

/**
 * Edits a document and notes which shapes that touched, so that nobody has to search their page for them or to copy it: for
 * edits that are made anew with each move of the pointer, mostly of a few shapes.
 */
export function editFew(base: Doc, recipe: (draft: Doc) => unknown): Doc {
  const drafts = base.pages.map(({ shapes }) => new DraftShapes(shapes));
  const next = update(base, draft => {
    for (const [at, { shapes }] of drafts.entries()) writeTo(draft.pages[at]!.shapes, shapes);
    recipe(draft);
  });
  for (const page of next.pages) {
    const draft = drafts.find(({ shapes }) => shapes === page.shapes);
    if (!draft) continue;
    // Nobody else has seen this page yet.
    page.shapes = draft.finished();
    const old = { shapes: draft.base };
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
