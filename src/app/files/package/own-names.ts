import { renameShapes } from '../../core/registries/references.ts';
import type { Shape } from '../../core/types/index.ts';
import { isRecord } from '../../lib/untrusted.ts';

const INHERITED = Object.getOwnPropertyNames(Object.prototype);
const MENTIONED = new RegExp(`"(?:${INHERITED.join('|')})"`);

type Raw = Record<string, unknown>;

const own = (id: string): string => (INHERITED.includes(id) ? `${id}_` : id);

const ownText = (id: unknown): unknown => (typeof id === 'string' ? own(id) : id);

const ownList = (ids: unknown): unknown => (Array.isArray(ids) ? ids.map(ownText) : ids);

/** Gives records other names in the table where they stand, and changes each. */
function renamed(table: unknown, change: (record: Raw) => void = () => {}): unknown {
  if (!isRecord(table)) return table;
  for (const record of Object.values(table)) {
    if (!isRecord(record)) continue;
    if ('id' in record) record.id = ownText(record.id);
    change(record);
  }
  return Object.fromEntries(Object.entries(table).map(([id, record]) => [own(id), record]));
}

/** Puts other texts where a record has them. */
function change(record: Raw, names: readonly string[], to: (value: unknown) => unknown): void {
  for (const name of names) if (Object.hasOwn(record, name)) record[name] = to(record[name]);
}

function changeShape(shape: Raw): void {
  change(shape, ['parent', 'master', 'dg'], ownText);
  change(shape, ['children'], ownList);
  if (isRecord(shape.image)) change(shape.image, ['asset'], ownText);
  renameShapes(shape as unknown as Shape, own);
}

/**
 * Gives the records of a document that was just read ids of their own where these are names that every object has, such as
 * "constructor": a record that isn't there would be found under them. `text` is what the document was read from.
 */
export function giveOwnNames(doc: Raw, text: string): void {
  if (!MENTIONED.test(text)) return;
  change(doc, ['masters', 'assets', 'dataGraphics'], table => renamed(table));
  for (const page of Array.isArray(doc.pages) ? doc.pages : []) {
    if (!isRecord(page)) continue;
    change(page, ['shapes'], shapes => renamed(shapes, changeShape));
    change(page, ['root', 'readingOrder'], ownList);
    for (const comment of Array.isArray(page.comments) ? page.comments : [])
      if (isRecord(comment)) change(comment, ['shape'], ownText);
  }
}
