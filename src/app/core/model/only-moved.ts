import type { Shape } from '../types/index.ts';

/** Fields that say where a shape is. */
const PLACE: ReadonlySet<string> = new Set<keyof Shape>(['x', 'y', 'begin', 'end', 'route', 'former']);

/** Whether two records are of one shape, and differ at most in its place. Loops, since thousands are asked about at once. */
export function isOnlyMoved(was: Shape | undefined, now: Shape | undefined): boolean {
  if (!was || !now) return false;
  for (const key in now) {
    if (was[key as keyof Shape] !== now[key as keyof Shape] && !(PLACE.has(key) && key in was)) return false;
  }
  for (const key in was) if (!(key in now)) return false;
  return true;
}
