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
  const { l, t, r, b } = isVertical ? rect : text;
  const w = 72 * (isVertical ? b - t : r - l);
  const h = 72 * (isVertical ? r - l : b - t);
  const left = isVertical ? -marginL : 72 * (l - rect.l) - marginL;
  const top = isVertical ? -marginT : 72 * (t - rect.t) - marginT;
  return lines.some(
    line =>
      line.runs.length > 0 &&
      (line.x < left - 1 || line.x + line.w > left + w + 1 || line.y - line.ascent / 2 < top || line.y > top + h),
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
