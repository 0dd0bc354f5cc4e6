import { apply } from '../geometry/matrix.ts';
import { mapLinePoints, refitLine } from '../model/line-points.ts';
import type { Matrix, Shape } from '../types/index.ts';
import { type Stance, setStance } from './stance.ts';

/** Takes a shape of a draft into another frame, where it looks as before: `M` leads there from its old one. */
export function reframe(shape: Shape, M: Matrix, stance: Stance): void {
  if (shape.kind !== 'line') {
    Object.assign(shape, apply(M, shape));
    setStance(shape, stance);
    return;
  }
  mapLinePoints(shape, p => apply(M, p));
  refitLine(shape);
  const [a, b, c, d] = M;
  if (shape.arc && a * d < b * c) shape.arc = -shape.arc;
}
