/*
 * Reads an element's transform attribute as a six-number matrix, with the identity matrix for
 * elements that have none or aren't graphics.
 */
import { IDENTITY } from '../../core/geometry/matrix.ts';
import type { Matrix } from '../../core/types/index.ts';

export const matrixOf = ({ a, b, c, d, e, f }: DOMMatrixReadOnly | SVGMatrix): Matrix => [a, b, c, d, e, f];

/** What an element's own transform does to it. */
export function ownMatrix(element: Element): Matrix {
  // Consolidating joins the whole list into one transform, and gives null for an empty list.
  const own = element instanceof SVGGraphicsElement && element.transform.baseVal.consolidate();
  return own ? matrixOf(own.matrix) : IDENTITY;
}
