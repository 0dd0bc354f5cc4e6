import { isOnlyMoved } from '../../core/model/only-moved.ts';
import type { Point, Shape } from '../../core/types/index.ts';

const NEAR = 1e-9;

/** What was drawn, and what that read. */
interface Drawn {
  shape?: Shape;
  reads?: readonly unknown[];
}

/** How far an item's shape has moved when nothing else about it has changed; undefined otherwise. */
export function shiftBetween(
  { shape: old, reads: oldReads }: Drawn,
  shape: Shape,
  reads: readonly unknown[] | undefined,
): Point | undefined {
  // Fields may show the place.
  if (reads?.some((read, i) => i > 0 && (read !== oldReads?.[i] || typeof read === 'string'))) return undefined;
  return old && movedBy(old, shape);
}

/** The same for two records of a shape, whatever its members do. */
export function movedBy(old: Shape, shape: Shape): Point | undefined {
  if (!isOnlyMoved(old, shape)) return undefined;
  const by = { x: shape.x - old.x, y: shape.y - old.y };
  const isMoved = (p: Point | undefined, q: Point | undefined) =>
    p && q ? Math.abs(q.x - p.x - by.x) < NEAR && Math.abs(q.y - p.y - by.y) < NEAR : p === q;
  if (!isMoved(old.begin, shape.begin) || !isMoved(old.end, shape.end)) return undefined;
  const [from = [], to = []] = [old.route, shape.route];
  return from.length === to.length && from.every((p, i) => isMoved(p, to[i])) ? by : undefined;
}
