import { notBuilt } from '../../lib/not-built.ts';
import type { Matrix, Page, Point, Rect, Segments, Shape } from '../types/index.ts';

/** From the shape's box to its parent's coordinates. */
export function localMatrix(_shape: Shape): Matrix {
  return notBuilt('localMatrix');
}

/** From the coordinates of the shape's parent to the page. */
export function parentMatrix(_page: Page, _shape: Shape): Matrix {
  return notBuilt('parentMatrix');
}

/** From the shape's box to the page; for a line, from its parent's coordinates. */
export function worldMatrix(_page: Page, _shape: Shape): Matrix {
  return notBuilt('worldMatrix');
}

/** The line's points in its parent's coordinates. */
export function routePoints(_line: Shape): Point[] {
  return notBuilt('routePoints');
}

/** The line's route in its parent's coordinates, with its bulge. */
export function routeSegs(_line: Shape): Segments {
  return notBuilt('routeSegs');
}

/** The four box corners in page coordinates; a line's route points. */
export function cornerPoints(_page: Page, _shape: Shape): Point[] {
  return notBuilt('cornerPoints');
}

/** The rectangle around the corners, in page coordinates. */
export function shapeBounds(_page: Page, _shape: Shape): Rect {
  return notBuilt('shapeBounds');
}
