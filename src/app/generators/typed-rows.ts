import { clamp } from '../core/geometry/rect.ts';
import type { Shape } from '../core/types/index.ts';
import { letterScale } from './letter-scale.ts';

/** How high the rows of a table are in which the user types, in inches, with letters of the usual 7 points. */
export const TYPED_ROW = 0.2;

const MOST_ROWS = 200;

/** The rows of such a table, heads included. They are as high as its lines, so a taller table has more of them. */
export function typedRows(shape: Shape, h: number, row = TYPED_ROW): { scale: number; rowH: number; count: number } {
  const scale = letterScale(shape, 7);
  const rowH = scale * row;
  return { scale, rowH, count: clamp(Math.ceil(h / rowH - 0.05), 1, MOST_ROWS) };
}
