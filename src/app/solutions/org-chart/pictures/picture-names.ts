import type { Shape } from '../../../core/types/index.ts';
import { nameOf } from '../fields.ts';

/** A name as it may stand in the name of a file, or the other way round. */
export const normalizeName = (name: string): string =>
  name
    // Some systems write "é" as two characters.
    .normalize('NFC')
    .toLowerCase()
    .replace(/\.[a-z0-9]{2,5}$/, '')
    .replace(/[_.,-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** What a picture of the person may be called; `number` is the key of the field that says who somebody is. */
export function pictureKeys(shape: Shape, number: string | undefined): string[] {
  const name = normalizeName(nameOf(shape));
  const words = name.split(' ');
  const ids = (shape.data ?? []).filter(({ key }) => key === number);
  const lastFirst = [words.at(-1), ...words.slice(0, -1)].join(' ');
  return [name, lastFirst, ...ids.map(({ value }) => normalizeName(value))].filter(Boolean);
}
