import { apply } from '../core/geometry/matrix.ts';
import { localMatrix } from '../core/model/frame.ts';
import type { Shape } from '../core/types/index.ts';

/** Gives a shape of a draft page another height; its top edge stays where it is. */
export const resizeDown = (shape: Shape, h: number): void => resizeFromCorner(shape, 'h', h);

/** Gives a shape of a draft page another width; its left edge stays where it is. */
export const resizeRight = (shape: Shape, w: number): void => resizeFromCorner(shape, 'w', w);

function resizeFromCorner(shape: Shape, side: 'w' | 'h', length: number): void {
  if (Math.abs(shape[side] - length) < 1e-6) return;
  const corner = { x: 0, y: 0 };
  const before = apply(localMatrix(shape), corner);
  shape[side] = length;
  const after = apply(localMatrix(shape), corner);
  shape.x += before.x - after.x;
  shape.y += before.y - after.y;
}
