import { centerOf, pointInRect } from '../../core/geometry/rect.ts';
import type { Rect, Shape } from '../../core/types/index.ts';

/** Inches between a text and the edge of its block. */
const MARGIN = 4 / 72;

/** Puts the text of an upright shape where a file has it, if that is beside the shape; inside the shape knows better. */
export function placeLabel(shape: Shape, label: Rect): void {
  const { w, h } = shape;
  const [left, top] = [shape.x - w / 2, shape.y - h / 2];
  if (pointInRect({ x: left, y: top, w, h }, centerOf(label))) return;
  const isAbove = label.y + label.h <= top + h / 4;
  const isBelow = label.y >= top + (3 * h) / 4;
  shape.textBlock = {
    x: (label.x - MARGIN - left) / w,
    y: (label.y - MARGIN - top) / h,
    w: (label.w + 2 * MARGIN) / w,
    h: (label.h + 2 * MARGIN) / h,
  };
  // Where it has more lines here, it grows away from the shape.
  const vAlign = isAbove ? 'bottom' : isBelow ? 'top' : 'middle';
  shape.style = { ...shape.style, block: { ...shape.style?.block, vAlign } };
}

/** Where the text of a shape stands that was put beside it, as a file says it. */
export function labelBeside({ x, y, w, h, textBlock }: Shape): Rect | undefined {
  if (!textBlock) return undefined;
  return {
    x: x + (textBlock.x - 0.5) * w + MARGIN,
    y: y + (textBlock.y - 0.5) * h + MARGIN,
    w: textBlock.w * w - 2 * MARGIN,
    h: textBlock.h * h - 2 * MARGIN,
  };
}
