import { labelPoint } from '../model/label-point.ts';
import { layoutText } from '../text/layout.ts';
import type { FullStyle, Rect, Shape, TextRect } from '../types/index.ts';

/** The room in which a line's text is laid out, about its middle. */
export const LABEL_ROOM: TextRect = { l: -2, t: -0.5, r: 2, b: 0.5 };

/** The same for a line whose text may be broken into short lines. */
export function labelRoom({ conn }: Pick<Shape, 'conn'>): TextRect {
  const half = (conn?.textWidth ?? 0) / 2;
  return half > 0 ? { ...LABEL_ROOM, l: -half, r: half } : LABEL_ROOM;
}

/** A line with its text as it was typed, however short the line is. */
export function inOneLine(line: Shape): Shape {
  if (line.conn?.textWidth === undefined) return line;
  const { textWidth: _, ...conn } = line.conn;
  return { ...line, conn };
}

/** What a line's text covers, about its middle; undefined when there is nothing to see. */
export function labelExtent({ text, conn }: Shape, { char, para, block }: FullStyle): Rect | undefined {
  if (!text) return undefined;
  const rect = labelRoom({ conn });
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4, vAlign = 'middle', direction } = block;
  const isVertical = direction === 'vertical';
  const [across, down] = [(rect.r - rect.l) * 72, (rect.b - rect.t) * 72];
  const [w, h] = isVertical ? [down, across] : [across, down];
  const room = [Math.max(1, w - marginL - marginR), Math.max(1, h - marginT - marginB)] as const;
  const { lines, empty } = layoutText(text, char, para, ...room, vAlign, { wrap: rect !== LABEL_ROOM });
  if (empty) return undefined;
  const left = Math.min(...lines.map(({ x }) => x)) + marginL;
  const right = Math.max(...lines.map(({ x, w }) => x + w)) + marginL;
  const top = Math.min(...lines.map(({ y, ascent }) => y - ascent)) + marginT;
  const bottom = Math.max(...lines.map(({ y, descent }) => y + descent)) + marginT;
  return isVertical
    ? { x: rect.l + top / 72, y: rect.b - right / 72, w: (bottom - top) / 72, h: (right - left) / 72 }
    : { x: rect.l + left / 72, y: rect.t + top / 72, w: (right - left) / 72, h: (bottom - top) / 72 };
}

/** The box that a line's text covers, in the coordinates of the line's parent; undefined when there is nothing to see. */
export function labelBox(line: Shape, style: FullStyle): Rect | undefined {
  const extent = labelExtent(line, style);
  const { x, y } = labelPoint(line);
  return extent && { ...extent, x: extent.x + x, y: extent.y + y };
}
