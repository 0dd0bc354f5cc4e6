/*
 * Places many pictures at once by matching file names with the names or IDs of the people on the
 * chart. Each page gets an index from possible picture names to position ids, and every file is
 * looked up in all of these indexes. File names and people's names pass through `normalizeName`,
 * which is what makes them comparable. The matches go to `insertPictures` in a single call, and a
 * toast reports the count and the files left over.
 */
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { def } from '../../ui/commands.ts';
import { type PictureFile, pickPictures } from '../../ui/picture-files.ts';
import { nameOf } from './fields.ts';
import { allPositions, insertPictures } from './position-commands.ts';

/** A name as it may stand in the name of a file, or the other way round. */
export const normalizeName = (name: string): string =>
  name
    .toLowerCase()
    .replace(/\.[a-z0-9]{2,5}$/, '')
    .replace(/[_.,-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/**
 * The second test catches names in which the ID isn't last, such as "Employee ID number".
 */
const isIdField = (name: string) => /id$/i.test(name) || /employee.?id/i.test(name);

/** What a picture of the person may be called. */
export function pictureKeys(shape: Shape): string[] {
  const name = normalizeName(nameOf(shape));
  const words = name.split(' ');
  const ids = (shape.data ?? []).filter(({ key, label }) => isIdField(key) || isIdField(label));
  // Moves the last word to the front: "Anna Berg" also gives "berg anna", which a file called
  // `Berg_Anna.jpg` matches.
  const lastFirst = [words.at(-1), ...words.slice(0, -1)].join(' ');
  // Empty keys are dropped, so a blank ID can't match a file whose name normalizes to nothing.
  return [name, lastFirst, ...ids.map(({ value }) => normalizeName(value))].filter(Boolean);
}

/** The positions of a page by what their pictures may be called; of namesakes the first one. */
function positionsByKey(page: Page): Map<string, string> {
  const byKey = new Map<string, string>();
  for (const shape of allPositions(page)) {
    for (const key of pictureKeys(shape)) if (!byKey.has(key)) byKey.set(key, shape.id);
  }
  return byKey;
}

const isPicture = (value: unknown): value is PictureFile =>
  isRecord(value) && typeof value.name === 'string' && typeof value.data === 'string';

const NAMED = 3;

def('orgPicturesFromFiles', {
  label: 'Insert Pictures for Everyone...',
  icon: 'images',
  tip: 'Choose pictures named after the people (or their IDs); each goes into the matching position.',
  run: async (given?: unknown) => {
    // A caller may pass the pictures in place of the file picker; entries without a text name and
    // data are left out.
    const files = Array.isArray(given)
      ? given.filter(isPicture).map(file => ({ ...file, mime: file.mime || 'image/png' }))
      : await pickPictures();
    if (files.length === 0) return;
    const pages = store.doc.pages.map(page => ({ page: page.id, positions: positionsByKey(page) }));
    const found = files.map(picture => ({
      picture,
      // Who also stands on the page of a department has the picture there, too.
      places: pages.flatMap(({ page, positions }) => {
        const id = positions.get(normalizeName(picture.name));
        return id === undefined ? [] : { page, id, picture };
      }),
    }));
    const placed = found.filter(({ places }) => places.length > 0);
    const others = found.filter(({ places }) => places.length === 0).map(({ picture }) => picture.name);
    if (placed.length > 0)
      insertPictures(
        'Insert Pictures',
        placed.flatMap(({ places }) => places),
      );
    const names = `${others.slice(0, NAMED).join(', ')}${others.length > NAMED ? '…' : ''}`;
    const unmatched = others.length > 0 ? `; no position matched ${names}` : '';
    // Counts files, not places: one picture put on two pages is still "1 picture".
    const count = `${placed.length} ${placed.length === 1 ? 'picture' : 'pictures'}`;
    store.showToast(`${count} placed${unmatched}.`, placed.length > 0 ? 'info' : 'error');
  },
});
