import { textArea } from '../core/style/text-area.ts';
import { layoutText, type TextLayout, type Wrap, wrapOf } from '../core/text/layout.ts';
import type { Doc, FieldContext, FullStyle, Matrix, RichText, Shape, TextRect } from '../core/types/index.ts';

/** The length of lines in a rectangle, and the height that they have, in points. */
export function roomInBlock({ block }: Pick<FullStyle, 'block'>, { l, t, r, b }: TextRect): { w: number; h: number } {
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, direction } = block;
  const [across, down] = [(r - l) * 72, (b - t) * 72];
  const isVertical = direction === 'vertical';
  return {
    w: Math.max(1, (isVertical ? down : across) - marginL - marginR),
    h: Math.max(1, (isVertical ? across : down) - marginT - marginB),
  };
}

/** The text of a shape as it is drawn in a rectangle of its box. */
export function blockLayout(
  text: RichText,
  style: FullStyle,
  rect: TextRect,
  fields: FieldContext | undefined,
  wrap: Wrap,
): TextLayout {
  const { char, para, block } = style;
  const { marginL = 4, marginR = 4, vAlign = 'middle' } = block;
  const { w, h } = roomInBlock(style, rect);
  return layoutText(text, char, para, w, h, vAlign, {
    fields,
    wrap,
    margin: Math.min(marginL, marginR),
    less: rect.less,
  });
}

/** Leads from the points of such a layout into the box of its shape. */
export function fromLayout({ block }: Pick<FullStyle, 'block'>, { l, t, b }: TextRect): Matrix {
  const { marginL = 4, marginT = 4, direction } = block;
  return direction === 'vertical'
    ? [0, -1 / 72, 1 / 72, 0, l + marginT / 72, b - marginL / 72]
    : [1 / 72, 0, 0, 1 / 72, l + marginL / 72, t + marginT / 72];
}

/** By how many points a shape's letters are drawn smaller than their size, for its words to have room. */
export function pointsLess(doc: Doc, shape: Shape, style: FullStyle): number {
  if (!shape.text) return 0;
  const rect = textArea(doc, shape, style);
  return rect.less ?? blockLayout(shape.text, style, rect, undefined, wrapOf(shape)).less ?? 0;
}
