import { docRecord, pageRecord } from '../../core/records/doc.ts';
import type { RecordKind } from '../../core/records/kind.ts';
import type { Page, Shape } from '../../core/types/index.ts';

export interface Rescue {
  /** The document, as far as it could be read: other parts of it are missing. */
  doc: Record<string, unknown>;
  /** How many shapes and masters could not be read. */
  lost: number;
}

/** How a shape, a page and a master begin in the text of a document. */
export const SHAPE = /"([^"\\]{1,200})":\{"id":"\1","kind":"/g;
const PAGE = /\{"id":"[^"\\]*","name":"(?:[^"\\]|\\.)*","bg":/g;
const MASTER = /"([^"\\]{1,200})":\{"id":"\1","name":"(?:[^"\\]|\\.)*","kind":"/g;

const SIMPLE = /"(?:[^"\\]|\\.)*"|-?\d[\d.eE+-]*|true|false|null/y;

/** The value that begins at a place in a text, and where it ends; nothing when it is damaged. */
export function valueAt(text: string, at: number, limit = text.length): { value: unknown; end: number } | undefined {
  const end = endOf(text, at, limit);
  if (end === undefined) return undefined;
  try {
    return { value: JSON.parse(text.slice(at, end)), end };
  } catch {
    return undefined;
  }
}

function endOf(text: string, at: number, limit: number): number | undefined {
  if (text[at] !== '{' && text[at] !== '[') {
    SIMPLE.lastIndex = at;
    return SIMPLE.test(text) ? SIMPLE.lastIndex : undefined;
  }
  let depth = 0;
  for (let i = at, isText = false; i < limit; i++) {
    const letter = text[i];
    if (isText) {
      if (letter === '\\') i++;
      else isText = letter !== '"';
    } else if (letter === '"') isText = true;
    else if (letter === '{' || letter === '[') depth++;
    else if ((letter === '}' || letter === ']') && --depth === 0) return i + 1;
  }
  return undefined;
}

/** The fields of a record that can be read in a part of its text, with what stands in them. */
function fieldsIn(text: string, kind: RecordKind<unknown>): Record<string, unknown> {
  const found: Record<string, unknown> = {};
  const field = new RegExp(`"(${[...kind.fields.keys()].join('|')})":`, 'g');
  for (let match = field.exec(text); match; match = field.exec(text)) {
    const read = valueAt(text, field.lastIndex);
    if (!read) continue;
    found[match[1]!] ??= read.value;
    field.lastIndex = read.end;
  }
  return found;
}

/** The records that can be read in a text, by id, and where the last of them ends. */
function recordsIn<T>(text: string, start: RegExp) {
  const starts = [...text.matchAll(start)];
  const records: Record<string, T> = {};
  let end = 0;
  starts.forEach(({ 0: head, 1: id, index }, i) => {
    const at = index + head.indexOf(':{') + 1;
    // What has lost its own end takes no more than its neighbour with it.
    const read = valueAt(text, at, starts[i + 2]?.index);
    if (!read) return;
    if (!Object.hasOwn(records, id!)) records[id!] = read.value as T;
    end = read.end;
  });
  return { records, lost: starts.length - Object.keys(records).length, begin: starts[0]?.index, end };
}

function rescuePage(text: string): { page: Record<string, unknown>; lost: number } {
  const { records: shapes, lost, begin = text.length, end } = recordsIn<Shape>(text, SHAPE);
  const after = text.indexOf('"root":[', end);
  const fields = { ...fieldsIn(text.slice(after < 0 ? end : after), pageRecord) };
  const page: Record<string, unknown> = { ...fields, ...fieldsIn(text.slice(0, begin), pageRecord), shapes };
  const listed = Array.isArray(fields.root) ? (fields.root as Page['root']) : [];
  const known = new Set(listed);
  // What stood in a group that is gone stands on the page, where it can be seen.
  const alone = Object.values(shapes).filter(
    ({ id, parent }) => !known.has(id) && !Object.hasOwn(shapes, parent ?? ''),
  );
  page.root = [...listed, ...alone.map(({ id }) => id)];
  const gone = listed.filter(id => !Object.hasOwn(shapes, id)).length;
  return { page, lost: Math.max(lost, gone) };
}

/** Reads a damaged document record by record; nothing when no page of it can be found. */
export function rescueDocument(text: string): Rescue | undefined {
  const starts = [...text.matchAll(PAGE)].map(({ index }) => index);
  if (starts.length === 0) return undefined;
  const find = (name: string, from: number) => {
    const at = text.indexOf(`"${name}":`, from);
    return at < 0 ? text.length : at;
  };
  const masters = find('masters', starts.at(-1)!);
  const assets = find('assets', Math.min(masters, starts.at(-1)!));
  const pages = starts.map((start, i) => rescuePage(text.slice(start, starts[i + 1] ?? Math.min(masters, assets))));
  const rescued = recordsIn(text.slice(masters, Math.max(masters, assets)), MASTER);
  const fields = { ...fieldsIn(text.slice(assets), docRecord), ...fieldsIn(text.slice(0, starts[0]), docRecord) };
  return {
    doc: { ...fields, pages: pages.map(({ page }) => page), masters: rescued.records },
    lost: pages.reduce((sum, { lost }) => sum + lost, rescued.lost),
  };
}
