import { spanAt } from '../core/geometry/coverage.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import type { LayoutLine, TextLayout } from '../core/text/layout.ts';
import type { BlockStyle, Doc, Point, Shape, TextRect } from '../core/types/index.ts';

/** Whether letters of a text in a rectangle stand outside the part of the outline that is meant for text. */
export function runsOver(
  { lines }: TextLayout,
  rect: TextRect,
  block: BlockStyle,
  { text }: { text: TextRect },
): boolean {
  const { marginL = 4, marginT = 4, direction } = block;
  const isVertical = direction === 'vertical';
  // The rectangle of vertical text is always that of the outline.
  const [w, h] = isVertical ? [rect.b - rect.t, rect.r - rect.l] : [text.r - text.l, text.b - text.t];
  const [l, t] = isVertical ? [0, 0] : [text.l - rect.l, text.t - rect.t];
  const [left, top] = [72 * l - marginL, 72 * t - marginT];
  return lines.some(
    line =>
      line.runs.length > 0 &&
      (line.x < left - 1 ||
        line.x + line.w > left + 72 * w + 1 ||
        line.y - line.ascent / 2 < top ||
        line.y > top + 72 * h),
  );
}

/**
 * The lines of a text that don't stand on the fill of their shape, or only in part; `toBox` leads from the layout into the
 * shape's box.
 */
export function linesBesideFill(
  { lines }: TextLayout,
  doc: Doc,
  shape: Shape,
  toBox: (x: number, y: number) => Point,
): LayoutLine[] {
  const fills = shapeGeometry(doc, shape).paths.flatMap(({ fill, segs }) => (fill ? [segs] : []));
  if (fills.length === 0) return [];
  return lines.filter(({ x, y, w, ascent, runs }) => {
    const corners = [y - 0.75 * ascent, y].flatMap(level => [toBox(x, level), toBox(x + w, level)]);
    return runs.length > 0 && corners.some(p => !spanAt(fills, p.x, p.y));
  });
}
