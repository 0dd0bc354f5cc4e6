/*
 * Matches a batch of picture files to positions by file name and places those that are clear. Each
 * page gets an index from possible names to people, every file is looked up in all of these, and
 * the files then fall into placed, unsure and unmatched. Clear ones go into the document in one
 * change; a toast tells of the rest, and the people who may be meant by an unsure file are
 * selected.
 */
import { store } from '../../../core/store/store.ts';
import type { Page, Shape } from '../../../core/types/index.ts';
import { listed } from '../../../lib/listed.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { type PictureFile, pickPictures } from '../../../ui/picture-files.ts';
import { nameOf } from '../fields.ts';
import { numberField } from '../people/own-number.ts';
import { allPositions, insertPictures } from '../position-commands.ts';
import { normalizeName, pictureKeys } from './picture-names.ts';

/** The people of a page by what their pictures may be called; some are called the same. */
function peopleByKey(page: Page): Map<string, Shape[]> {
  const byKey = new Map<string, Shape[]>();
  const number = numberField(store.doc, page);
  for (const shape of allPositions(page)) {
    // A name of one word gives the same key twice, as it reads the same with the last word first.
    // Without the set that person would be listed twice and pass for a namesake.
    for (const key of new Set(pictureKeys(shape, number))) {
      const others = byKey.get(key);
      if (others) others.push(shape);
      else byKey.set(key, [shape]);
    }
  }
  return byKey;
}

/** Who is meant by the name of a picture: whose name it is, before those whose names it holds in another order. */
function meant(people: ReadonlyMap<string, readonly Shape[]>, picture: string): readonly Shape[] {
  const key = normalizeName(picture);
  const found = people.get(key) ?? [];
  // "Ray Lee.png" finds Ray Lee by name and Lee Ray by the turned name; only the first is meant. A
  // file called after a number has no exact match and keeps all that was found.
  const exact = found.filter(shape => normalizeName(nameOf(shape)) === key);
  return exact.length > 0 ? exact : found;
}

const isPicture = (value: unknown): value is PictureFile =>
  isRecord(value) && typeof value.name === 'string' && typeof value.data === 'string';

const NAMED = 3;

def('orgPicturesFromFiles', {
  label: 'Insert Pictures for Everyone...',
  icon: 'images',
  tip: 'Choose pictures named after the people (or their IDs); each goes into the matching position.',
  run: async (given?: unknown) => {
    // A caller may hand over the files, and entries without a name or data are dropped; otherwise
    // the user picks them.
    const files = Array.isArray(given)
      ? given.filter(isPicture).map(file => ({ ...file, mime: file.mime || 'image/png' }))
      : await pickPictures();
    if (files.length === 0) return;
    const pages = store.doc.pages.map(page => ({ page: page.id, people: peopleByKey(page) }));
    const found = files.map(picture => {
      // Who also stands on the page of a department has the picture there, too.
      const shown = pages.map(({ page, people }) => ({ page, shapes: meant(people, picture.name) }));
      // Counted page by page: one person on two pages is no namesake, but two matches on a single
      // page keep the picture off every page.
      const hasNamesakes = shown.some(({ shapes }) => shapes.length > 1);
      const places = shown.flatMap(({ page, shapes }) => shapes.map(({ id }) => ({ page, id, picture })));
      return { picture, places, hasNamesakes };
    });
    const placed = found.filter(({ places, hasNamesakes }) => places.length > 0 && !hasNamesakes);
    const unsure = found.filter(({ hasNamesakes }) => hasNamesakes);
    const others = found.filter(({ places }) => places.length === 0).map(({ picture }) => picture.name);
    if (placed.length > 0)
      insertPictures(
        'Insert Pictures',
        placed.flatMap(({ places }) => places),
      );
    // Five unmatched files a to e are told as "a, b, c…".
    const names = `${others.slice(0, NAMED).join(', ')}${others.length > NAMED ? '…' : ''}`;
    const unmatched = others.length > 0 ? `; no position matched ${names}` : '';
    const count = `${placed.length} ${placed.length === 1 ? 'picture' : 'pictures'}`;
    const several = listed(unsure.map(({ picture }) => picture.name));
    const told = unsure.length > 0 ? ` Several people may be meant by ${several}: they are selected now.` : '';
    store.showToast(`${count} placed${unmatched}.${told}`, placed.length > 0 ? 'info' : 'error');
    if (unsure.length === 0) return;
    const [first] = unsure.flatMap(({ places }) => places);
    const here = unsure.flatMap(({ places }) => places.filter(({ page }) => page === store.pageId));
    // A selection holds for the page that shows, so the page is changed first, and only if none of
    // the people in question is on this one.
    if (here.length === 0) store.setPage(first!.page);
    store.select(unsure.flatMap(({ places }) => places.flatMap(({ page, id }) => (page === store.pageId ? id : []))));
  },
});
