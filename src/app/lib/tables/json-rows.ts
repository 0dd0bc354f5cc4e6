/*
 * Turns a JSON text into table rows: the text is parsed, each item of its list becomes a map from
 * column name to cell text, and `recordRows` makes rows of all the maps.
 */
import type { Pieces } from '../pieces.ts';
import { isRecord } from '../untrusted.ts';
import { parseJson } from './json-list.ts';
import { recordRows } from './records.ts';

/** The list in a JSON text as rows; a record in a record becomes columns such as "address.city". */
export function* jsonRows(text: string): Pieces<string[][]> {
  let list = yield* parsed(text);
  // Of a record, the first property that is a list counts, even an empty one; without any, the
  // record itself is the only item.
  if (isRecord(list)) list = Object.values(list).find(Array.isArray) ?? [list];
  if (!Array.isArray(list)) return [];
  const records: Map<string, string>[] = [];
  for (const item of list) {
    const cells = new Map<string, string>();
    if (isRecord(item)) flatten(item, '', cells);
    else cells.set('value', cellText(item));
    records.push(cells);
    yield;
  }
  return yield* recordRows(records);
}

function* parsed(text: string): Pieces<unknown> {
  try {
    return yield* parseJson(text);
  } catch {
    throw new Error('This JSON file is damaged or incomplete.');
  }
}

function flatten(record: Record<string, unknown>, prefix: string, cells: Map<string, string>): void {
  for (const [name, value] of Object.entries(record)) {
    // {"a":{"b":1}} gives the column "a.b"; an empty record inside gives none.
    if (isRecord(value)) flatten(value, `${prefix}${name}.`, cells);
    else cells.set(prefix + name, cellText(value));
  }
}

function cellText(value: unknown): string {
  if (value === null) return '';
  // `join` writes null as nothing: [1,null,2] becomes "1, , 2".
  if (Array.isArray(value)) return value.map(one => (isRecord(one) ? JSON.stringify(one) : one)).join(', ');
  return String(value);
}
