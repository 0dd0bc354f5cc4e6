import { isRecord } from '../untrusted.ts';
import { recordRows } from './records.ts';

/** The list in a JSON text as rows; a record in a record becomes columns such as "address.city". */
export function jsonRows(text: string): string[][] {
  let list: unknown = JSON.parse(text);
  if (isRecord(list)) list = Object.values(list).find(Array.isArray) ?? [list];
  if (!Array.isArray(list)) return [];
  return recordRows(
    list.map(item => {
      const cells = new Map<string, string>();
      if (isRecord(item)) flatten(item, '', cells);
      else cells.set('value', cellText(item));
      return cells;
    }),
  );
}

function flatten(record: Record<string, unknown>, prefix: string, cells: Map<string, string>): void {
  for (const [name, value] of Object.entries(record)) {
    if (isRecord(value)) flatten(value, `${prefix}${name}.`, cells);
    else cells.set(prefix + name, cellText(value));
  }
}

function cellText(value: unknown): string {
  if (value === null) return '';
  if (Array.isArray(value)) return value.map(one => (isRecord(one) ? JSON.stringify(one) : one)).join(', ');
  return String(value);
}
