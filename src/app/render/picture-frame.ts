/*
 * Finds where a shape's picture lies and the outline around it. A stored box holds parts of the
 * shape's size: x 0.25 in a width of 4 gives 1.
 */
import { arcSegments } from '../core/geometry/curves.ts';
import { polylineToSegs } from '../core/geometry/polyline.ts';
import type { Rect, Segments, Shape } from '../core/types/index.ts';

/** Where a shape shows its picture, in its box. */
export function pictureFrame({ image, w, h }: Shape): Rect {
  const box = image?.box;
  return box ? { x: box.x * w, y: box.y * h, w: box.w * w, h: box.h * h } : { x: 0, y: 0, w, h };
}

/** The outline of that place. */
export function frameSegs(shape: Shape): Segments {
  const { x, y, w, h } = pictureFrame(shape);
  const [right, bottom] = [x + w, y + h];
  if (shape.image?.round) {
    const middle = y + h / 2;
    // The angle 0 lies at the right end of the ellipse, so the path has to start there.
    return [[0, right, middle], ...arcSegments(x + w / 2, middle, w / 2, h / 2, 0, 2 * Math.PI), [3]];
  }
  const corners = [
    { x, y },
    { x: right, y },
    { x: right, y: bottom },
    { x, y: bottom },
  ];
  return polylineToSegs(corners, true);
}
