import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import { writtenItems } from '../../core/style/writing.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { fieldContext } from '../../render/field-context.ts';
import { shownWords } from '../../render/shown-words.ts';
import { readData } from './read-data.ts';

/** Where a text was found: in a page's name, in what is written on a shape, in its name, or in one of its cells or fields. */
export interface Place {
  where: 'page' | 'text' | 'data' | 'user' | 'name';
  /** The name of the cell or the key of the field. */
  key?: string;
}

/** A page or a shape in which a text was found, once or several times. */
export interface Match {
  page: string;
  /** Missing for the page itself. */
  shape?: string;
  places: readonly Place[];
}

export interface SearchOptions {
  matchCase?: boolean;
  /** Whole words only. */
  whole?: boolean;
  inText?: boolean;
  inData?: boolean;
  inNames?: boolean;
  inUser?: boolean;
  allPages?: boolean;
  /** Only these shapes, and what is in them. */
  selection?: readonly string[];
}

const LETTER = '[\\p{L}\\p{M}\\p{N}_]';

/** Finds every place of a text as it is typed. */
export function pattern(text: string, { matchCase, whole }: SearchOptions): RegExp {
  const literal = text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  return new RegExp(whole ? `(?<!${LETTER})${literal}(?!${LETTER})` : literal, matchCase ? 'gu' : 'giu');
}

function isWithin({ shapes }: Page, shape: Shape, ids: ReadonlySet<string>): boolean {
  for (let up: Shape | undefined = shape; up; up = shapes[up.parent ?? '']) if (ids.has(up.id)) return true;
  return false;
}

/**
 * Every page and shape that shows in which a text is found, page by page. `pageId` is the page that is searched unless all are;
 * names of pages are searched with the texts.
 */
export function fieldMatches(doc: Doc, pageId: string, text: string, options: SearchOptions): Match[] {
  if (!text) return [];
  const searched = pattern(text, options);
  const has = (value: string | undefined) => Boolean(value) && value!.search(searched) >= 0;
  const { inText, inData, inNames, inUser, allPages } = options;
  const selection = options.selection && new Set(options.selection);
  const matches: Match[] = [];
  for (const page of doc.pages) {
    if (page.id !== pageId && (!allPages || selection || page.masterEdit)) continue;
    const fields = fieldContext(doc, page, store.fileName);
    const isWritten = (shape: Shape) =>
      !shape.beh?.hideText &&
      (has(shownWords(doc, page, shape, fields)) || writtenItems(doc, shape).some(item => has(item.text)));
    if (inText && !selection && !page.masterEdit && has(page.name))
      matches.push({ page: page.id, places: [{ where: 'page' }] });
    for (const id in page.shapes) {
      const shape = page.shapes[id]!;
      if ((selection && !isWithin(page, shape, selection)) || !takesPart(page, shape)) continue;
      const places: Place[] = [];
      if (inText && isWritten(shape)) places.push({ where: 'text' });
      if (inData && shape.data)
        for (const field of shape.data) if (has(readData(field))) places.push({ where: 'data', key: field.key });
      if (inUser && shape.user)
        for (const key in shape.user) if (has(shape.user[key])) places.push({ where: 'user', key });
      if (inNames && has(shape.name)) places.push({ where: 'name' });
      if (places.length > 0) matches.push({ page: page.id, shape: id, places });
    }
  }
  return matches;
}
