import { translateMatrix } from '../core/geometry/matrix.ts';
import { labelPoint } from '../core/model/label-point.ts';
import { layoutText } from '../core/text/layout.ts';
import type { FullStyle, Matrix, Point, Rect, Shape, TextRect } from '../core/types/index.ts';

export interface LabelFrame {
  /** The text rectangle, centred on the origin. */
  rect: TextRect;
  /** From the rectangle to the coordinates of the line's parent. */
  m: Matrix;
  /** The label point in the coordinates of the line's parent. */
  center: Point;
}

/** The frame in which a line's text is laid out. */
export function connectorLabelRect(line: Shape): LabelFrame {
  const center = labelPoint(line);
  return { rect: { l: -2, t: -0.5, r: 2, b: 0.5 }, m: translateMatrix(center.x, center.y), center };
}

/** The box that a line's text covers, in the coordinates of the line's parent; undefined when there is nothing to see. */
export function labelBox(line: Shape, { char, para, block }: FullStyle): Rect | undefined {
  if (!line.text) return undefined;
  const { rect, center } = connectorLabelRect(line);
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle', direction } = block;
  const isVertical = direction === 'vertical';
  const [across, down] = [(rect.r - rect.l) * 72, (rect.b - rect.t) * 72];
  const [w, h] = isVertical ? [down, across] : [across, down];
  const { lines, empty } = layoutText(
    line.text,
    char,
    para,
    Math.max(1, w - marginL - marginR),
    Math.max(1, h - marginT - marginB),
    vAlign,
    undefined,
    false,
  );
  if (empty) return undefined;
  const left = Math.min(...lines.map(({ x }) => x)) + marginL;
  const right = Math.max(...lines.map(({ x, w }) => x + w)) + marginL;
  const top = Math.min(...lines.map(({ y, ascent }) => y - ascent)) + marginT;
  const bottom = Math.max(...lines.map(({ y, descent }) => y + descent)) + marginT;
  const box = isVertical
    ? { x: rect.l + top / 72, y: rect.b - right / 72, w: (bottom - top) / 72, h: (right - left) / 72 }
    : { x: rect.l + left / 72, y: rect.t + top / 72, w: (right - left) / 72, h: (bottom - top) / 72 };
  return { ...box, x: box.x + center.x, y: box.y + center.y };
}
