import type { DataField, Shape } from '../core/types/index.ts';
import { readNumber } from '../lib/read-number.ts';

/** A name as the key of a field: letters and digits of every script stay. */
export const fieldKey = (name: string): string => name.replace(/[^\p{L}\p{M}\p{N}_]/gu, '_');

/** What tables call otherwise, too. */
const SYNONYMS: Readonly<Record<string, string>> = {
  phone: 'telephone',
  tel: 'telephone',
  phonenumber: 'telephone',
  telephonenumber: 'telephone',
  mail: 'email',
  emailaddress: 'email',
  dept: 'department',
  jobtitle: 'title',
};

const meanings = new Map<string, string>();

/** What a name says, whatever its case and spacing and whichever of several usual words it takes. */
function meaningOf(name: string): string {
  let meaning = meanings.get(name);
  if (meaning === undefined) {
    // Between digits a mark makes another number: "1.1" is not "11".
    const word = name
      .trim()
      .toLowerCase()
      .replace(/(?<=\p{L})[\s_.-]+(?=\p{L}|$)/gu, '');
    meaning = Object.hasOwn(SYNONYMS, word) ? SYNONYMS[word]! : word;
    meanings.set(name, meaning);
  }
  return meaning;
}

/** The field that a name means: by its key or its caption, by the key that the name would have, else by what it says. */
export function findField<F extends Pick<DataField, 'key' | 'label'>>(
  fields: readonly F[] | undefined,
  name: string,
): F | undefined {
  if (!fields) return undefined;
  const named = fields.find(({ key, label }) => key === name || label === name);
  if (named) return named;
  const wanted = fieldKey(name);
  const keyed = fields.find(({ key }) => key === wanted);
  const meaning = keyed ? '' : meaningOf(name);
  return meaning ? fields.find(({ key, label }) => meaningOf(label || key) === meaning) : keyed;
}

export const captionOf = ({ label, key }: Pick<DataField, 'key' | 'label'>): string => label || key;

/** The value of a shape's field by any of its names; nothing when it has no such field. */
export const dataValue = ({ data }: Shape, name: string): string | undefined => findField(data, name)?.value;

/** A value as a number; an empty one counts as 0, NaN is no number. */
export const dataNumber = (text: string): number => (text.trim() === '' ? 0 : readNumber(text));

/** A number as workbooks keep it, whichever decimal sign somebody wrote: "7,50" is 7.50 there. */
export function workbookNumber(text: string): string {
  const number = /^\s*[+-]?\d[\d.,]*\s*$/.test(text) ? readNumber(text) : Number.NaN;
  if (Number.isNaN(number)) return text;
  const written = text.trim().replace(',', '.');
  return Number(written) === number ? written : String(number);
}

const MOST_DIGITS = 15;

/** Whether a value can be kept as a number: codes such as "007" and very long numbers would lose digits. */
export const isAmount = (text: string): boolean =>
  !Number.isNaN(readNumber(text)) &&
  !/^\D*0\d/.test(text) &&
  (text.length <= MOST_DIGITS || text.replace(/\D+/g, '').length <= MOST_DIGITS);

/** The captions of the fields that shapes show, in the order first met. */
export function captionsOf(shapes: Iterable<Shape>): string[] {
  const captions = new Set<string>();
  for (const { data } of shapes) for (const field of data ?? []) if (!field.hidden) captions.add(captionOf(field));
  return [...captions];
}
