/*
 * Turns the way the pointer has gone since its start into a change of a shape's text rectangle,
 * held in fractions of the shape's box. Each move works from the drag's base page and not from the
 * last preview, so steps don't add up. The drop commits what was previewed last.
 */
import { applyToVector, invertMatrix } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import type { Drag } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Point, Shape, TextBlock } from '../../core/types/index.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';

/** Fractions of the shape's box. */
const MIN_SIDE = 0.05;

/** Moves the rectangle in which a shape's text is laid out, or one of its corners. */
export class TextBlockDrag implements Drag {
  readonly kind = 'textBlock';

  constructor(
    private readonly id: string,
    /** "move", or the letters of a corner. */
    private readonly handle: string,
    private readonly start: Point,
  ) {}

  move(q: Point): void {
    const page = dragBasePage();
    const shape = page.shapes[this.id];
    if (!shape || shape.kind === 'line') return;
    // Only the difference goes through the inverse matrix, which gives it in the shape's own axes,
    // so the text of a turned shape still follows the pointer.
    const by = applyToVector(invertMatrix(worldMatrix(page, shape)), { x: q.x - this.start.x, y: q.y - this.start.y });
    const dx = by.x / (shape.w || 1);
    const dy = by.y / (shape.h || 1);
    // A copy, since this may be the base page's own record, and the sums below change it.
    const block = { ...textBlockOf(shape) };
    const { handle } = this;
    if (handle === 'move') {
      block.x += dx;
      block.y += dy;
    } else {
      if (handle.includes('e')) block.w = Math.max(MIN_SIDE, block.w + dx);
      if (handle.includes('s')) block.h = Math.max(MIN_SIDE, block.h + dy);
      if (handle.includes('w')) {
        // The right edge stays where it is: x 0.2, w 0.5 and dx 0.6 give w 0.05 and x 0.65.
        const right = block.x + block.w;
        block.w = Math.max(MIN_SIDE, block.w - dx);
        block.x = right - block.w;
      }
      if (handle.includes('n')) {
        const bottom = block.y + block.h;
        block.h = Math.max(MIN_SIDE, block.h - dy);
        block.y = bottom - block.h;
      }
    }
    store.preview((_doc, draft) => {
      draft.shapes[this.id]!.textBlock = block;
    });
  }

  drop(): void {
    store.commitPreview('Move Text Block');
  }
}

/**
 * Without a block of its own, a shape 2 wide whose text runs from 0.5 to 1.5 gives x 0.25 and w
 * 0.5.
 */
function textBlockOf(shape: Shape): TextBlock {
  if (shape.textBlock) return shape.textBlock;
  const { l, t, r, b } = shapeGeometry(dragBaseDoc(), shape).text;
  const [w, h] = [shape.w || 1, shape.h || 1];
  return { x: l / w, y: t / h, w: (r - l) / w, h: (b - t) / h };
}
