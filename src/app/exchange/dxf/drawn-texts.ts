import { apply, applyToVector, multiplyMatrix, rotateAbout } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { hasText, textOf } from '../../core/model/rich-text.ts';
import { hidesText } from '../../core/style/hides-text.ts';
import { textArea } from '../../core/style/text-area.ts';
import { writtenItems } from '../../core/style/writing.ts';
import { type LayoutLine, layoutText, type TextLayout, wrapOf } from '../../core/text/layout.ts';
import type {
  CharStyle,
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
import { blockLayout } from '../../render/block-layout.ts';
import type { RenderContext } from '../../render/context.ts';
import { lineTextPlace } from '../../render/line-text.ts';
import { itemColor } from '../../render/text-items.tsx';
import { itemAngle, mirrorAbout, styleBeside, textTurn, writingMirror } from '../../render/text-turn.ts';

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
  return [
    ...writtenItems(ctx.doc, shape).flatMap(item => itemLines(ctx, shape, style, item)),
    ...ownLines(ctx, shape, style),
  ];
}

function ownLines({ doc, page, fc }: RenderContext, shape: Shape, style: FullStyle): DrawnText[] {
  const { text } = shape;
  if (!text || !hasText(shape) || hidesText(doc, shape)) return [];
  const { rect, turn, wrap } = shape.kind === 'line' ? lineTextPlace(page, shape) : textPlace(doc, page, shape, style);
  const beside = styleBeside(page, shape, style, rect);
  const { char, para, block } = beside;
  const { marginL = 4, marginT = 4 } = block;
  const isVertical = block.direction === 'vertical';
  const layout = blockLayout(text, beside, rect, fc?.(shape), wrap);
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
  const { x, y, w, h, size = 10, align = 'center', vAlign = 'middle' } = item;
  const angle = itemAngle(page, shape, item);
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
  return lines.flatMap(line => {
    const own = paras[line.para]?.s?.align ?? usual;
    const height = line.ascent + line.descent;
    const y = line.y - (line.ascent - line.descent) / 2;
    return partsOf(line, own === 'justify' ? 'left' : (own ?? 'center')).map(
      ({ text, x, w, align, s }): DrawnText => ({
        text,
        at: apply(M, { x: x + (align === 'left' ? 0 : align === 'right' ? w : w / 2), y }),
        size: height,
        angle,
        align,
        color: s?.color ?? color,
      }),
    );
  });
}

interface Part extends Pick<DrawnText, 'text' | 'align'> {
  x: number;
  w: number;
  s?: CharStyle;
}

/** What stands apart on a line: its bullet, and the words between tabs. */
function partsOf({ x, w, runs, bullet }: LayoutLine, align: DrawnText['align']): Part[] {
  const parts: Part[] = [{ text: '', x, w, align, s: runs[0]?.s }];
  for (const { text, tab, s, ...run } of runs) {
    const part = parts.at(-1)!;
    if (tab) {
      part.align = parts.length === 1 ? 'left' : part.align;
      const side = tab.align === 'right' || tab.align === 'center' ? tab.align : 'left';
      parts.push({ text: '', x: run.x + run.w, w: 0, align: side });
      continue;
    }
    if (parts.length > 1) part.w = run.x + run.w - part.x;
    part.s ??= s;
    part.text += text;
  }
  if (bullet) parts.unshift({ text: bullet.text, x: bullet.x, w: 0, align: 'left', s: bullet.s });
  return parts.filter(({ text }) => text.trim());
}

/** Degrees, counter-clockwise, of a direction on the page. */
export function angleOf({ x, y }: Point): number {
  const degrees = (Math.atan2(-y, x) * 180) / Math.PI;
  return Math.abs(degrees) < 1e-6 ? 0 : degrees;
}
