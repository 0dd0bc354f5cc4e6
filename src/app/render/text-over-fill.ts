import { segsToPath } from '../core/geometry/path.ts';
import { shapeGeometry } from '../core/style/geometry.ts';
import type { TextLayout } from '../core/text/layout.ts';
import type { BlockStyle, Doc, Shape } from '../core/types/index.ts';

/** Inches around a shape, farther than its text runs over it. */
const FAR = 100;

/** Whether letters of a text stand outside the block of w by h points, margins aside, for which it was laid out. */
export function runsOver({ lines }: TextLayout, w: number, h: number, block: BlockStyle): boolean {
  const { marginL = 4, marginR = 4, marginT = 4, marginB = 4 } = block;
  return lines.some(
    line =>
      line.runs.length > 0 &&
      (line.x < -marginL - 1 ||
        line.x + line.w > w + marginR + 1 ||
        line.y - line.ascent / 2 < -marginT ||
        line.y > h + marginB),
  );
}

/** All that lies beside the fill of a shape, as an even-odd path in its box; nothing for one without a fill. */
export function besideFill(doc: Doc, shape: Shape): string | undefined {
  const fills = shape.kind === 'line' ? [] : shapeGeometry(doc, shape).paths.filter(path => path.fill);
  if (fills.length === 0) return undefined;
  const around = `M${-FAR} ${-FAR}H${shape.w + FAR}V${shape.h + FAR}H${-FAR}Z`;
  return around + fills.map(({ segs }) => segsToPath(segs)).join('');
}
