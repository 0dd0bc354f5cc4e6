import { apply, enlargement, multiplyMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { textOf } from '../../core/model/rich-text.ts';
import { textWidth } from '../../core/text/measure.ts';
import type { FillStyle, Matrix, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { straightLine } from '../straight-line.ts';
import { isSolidLinetype } from './dashes.ts';
import { LETTER_SIZE, lineWidth } from './dxf-svg.ts';
import type { DxfPath, DxfTextItem } from './model.ts';
import { cadTextOffset, estimateTextWidth, leftOf, pitchOf, readable, textFrame, wrapCadText } from './text-lines.ts';

/** A shape that has no id yet. */
export type NewShape = Omit<Shape, 'id'>;

const PATTERNS: readonly (readonly [name: RegExp, pattern: number])[] = [
  [/^DOT/, 3],
  [/DASHDOT|CENTER/, 4],
  [/DIVIDE/, 5],
  [/BORDER/, 6],
  [/PHANTOM/, 8],
  [/HIDDEN/, 11],
];

/** The line pattern that looks most like a linetype. */
function linePatternOfLinetype(name: string): number {
  if (isSolidLinetype(name)) return 1;
  const upper = name.toUpperCase();
  return PATTERNS.find(([is]) => is.test(upper))?.[1] ?? 2;
}

function fillOf(fill: DxfPath['fill'], color: string): FillStyle {
  if (fill === undefined) return { type: 'none' };
  if (fill === 'solid') return { type: 'solid', color };
  return { type: 'pattern', pattern: fill, color, color2: '#ffffff', transparency: 0 };
}

/** A line or an area as a shape; nothing for a path without points. The matrix leads from the drawing to the shape's parent. */
export function pathShape({ segs, fill, lw, lt, width }: DxfPath, M: Matrix, color: string): NewShape | undefined {
  const placed = transformSegs(segs, M);
  const box = pathBounds(placed);
  if (!box) return undefined;
  const isFilled = fill !== undefined;
  const thickness = width ? width * enlargement(M) : lineWidth(lw) / 25.4;
  if (!isFilled && !box.w && !box.h) return dotShape(box, thickness, color);
  const line = isFilled
    ? { pattern: 0 }
    : {
        color,
        weight: rounded(thickness * 72, 2),
        pattern: linePatternOfLinetype(lt),
        ...(width && { cap: 'flat' as const }),
      };
  const stroke = isFilled ? undefined : straightLine(placed, line);
  if (stroke) return stroke;
  const w = Math.max(box.w, 0.0001);
  const h = Math.max(box.h, 0.0001);
  const inBox = multiplyMatrix(scaleMatrix(1 / w, 1 / h), translateMatrix(-box.x, -box.y));
  return {
    kind: 'shape',
    name: isFilled ? 'Hatch' : segs.some(([kind]) => kind === 3) ? 'Polygon' : 'Polyline',
    x: box.x + box.w / 2,
    y: box.y + box.h / 2,
    w,
    h,
    geom: { t: 'path', paths: [{ segs: transformSegs(placed, inBox), fill: isFilled, stroke: !isFilled }] },
    style: { fill: fillOf(fill, color), line },
  };
}

const dotShape = ({ x, y }: Point, size: number, color: string): NewShape => ({
  kind: 'shape',
  name: 'Point',
  x,
  y,
  w: size,
  h: size,
  geom: { t: 'preset', p: 'ellipse' },
  style: { fill: { type: 'solid', color }, line: { pattern: 0 } },
});

/** How long a line is in letters of the usual width, in drawing units. */
const lengthOf = ({ text, h, font = 'Arial' }: DxfTextItem): number =>
  (textWidth(text, { font, size: 100 }) / 100) * LETTER_SIZE * h;

/** Shapes have no narrow letters: a text that would be too long between its two points has smaller ones. */
function fitted(item: DxfTextItem): DxfTextItem {
  const { span, h } = item;
  const length = span ? lengthOf(item) : 0;
  return span && length > span ? { ...item, h: (h * span) / length } : item;
}

/** A text as a text box. `scale` is how many inches a drawing unit becomes. */
export function textShape(given: DxfTextItem, M: Matrix, scale: number, color: string): NewShape {
  const item = readable(fitted(given));
  const { h, rot, span, width = 0, font = 'Arial', halign, valign } = item;
  const lines = wrapCadText(item);
  const pitch = pitchOf(item);
  const w = span ?? Math.max(width, estimateTextWidth(item, lines) * 1.2 + 0.5 * h);
  const apart = span ? Math.max(0, span - lengthOf(item)) / item.text.length : 0;
  const baseline = cadTextOffset(item, lines.length);
  const top = baseline + 1.15 * h;
  const bottom = baseline - (lines.length - 1) * pitch - 0.35 * h;
  const middle = { x: leftOf(item, w) + w / 2, y: (top + bottom) / 2 };
  const angle = rounded(rot, 4);
  return {
    kind: 'shape',
    name: 'Text',
    ...apply(M, apply(textFrame(item), middle)),
    w: Math.max(0.05, w * scale),
    h: Math.max(0.05, (top - bottom) * scale),
    ...(angle && { angle }),
    geom: { t: 'preset', p: 'rect' },
    style: {
      fill: { type: 'none' },
      line: { pattern: 0 },
      char: {
        size: Math.max(1, rounded(LETTER_SIZE * h * scale * 72, 2)),
        color,
        font,
        ...(apart > 0.001 * h && { spacing: rounded(apart * scale * 72, 2) }),
      },
      para: { align: halign, lineSpacing: rounded(pitch / (LETTER_SIZE * h), 3) },
      block: { marginL: 0, marginR: 0, marginT: 0, marginB: 0, vAlign: valign === 'baseline' ? 'bottom' : valign },
    },
    // Only a text that had a width is wrapped when somebody writes more.
    beh: { isTextBox: true, ...((span || !width) && { textAutoWidth: true }) },
    text: textOf(lines.join('\n')),
  };
}
