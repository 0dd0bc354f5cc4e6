import type { Doc, Page } from '../types/index.ts';
import { updateTraced } from '../update.ts';
import { everyShape, foundOnPage, noteEdit } from './found-on-page.ts';

/**
 * Edits a document and notes which shapes that touched, so that nobody has to search their page for them: for edits that
 * are made anew with each move of the pointer, mostly of a few shapes.
 */
export function editFew(base: Doc, recipe: (draft: Doc) => unknown): Doc {
  const { next, written } = updateTraced(base, recipe);
  const touched = new Map<number, Set<string>>();
  for (const [field, at, part, id] of written) {
    if (field !== 'pages') continue;
    // Pages were put in another order, or one got a new record of all shapes.
    if (part === undefined || (part === 'shapes' && id === undefined)) return next;
    if (part !== 'shapes') continue;
    const ids = touched.get(at as number);
    if (ids) ids.add(id as string);
    else touched.set(at as number, new Set([id as string]));
  }
  for (const [at, ids] of touched) {
    const page = base.pages[at]!;
    noteEdit(page, next.pages[at]!, inOrder(page, ids));
  }
  return next;
}

const placesOn = foundOnPage(
  shapes => new Map(everyShape(shapes).map(({ id }, place) => [id, place])),
  (was, now) => (was === undefined) === (now === undefined),
);

/** Shapes in the order of their page, new ones last: connectors are routed one after the other. */
function inOrder(page: Page, ids: ReadonlySet<string>): string[] {
  if (ids.size < 2) return [...ids];
  const places = placesOn(page);
  const place = (id: string) => places.get(id) ?? places.size;
  return [...ids].sort((a, b) => place(a) - place(b));
}
