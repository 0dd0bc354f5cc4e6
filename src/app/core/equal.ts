/** Whether two plain values hold the same. Parts that both share are not looked into. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false;
  const other = b as Record<string, unknown>;
  for (const [key, value] of Object.entries(a)) {
    if (!Object.hasOwn(other, key) || !isEqual(value, other[key])) return false;
  }
  return Object.keys(a).length === Object.keys(b).length;
}
