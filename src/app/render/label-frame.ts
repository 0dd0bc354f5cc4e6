import { translateMatrix } from '../core/geometry/matrix.ts';
import { labelPoint } from '../core/model/label-point.ts';
import { labelRoom } from '../core/style/label-box.ts';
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
  const center = labelPoint(line);
  return { rect: labelRoom(line), m: translateMatrix(center.x, center.y), center };
}
