import { multiplyMatrix, rotateAbout, rotateMatrix, scaleMatrix, translateMatrix } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { inOneLine } from '../../core/style/label-box.ts';
import { textArea } from '../../core/style/text-area.ts';
import { type Wrap, wrapOf } from '../../core/text/layout.ts';
import { textWidth } from '../../core/text/measure.ts';
import type {
  BlockStyle,
  CharStyle,
  Doc,
  FullStyle,
  Matrix,
  Page,
  Shape,
  TextItem,
  TextRect,
} from '../../core/types/index.ts';
import { type DimensionLine, type DimLabel, dimGeometry, isDimension } from '../../render/dimension/dimension.ts';
import { dimensionSize } from '../../render/dimension/dimension-view.tsx';
import { connectorLabelRect } from '../../render/label-frame.ts';
import { lineTextPlace } from '../../render/line-text.ts';
import { planLabel } from '../../render/plan/plan-label.ts';
import { isTurned, rot3dMatrix } from '../../render/rotation3d.ts';
import { textTurn } from '../../render/text-turn.ts';

/** Where a shape's text stands. */
export interface TextPlace {
  /** From the text's own plane, in points from the corner of its block, to page inches. */
  m: Matrix;
  /** The text block with its margins, in points. */
  w: number;
  h: number;
  /** The part of the block where letters stand on the shape, in points from its corner. */
  inner: TextRect;
  /** How far the room for lines goes beyond the block on each side, in points. */
  overhang: number;
  /** By how many points its letters are smaller than their size. */
  less: number | undefined;
  /** The width that lines are broken at. */
  width: number;
  wrap: boolean;
  /** The block follows the height of its text, its top edge staying. */
  grows: boolean;
  /** The height that such a block has at least, in points. */
  least: number;
}

/** A connector's label has room for long lines, but takes presses only in so large a part of it, in inches. */
const LABEL_WIDTH = 2.5;
const LABEL_HEIGHT = 0.5;

/** No block is smaller, so that there is something to press, in inches. */
const MIN_WIDTH = 0.5;
const MIN_HEIGHT = 0.25;

function grown({ l, t, r, b, less }: TextRect): TextRect {
  const dx = Math.max(0, MIN_WIDTH - (r - l)) / 2;
  const dy = Math.max(0, MIN_HEIGHT - (b - t)) / 2;
  return { l: l - dx, t: t - dy, r: r + dx, b: b + dy, ...(less && { less }) };
}

/** The part of a label's room that takes presses: it lies where the text is aligned to. */
function pressedPart({ l, t, r, b }: TextRect, vAlign: BlockStyle['vAlign'], isVertical: boolean): TextRect {
  const side = vAlign === 'top' ? -1 : vAlign === 'bottom' ? 1 : 0;
  const x = (l + r) / 2 + (isVertical ? side * ((r - l - LABEL_WIDTH) / 2) : 0);
  const y = (t + b) / 2 + (isVertical ? 0 : side * ((b - t - LABEL_HEIGHT) / 2));
  const [dx, dy] = [LABEL_WIDTH / 2, LABEL_HEIGHT / 2];
  return { l: x - dx, t: y - dy, r: x + dx, b: y + dy };
}

/** The label of a dimension that shows what is typed. */
export const valueLabel = (page: Page, line: DimensionLine, char: CharStyle): DimLabel =>
  dimGeometry(page, line, dimensionSize(char)).labels.at(-1)!;

/** How far the middle of a line of text lies above its baseline, by its size. */
const MIDDLE = 0.34;

/** The place that a dimension's value, a road's name or the text of a wall has by itself; nothing for other texts. */
function ownPlace(
  page: Page,
  shape: Shape,
  char: CharStyle,
): { rect: TextRect; turn?: Matrix; wrap: Wrap } | undefined {
  if (planLabel(shape)) return lineTextPlace(page, shape);
  if (!isDimension(shape)) return undefined;
  const { text, at, angle, align } = valueLabel(page, shape, char);
  const size = dimensionSize(char);
  const w = Math.max(MIN_WIDTH, textWidth(text, char, 72 * size) / 72);
  const along = align === 'start' ? w / 2 : align === 'end' ? -w / 2 : 0;
  const up = MIDDLE * size;
  const x = at.x + along * Math.cos(angle) + up * Math.sin(angle);
  const y = at.y + along * Math.sin(angle) - up * Math.cos(angle);
  const h = Math.max(MIN_HEIGHT, 1.4 * size);
  const rect = { l: x - w / 2, t: y - h / 2, r: x + w / 2, b: y + h / 2 };
  return { rect, turn: rotateAbout((-angle * 180) / Math.PI, { x, y }), wrap: false };
}

/** The place of a text exactly as the drawing has it, in letters that give way by `most` of their size, if that is said; with an item, that of this one among the texts of a procedure. */
export function textPlace(
  doc: Doc,
  page: Page,
  shape: Shape,
  { char, para, block, effects }: FullStyle,
  item?: TextItem,
  most?: number,
): TextPlace {
  const isLine = shape.kind === 'line';
  const fixed = isLine ? ownPlace(page, shape, char) : undefined;
  // While it is typed, a text needs no room beside its line.
  const isLabel = isLine && !fixed;
  const label = isLabel ? connectorLabelRect(inOneLine(shape)) : undefined;
  const isVertical = block.direction === 'vertical';
  const cell = item && { l: item.x, t: item.y, r: item.x + item.w, b: item.y + item.h };
  const rect: TextRect = label
    ? pressedPart(label.rect, block.vAlign, isVertical)
    : (cell ?? fixed?.rect ?? grown(textArea(doc, shape, { char, para, block }, most)));
  let m = worldMatrix(page, shape);
  if (label) m = multiplyMatrix(m, label.m);
  else if (fixed?.turn) m = multiplyMatrix(m, fixed.turn);
  else if (isTurned(effects.rot3d) && !effects.rot3d.flatText) {
    const flat = rot3dMatrix(effects.rot3d, shape.w, shape.h).slice('matrix('.length, -1);
    const [a = 1, b = 0, c = 0, d = 1, e = 0, f = 0] = flat.split(' ').map(Number);
    m = multiplyMatrix(m, [a, b, c, d, e, f]);
  }
  const turn = textTurn(page, shape, label?.rect ?? rect);
  if (turn) m = multiplyMatrix(m, turn);

  const [across, down] = [(rect.r - rect.l) * 72, (rect.b - rect.t) * 72];
  const corner = isVertical
    ? multiplyMatrix(translateMatrix(rect.l, rect.b), rotateMatrix(90))
    : translateMatrix(rect.l, rect.t);
  const [w, h] = isVertical ? [down, across] : [across, down];
  const { marginL = 4, marginR = 4 } = block;
  const own = isLine || isVertical || cell ? rect : shapeGeometry(doc, shape).text;
  const inner = isVertical
    ? { l: 0, t: 0, r: w, b: h }
    : { l: 72 * (own.l - rect.l), t: 72 * (own.t - rect.t), r: 72 * (own.r - rect.l), b: 72 * (own.b - rect.t) };
  const room = label && (isVertical ? label.rect.b - label.rect.t : label.rect.r - label.rect.l);
  const overhang = room ? 36 * room - w / 2 : 0;
  return {
    m: multiplyMatrix(multiplyMatrix(m, corner), scaleMatrix(1 / 72)),
    w,
    h,
    inner,
    overhang,
    less: rect.less,
    width: Math.max(1, w + 2 * overhang - marginL - marginR),
    wrap: fixed ? fixed.wrap === true : !isLine && !cell && wrapOf(shape) === true,
    grows: !isLine && !cell && Boolean(shape.beh?.textAutoHeight),
    least: 72 * Math.max(MIN_HEIGHT, (shape.beh?.leastHeight ?? 0) - (shape.h - (own.b - own.t))),
  };
}
