import {
  apply,
  applyToVector,
  IDENTITY,
  invertMatrix,
  multiplyMatrix,
  rotateMatrix,
  scaleMatrix,
  translateMatrix,
} from '../geometry/matrix.ts';
import { polylineToSegs } from '../geometry/polyline.ts';
import { lerpPoint, pointsBounds } from '../geometry/rect.ts';
import type { Matrix, Page, Point, Rect, Segments, Shape } from '../types/index.ts';

/** From the shape's box to its parent's coordinates. */
export function localMatrix({ x, y, w, h, angle, flipX, flipY, locX = 0.5, locY = 0.5 }: Shape): Matrix {
  if (!angle && !flipX && !flipY) return [1, 0, 0, 1, x - locX * w, y - locY * h];
  let M = translateMatrix(-locX * w, -locY * h);
  if (flipX || flipY) M = multiplyMatrix(scaleMatrix(flipX ? -1 : 1, flipY ? -1 : 1), M);
  if (angle) M = multiplyMatrix(rotateMatrix(angle), M);
  return [M[0], M[1], M[2], M[3], M[4] + x, M[5] + y];
}

/** From the coordinates of the shape's parent to the page. */
export function parentMatrix(page: Page, shape: Shape): Matrix {
  let M = IDENTITY;
  for (let up = shape.parent && page.shapes[shape.parent]; up; up = up.parent && page.shapes[up.parent]) {
    M = multiplyMatrix(localMatrix(up), M);
  }
  return M;
}

/** From the shape's box to the page; for a line, from its parent's coordinates. */
export function worldMatrix(page: Page, shape: Shape): Matrix {
  if (!shape.parent) return shape.kind === 'line' ? IDENTITY : localMatrix(shape);
  const M = parentMatrix(page, shape);
  return shape.kind === 'line' ? M : multiplyMatrix(M, localMatrix(shape));
}

/** A page point in the coordinates of the shape's parent. */
export const intoFrame = (page: Page, shape: Shape, p: Point): Point =>
  apply(invertMatrix(parentMatrix(page, shape)), p);

/** A way on the page as it is in the coordinates of the shape's parent. */
export const wayIntoFrame = (page: Page, shape: Shape, way: Point): Point =>
  shape.parent ? applyToVector(invertMatrix(parentMatrix(page, shape)), way) : way;

/** A page point in the shape's own box. */
export const intoBox = (page: Page, shape: Shape, p: Point): Point => apply(invertMatrix(worldMatrix(page, shape)), p);

/** A way on the page as it is in the shape's own box; for a line, in its parent's coordinates. */
export const wayIntoBox = (page: Page, shape: Shape, way: Point): Point =>
  shape.parent || shape.angle || shape.flipX || shape.flipY
    ? applyToVector(invertMatrix(worldMatrix(page, shape)), way)
    : way;

/** A page point in fractions of the shape's own box. */
export function boxFraction(page: Page, shape: Shape, p: Point): Point {
  const { x, y } = intoBox(page, shape, p);
  return { x: x / (shape.w || 1), y: y / (shape.h || 1) };
}

/** The line's points in its parent's coordinates. */
export function routePoints(line: Shape): Point[] {
  if (line.route && line.route.length > 1) return line.route;
  return [line.begin ?? { x: line.x, y: line.y }, line.end ?? { x: line.x + line.w, y: line.y }];
}

declare module '../types/solution.ts' {
  interface SolutionData {
    /** A straight line has the form of a lightning in its middle. */
    zigzag?: boolean;
  }
}

/** Inches from the middle of a lightning to its corners. */
const ZIGZAG = 0.1;

function lightning(a: Point, b: Point): Point[] {
  const length = Math.hypot(b.x - a.x, b.y - a.y) || 1;
  const size = Math.min(ZIGZAG, length / 4);
  const [u, v] = [((b.x - a.x) / length) * size, ((b.y - a.y) / length) * size];
  const middle = lerpPoint(a, b, 0.5);
  return [
    a,
    { x: middle.x + u / 2 + v, y: middle.y + v / 2 - u },
    { x: middle.x - u / 2 - v, y: middle.y - v / 2 + u },
    b,
  ];
}

/** The line's route in its parent's coordinates, with its bulge. */
export function routeSegs(line: Shape): Segments {
  const points = routePoints(line);
  const [a, b] = points;
  if (line.sol?.zigzag && a && b && points.length === 2) return polylineToSegs(lightning(a, b));
  if (!line.arc || !a || !b || points.length > 2) return polylineToSegs(points);
  const length = Math.hypot(b.x - a.x, b.y - a.y) || 1;
  const reach = (2 * line.arc) / length;
  const apex = { x: (a.x + b.x) / 2 - (b.y - a.y) * reach, y: (a.y + b.y) / 2 + (b.x - a.x) * reach };
  const c1 = lerpPoint(a, apex, 0.67);
  const c2 = lerpPoint(b, apex, 0.67);
  return [
    [0, a.x, a.y],
    [2, c1.x, c1.y, c2.x, c2.y, b.x, b.y],
  ];
}

/** The four box corners in page coordinates; a line's route points. */
export function cornerPoints(page: Page, shape: Shape): Point[] {
  const M = worldMatrix(page, shape);
  if (shape.kind === 'line') return routePoints(shape).map(p => apply(M, p));
  const { w, h } = shape;
  return [apply(M, { x: 0, y: 0 }), apply(M, { x: w, y: 0 }), apply(M, { x: w, y: h }), apply(M, { x: 0, y: h })];
}

/** The rectangle around the corners, in page coordinates. */
export function shapeBounds(page: Page, shape: Shape): Rect {
  const { parent, angle, kind, flipX, flipY, w, h, x, y, locX = 0.5, locY = 0.5 } = shape;
  if (parent) return pointsBounds(cornerPoints(page, shape));
  if (kind === 'line') return pointsBounds(routePoints(shape));
  if (angle || !(w >= 0 && h >= 0)) return pointsBounds(cornerPoints(page, shape));
  return { x: x - (flipX ? 1 - locX : locX) * w, y: y - (flipY ? 1 - locY : locY) * h, w, h };
}
