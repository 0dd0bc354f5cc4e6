import { apply, applyToVector, multiplyMatrix, rotateAbout } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { hasText, textOf } from '../../core/model/rich-text.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { textArea } from '../../core/style/text-area.ts';
import { layoutText, type TextLayout, wrapOf } from '../../core/text/layout.ts';
import type {
  ColorRef,
  Doc,
  FullStyle,
  Matrix,
  Page,
  ParaStyle,
  Point,
  RichText,
  Shape,
  TextItem,
} from '../../core/types/index.ts';
import type { RenderContext } from '../../render/context.ts';
import { lineTextPlace } from '../../render/line-text.ts';
import { itemColor } from '../../render/text-items.tsx';
import { mirrorAbout, textTurn, writingMirror } from '../../render/text-turn.ts';

/** A line of text on the page. */
export interface DrawnText {
  text: string;
  /** The middle of the line, or of its left or right end. */
  at: Point;
  /** Points. */
  size: number;
  /** Degrees, counter-clockwise. */
  angle: number;
  align: 'left' | 'center' | 'right';
  color?: ColorRef;
}

/** All lines of text that a shape shows: its own, and those that its outline comes with. */
export function drawnTexts(ctx: RenderContext, shape: Shape, style: FullStyle): DrawnText[] {
  const items = shape.kind === 'line' ? [] : (shapeGeometry(ctx.doc, shape).extra?.items ?? []);
  const shown = items.filter(item => item.text && !(item.isTitle && hasText(shape)));
  return [...shown.flatMap(item => itemLines(ctx, shape, style, item)), ...ownLines(ctx, shape, style)];
}

function ownLines({ doc, page, fc }: RenderContext, shape: Shape, style: FullStyle): DrawnText[] {
  const { text, beh, dg } = shape;
  if (!text || !hasText(shape) || beh?.hideText || (dg && doc.dataGraphics[dg]?.hideText)) return [];
  const { char, para, block } = style;
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign, direction } = block;
  const { rect, turn, wrap } = shape.kind === 'line' ? lineTextPlace(page, shape) : textPlace(doc, page, shape, style);
  const isVertical = direction === 'vertical';
  const [across, down] = [(rect.r - rect.l) * 72, (rect.b - rect.t) * 72];
  const [w, h] = isVertical ? [down, across] : [across, down];
  const room = [Math.max(1, w - marginL - marginR), Math.max(1, h - marginT - marginB)] as const;
  const layout = layoutText(text, char, para, ...room, vAlign, fc?.(shape), wrap);
  const inRect: Matrix = isVertical
    ? [0, -1 / 72, 1 / 72, 0, rect.l + marginT / 72, rect.b - marginL / 72]
    : [1 / 72, 0, 0, 1 / 72, rect.l + marginL / 72, rect.t + marginT / 72];
  const M = multiplyMatrix(worldMatrix(page, shape), turn ? multiplyMatrix(turn, inRect) : inRect);
  return placed(layout, text, para, M, char.color);
}

function textPlace(doc: Doc, page: Page, shape: Shape, style: FullStyle) {
  const rect = textArea(doc, shape, style);
  return { rect, turn: textTurn(page, shape, rect), wrap: wrapOf(shape) };
}

function itemLines({ page, theme }: RenderContext, shape: Shape, style: FullStyle, item: TextItem): DrawnText[] {
  const { x, y, w, h, size = 10, align = 'center', vAlign = 'middle', angle } = item;
  const text = textOf(item.text);
  const para = { align, lineSpacing: 1.15 };
  const layout = layoutText(text, { ...style.char, size }, para, w * 72, h * 72, vAlign);
  const [cx, cy] = [w * 36, h * 36];
  const mirror = writingMirror(page, shape);
  let M: Matrix = [1 / 72, 0, 0, 1 / 72, x, y];
  if (angle) M = multiplyMatrix(M, rotateAbout(angle, { x: cx, y: cy }));
  if (mirror) M = multiplyMatrix(M, mirrorAbout(mirror, cx, cy));
  return placed(layout, text, para, multiplyMatrix(worldMatrix(page, shape), M), itemColor(item, style, theme));
}

/** The lines of a layout in points, which a matrix takes to the page. */
function placed(
  { lines }: TextLayout,
  { paras }: RichText,
  { align: usual }: ParaStyle,
  M: Matrix,
  color: ColorRef | undefined,
): DrawnText[] {
  const angle = angleOf(applyToVector(M, { x: 1, y: 0 }));
  return lines.map(line => {
    const own = paras[line.para]?.s?.align ?? usual;
    const align = own === 'left' || own === 'right' ? own : 'center';
    const x = line.x + (align === 'left' ? 0 : align === 'right' ? line.w : line.w / 2);
    return {
      text: line.runs.map(run => run.text).join(''),
      at: apply(M, { x, y: line.y - (line.ascent - line.descent) / 2 }),
      size: line.ascent + line.descent,
      angle,
      align,
      color: line.runs[0]?.s.color ?? color,
    };
  });
}

/** Degrees, counter-clockwise, of a direction on the page. */
export function angleOf({ x, y }: Point): number {
  const degrees = (Math.atan2(-y, x) * 180) / Math.PI;
  return Math.abs(degrees) < 1e-6 ? 0 : degrees;
}
