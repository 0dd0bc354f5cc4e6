/** Records with any names as rows; the header has every name in the order of its first appearance. */
export function recordRows(records: readonly ReadonlyMap<string, string>[]): string[][] {
  const names = new Set(records.flatMap(record => [...record.keys()]));
  if (names.size === 0) return [];
  return [[...names], ...records.map(record => [...names].map(name => record.get(name) ?? ''))];
}
