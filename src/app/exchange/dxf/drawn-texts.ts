/*
 * Turns the text of a shape into single lines, each with a place, size, angle and alignment on the
 * page. The shape's own text and the items that its outline brings are both laid out in points,
 * get a matrix from there to the page, and then go through `placed`. That splits a line where a
 * bullet or tab makes pieces stand apart, and takes the anchor of each piece through the matrix.
 */
import { apply, applyToVector, multiplyMatrix, rotateAbout } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { writtenItems } from '../../core/style/writing.ts';
import { layoutText, type TextLayout } from '../../core/text/layout.ts';
import type { LayoutLine } from '../../core/text/layout-line.ts';
import type {
  CharStyle,
  ColorRef,
  FullStyle,
  Matrix,
  ParaStyle,
  Point,
  RichText,
  Shape,
  TextItem,
} from '../../core/types/index.ts';
import type { RenderContext } from '../../render/context.ts';
import { itemColor } from '../../render/text-items.tsx';
import { itemAngle, mirrorAbout, writingMirror } from '../../render/text-turn.ts';
import { writtenText } from '../../render/written-text.ts';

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

function ownLines({ doc, page, fc }: RenderContext, shape: Shape, own: FullStyle): DrawnText[] {
  const written = writtenText(doc, page, shape, own, fc?.(shape));
  if (!written) return [];
  const { layout, toBox, style } = written;
  return placed(layout, shape.text!, style.para, multiplyMatrix(worldMatrix(page, shape), toBox), style.char.color);
}

function itemLines({ page, theme }: RenderContext, shape: Shape, style: FullStyle, item: TextItem): DrawnText[] {
  const { x, y, w, h, size = 10, align = 'center', vAlign = 'middle' } = item;
  const angle = itemAngle(page, shape, item);
  const text = textOf(item.text);
  const para = { align, lineSpacing: 1.15 };
  const layout = layoutText(text, { ...style.char, size }, para, w * 72, h * 72, vAlign);
  const [cx, cy] = [w * 36, h * 36];
  const mirror = writingMirror(page, shape);
  // The matrix multiplied last applies first: a point of the layout is mirrored, then turned about
  // the middle of the box, both in points, and only then scaled to inches and moved to x and y. So
  // `cx` and `cy` must be in points too: w * 36 is half of w * 72.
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
    // The middle between the line's top and bottom, not its baseline: with a baseline at 20, an
    // ascent of 9 and a descent of 3, the line reaches from 11 to 23 and y is 17.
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
      // The first part starts with the width of the whole line, so its middle or right end would
      // lie wrong once a tab follows. Anchored at the left, it needs only its x.
      part.align = parts.length === 1 ? 'left' : part.align;
      const side = tab.align === 'right' || tab.align === 'center' ? tab.align : 'left';
      parts.push({ text: '', x: run.x + run.w, w: 0, align: side });
      continue;
    }
    // A part after a tab grows with its runs. From a right tab ending at 100 with text up to 130,
    // w becomes 30 and `placed` anchors the part at 130; a centred one gets 115.
    if (parts.length > 1) part.w = run.x + run.w - part.x;
    part.s ??= s;
    part.text += text;
  }
  if (bullet) parts.unshift({ text: bullet.text, x: bullet.x, w: 0, align: 'left', s: bullet.s });
  return parts.filter(({ text }) => text.trim());
}

/** Degrees, counter-clockwise, of a direction on the page. */
export function angleOf({ x, y }: Point): number {
  // The page's y points down, so it is negated: the direction (0, -1) gives 90. Rounding noise and
  // negative zero both become a plain 0.
  const degrees = (Math.atan2(-y, x) * 180) / Math.PI;
  return Math.abs(degrees) < 1e-6 ? 0 : degrees;
}
