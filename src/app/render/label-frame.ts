import { translateMatrix } from '../core/geometry/matrix.ts';
import { pointAtFraction } from '../core/geometry/polyline.ts';
import { routePoints } from '../core/model/frame.ts';
import type { Matrix, Point, Shape, TextRect } from '../core/types/index.ts';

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
  const { textPos = 0.5, textOffset = { x: 0, y: 0 } } = line.conn ?? {};
  const { p } = pointAtFraction(routePoints(line), textPos);
  const center = { x: p.x + textOffset.x, y: p.y + textOffset.y };
  return { rect: { l: -2, t: -0.5, r: 2, b: 0.5 }, m: translateMatrix(center.x, center.y), center };
}
