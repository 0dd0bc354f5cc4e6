import { multiplyMatrix } from '../core/geometry/matrix.ts';
import { hasText } from '../core/model/rich-text.ts';
import { hidesText } from '../core/style/hides-text.ts';
import { textArea } from '../core/style/text-area.ts';
import { type TextLayout, wrapOf } from '../core/text/layout.ts';
import type { Doc, FieldContext, FullStyle, Matrix, Page, Shape, TextRect } from '../core/types/index.ts';
import { blockLayout, fromLayout } from './block-layout.ts';
import { lineTextPlace } from './line-text.ts';
import { styleBeside, textTurn } from './text-turn.ts';

/** A shape's own text as it is drawn. */
export interface WrittenText {
  layout: TextLayout;
  /** Leads from the layout's points into the shape's box; that of a line lies in its parent. */
  toBox: Matrix;
  /** Where it was laid out. */
  rect: TextRect;
  style: FullStyle;
}

/** Where the lines of a shape's own text stand; nothing when it shows none. */
export function writtenText(
  doc: Doc,
  page: Page,
  shape: Shape,
  ownStyle: FullStyle,
  fields?: FieldContext,
): WrittenText | undefined {
  const { text } = shape;
  if (!text || !hasText(shape) || hidesText(doc, shape)) return undefined;
  const { rect, turn, wrap } = shape.kind === 'line' ? lineTextPlace(page, shape) : placeOf(doc, page, shape, ownStyle);
  const style = styleBeside(page, shape, ownStyle, rect);
  const layout = blockLayout(text, style, rect, fields, wrap);
  const toRect = fromLayout(style, rect);
  return { layout, toBox: turn ? multiplyMatrix(turn, toRect) : toRect, rect, style };
}

function placeOf(doc: Doc, page: Page, shape: Shape, style: FullStyle) {
  const rect = textArea(doc, shape, style);
  return { rect, turn: textTurn(page, shape, rect), wrap: wrapOf(shape) };
}
