import { apply } from '../core/geometry/matrix.ts';
import { localMatrix } from '../core/model/frame.ts';
import type { Shape } from '../core/types/index.ts';

/** Gives a shape of a draft page another height; its top edge stays where it is. */
export function resizeDown(shape: Shape, h: number): void {
  if (Math.abs(shape.h - h) < 1e-6) return;
  const corner = { x: 0, y: 0 };
  const before = apply(localMatrix(shape), corner);
  shape.h = h;
  const after = apply(localMatrix(shape), corner);
  shape.x += before.x - after.x;
  shape.y += before.y - after.y;
}
