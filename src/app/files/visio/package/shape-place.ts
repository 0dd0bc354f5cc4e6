import { apply, multiplyMatrix, scaleMatrix } from '../../../core/geometry/matrix.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import type { Matrix, Point, Shape } from '../../../core/types/index.ts';
import { toDegrees } from './read-style.ts';
import type { ShapeCells } from './shape-cells.ts';

/** Where a shape stands: the group around it, the height from which it counts, and where its group begins. */
export interface ShapePlace {
  parent?: Shape;
  height: number;
  left: number;
  /** The master of the group. */
  masterId?: string;
  /** The program itself wrote the group. */
  isOwn?: boolean;
}

/** Where the members of a group stand. */
export const insideOf = ({ frame }: ShapeCells): Pick<ShapePlace, 'height' | 'left'> => ({
  height: Math.max(frame.height, 0),
  left: frame.left,
});

type PlacedBox = Pick<Shape, 'x' | 'y' | 'w' | 'h' | 'locX' | 'locY' | 'angle' | 'flipX' | 'flipY'>;

/** The shape's pin, size and turn. */
export function boxOf(cells: ShapeCells, { height: parentHeight, left: parentLeft }: ShapePlace): PlacedBox {
  const { width, height, left, top } = cells.frame;
  const [w, h] = [Math.abs(width) || 0.001, Math.abs(height) || 0.001];
  const locX = width ? (cells.num('LocPinX', width / 2) - left) / w : 0.5;
  const locY = height ? (top - cells.num('LocPinY', height / 2)) / h : 0.5;
  const box: PlacedBox = {
    x: cells.num('PinX') - parentLeft,
    y: parentHeight - cells.num('PinY'),
    w,
    h,
    locX,
    locY,
  };
  const angle = toDegrees(cells.num('Angle'));
  const turned = ((angle % 360) + 360) % 360;
  if (turned > 1e-6 && turned < 360 - 1e-6) box.angle = turned;
  if (cells.num('FlipX')) box.flipX = true;
  if (cells.num('FlipY')) box.flipY = true;
  return box;
}

/** The begin and the end of a one-dimensional shape. */
export const endsOf = (cells: ShapeCells, { height, left }: ShapePlace): [Point, Point] => [
  { x: cells.num('BeginX') - left, y: height - cells.num('BeginY') },
  { x: cells.num('EndX') - left, y: height - cells.num('EndY') },
];

const matrixOf = (box: PlacedBox): Matrix => localMatrix({ id: '', name: '', kind: 'shape', ...box });

/** From the shape's box to its parent's coordinates. */
export const boxMatrix = (cells: ShapeCells, place: ShapePlace): Matrix => matrixOf(boxOf(cells, place));

/** From the shape's own frame, y upwards, to its parent's coordinates. Lines have no height to count from. */
export function fromOwnFrame(cells: ShapeCells, place: ShapePlace): Matrix {
  const { width, height } = cells.frame;
  const pin = { locX: cells.num('LocPinX', width / 2), locY: -cells.num('LocPinY', height / 2) };
  return multiplyMatrix(matrixOf({ ...boxOf(cells, place), w: 1, h: 1, ...pin }), scaleMatrix(1, -1));
}

/** Where a text is pinned, and the degrees by which it is turned. */
export interface TextStance {
  at: Point;
  angle: number;
}

/** How the shape's text stands in its parent's coordinates. */
export function textStance(cells: ShapeCells, place: ShapePlace): TextStance {
  const { width, height } = cells.frame;
  const pin = { x: cells.num('TxtPinX', width / 2), y: cells.num('TxtPinY', height / 2) };
  return {
    at: apply(fromOwnFrame(cells, place), pin),
    angle: toDegrees(cells.num('Angle') + cells.num('TxtAngle')),
  };
}
