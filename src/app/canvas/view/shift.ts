import type { Point, Shape } from '../../core/types/index.ts';
import type { Item } from './item.ts';

const NEAR = 1e-9;

/** Where a shape stands, as opposed to what it is. */
const PLACE = new Set<string>(['x', 'y', 'begin', 'end', 'route']);

/** How far an item's shape has moved when nothing else about it has changed; undefined otherwise. */
export function shiftBetween(
  { shape: old, reads: oldReads }: Item,
  shape: Shape,
  reads: readonly unknown[] | undefined,
): Point | undefined {
  // Fields may show the place.
  if (reads?.some((read, i) => i > 0 && (read !== oldReads?.[i] || typeof read === 'string'))) return undefined;
  return old && movedBy(old, shape);
}

/** The same for two records of a shape, whatever its members do. */
export function movedBy(old: Shape, shape: Shape): Point | undefined {
  if (!isSameButPlace(old, shape)) return undefined;
  const by = { x: shape.x - old.x, y: shape.y - old.y };
  const isMoved = (p: Point | undefined, q: Point | undefined) =>
    p && q ? Math.abs(q.x - p.x - by.x) < NEAR && Math.abs(q.y - p.y - by.y) < NEAR : p === q;
  if (!isMoved(old.begin, shape.begin) || !isMoved(old.end, shape.end)) return undefined;
  const [from = [], to = []] = [old.route, shape.route];
  return from.length === to.length && from.every((p, i) => isMoved(p, to[i])) ? by : undefined;
}

function isSameButPlace(old: Shape, shape: Shape): boolean {
  for (const key in shape) if (!PLACE.has(key) && shape[key as keyof Shape] !== old[key as keyof Shape]) return false;
  for (const key in old) if (!(key in shape)) return false;
  return true;
}
