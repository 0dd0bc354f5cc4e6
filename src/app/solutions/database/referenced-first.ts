/** Puts tables that others refer to before those; in a ring, and otherwise, they keep their order. */
export function referencedFirst<T>(tables: readonly T[], referencesOf: (table: T) => readonly T[]): T[] {
  const ordered = new Set<T>();
  const entered = new Set<T>();
  for (const table of tables) {
    const way = [table];
    while (way.length > 0) {
      const at = way.at(-1)!;
      entered.add(at);
      const next = referencesOf(at).find(other => !entered.has(other));
      if (next !== undefined) way.push(next);
      else ordered.add(way.pop()!);
    }
  }
  return [...ordered];
}
