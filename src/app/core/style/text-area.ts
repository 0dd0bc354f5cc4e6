import { DEFAULT_SIZE } from '../text/measure.ts';
import { piecesOf, runsOf } from '../text/pieces.ts';
import type { Doc, FullStyle, Shape, TextRect } from '../types/index.ts';
import { shapeGeometry } from './shape-geometry.ts';

/**
 * The rectangle of its box that a shape's text is laid out in: that of its outline, or as much wider as the longest word
 * needs where the outline has room for it.
 */
export function textArea(doc: Doc, shape: Shape, { char, block }: Pick<FullStyle, 'char' | 'block'>): TextRect {
  const { text: rect, textRoom: room } = shapeGeometry(doc, shape);
  if (!room || room.r - room.l <= rect.r - rect.l || !shape.text || block.direction === 'vertical') return rect;
  const { marginL = 4, marginR = 4 } = block;
  let longest = 0;
  for (const para of shape.text.paras) {
    for (const { text, look } of runsOf(para, char, undefined)) {
      // No letter is wider than its size.
      if (text.length * (look.s.size ?? DEFAULT_SIZE) <= longest) continue;
      for (const word of piecesOf(text)) longest = Math.max(longest, look.measure(word.trim()));
    }
  }
  const width = Math.min((longest + marginL + marginR) / 72, room.r - room.l);
  if (width <= rect.r - rect.l) return rect;
  const l = Math.min(Math.max(room.l, (rect.l + rect.r - width) / 2), room.r - width);
  return { ...rect, l, r: l + width };
}
