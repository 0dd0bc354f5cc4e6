import type { Pieces } from '../pieces.ts';

/** Records with any names as rows; the header has every name in the order of its first appearance. */
export function* recordRows(records: readonly ReadonlyMap<string, string>[]): Pieces<string[][]> {
  const names = new Set<string>();
  for (const record of records) {
    for (const name of record.keys()) names.add(name);
    yield;
  }
  if (names.size === 0) return [];
  const header = [...names];
  const rows = [header];
  for (const record of records) {
    rows.push(header.map(name => record.get(name) ?? ''));
    yield;
  }
  return rows;
}
