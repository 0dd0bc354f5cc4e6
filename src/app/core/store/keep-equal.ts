type Tree = Record<string, unknown>;

const isTree = (value: unknown): value is Tree => typeof value === 'object' && value !== null;

/** The new record with every part that equals the old one's replaced by the old part itself. */
export function keepEqual<T>(old: unknown, next: T): T {
  if (old === next || !isTree(old) || !isTree(next)) return next;
  if (Array.isArray(old) !== Array.isArray(next)) return next;
  const keys = Object.keys(next);
  let same = keys.length === Object.keys(old).length;
  const kept: Tree = Array.isArray(next) ? ([] as unknown as Tree) : {};
  for (const key of keys) {
    kept[key] = keepEqual(old[key], (next as Tree)[key]);
    if (kept[key] !== old[key] || !(key in old)) same = false;
  }
  return (same ? old : kept) as T;
}
