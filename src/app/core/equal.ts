/**
 * Whether two plain values hold the same, but for numbers that differ by no more than `rounding`. Parts that both share are
 * not looked into.
 */
export function isEqual(a: unknown, b: unknown, rounding = 0): boolean {
  if (a === b) return true;
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) <= rounding;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false;
  const [one, other] = [a as Record<string, unknown>, b as Record<string, unknown>];
  let more = 0;
  for (const key in one) {
    if (one[key] !== other[key] && !isEqual(one[key], other[key], rounding)) return false;
    if (one[key] === undefined && !(key in other)) return false;
    more++;
  }
  for (const _ in other) more--;
  return more === 0;
}
