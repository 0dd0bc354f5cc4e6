import type { Shape } from '../types/index.ts';

/** Fields that say where a shape is. */
const PLACE: ReadonlySet<string> = new Set<keyof Shape>(['x', 'y', 'begin', 'end', 'route']);

/** Whether two records are of one shape, and differ at most in its place. */
export function isOnlyMoved(was: Shape | undefined, now: Shape | undefined): boolean {
  if (!was || !now) return false;
  const keys = Object.keys(now) as (keyof Shape)[];
  const isKept = (key: keyof Shape) => was[key] === now[key] || (PLACE.has(key) && key in was);
  return keys.length === Object.keys(was).length && keys.every(isKept);
}
