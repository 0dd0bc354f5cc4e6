import { apply } from '../../core/geometry/matrix.ts';
import { lerpPoint, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { isSheetBorder } from '../../core/pages/sheet.ts';
import { geomOf, vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { type Edge, edgeMiddle, shapeSegments } from './edges.ts';
import { lineIntersection } from './line.ts';

/** A straight line that dimensions measure to, in page coordinates. */
export interface Stretch {
  a: Point;
  b: Point;
  /** An edge, of a wall its faces, the line in its middle, and what closes ends that are free. */
  role: 'edge' | 'left' | 'right' | 'middle' | 'start' | 'finish';
  /** Which side of the outline it belongs to. */
  side: number;
}

/** Connectors go where their shapes are, and dimensions measure them all the same. */
export const isMeasurable = (doc: Doc, shape: Shape | undefined): shape is Shape =>
  shape !== undefined &&
  shape.kind !== 'guide' &&
  !isDimension(shape) &&
  (shape.kind !== 'line' || isWall(shape) || !shape.conn?.dynamic) &&
  !isSheetBorder(geomOf(doc, shape));

const isStraight = ({ a, b, c1, c2 }: Edge): boolean => !(c1 && c2) && pointDistance(a, b) > 1e-9;

/** The lines of a shape, in an order that holds for as long as its outline has the same corners. */
export function stretchesOf(doc: Doc, page: Page, shape: Shape): Stretch[] {
  if (isWall(shape)) return stretchesOfWall(doc, page, shape);
  const wall = shape.sol?.opening && page.shapes[shape.sol.inWall?.id ?? ''];
  if (wall) return jambsOf(page, shape, wallWidthOf(wall));
  return shapeSegments(doc, page, shape)
    .filter(isStraight)
    .map(({ a, b }, side) => ({ a, b, role: 'edge', side }));
}

/** Where a wall ends at a door or window; its leaf and glass aren't measured. */
function jambsOf(page: Page, opening: Shape, thickness: number): Stretch[] {
  const M = worldMatrix(page, opening);
  const middle = (opening.sol!.wallY ?? 0.5) * opening.h;
  return [0, opening.w].map((x, side) => ({
    a: apply(M, { x, y: middle - thickness / 2 }),
    b: apply(M, { x, y: middle + thickness / 2 }),
    role: 'edge',
    side,
  }));
}

/** Faces end where those of two walls meet at a corner outside. */
function stretchesOfWall(doc: Doc, page: Page, wall: Shape): Stretch[] {
  const half = wallWidthOf(wall) / 2;
  return vertexPolylines(doc, page, wall).flatMap(({ pts, closed }) => {
    const all = closed ? [...pts, pts[0]!] : pts;
    return all.slice(1).flatMap((end, side): Stretch[] => {
      const start = all[side]!;
      if (pointDistance(start, end) < 1e-9) return [];
      const { x, y } = unitVector({ x: end.x - start.x, y: end.y - start.y });
      const at = (p: Point, along: number, beside: number) => ({
        x: p.x + along * x - beside * y,
        y: p.y + along * y + beside * x,
      });
      const face = (by: number) => ({ a: at(start, -half, by), b: at(end, half, by), side });
      const stretches: Stretch[] = [
        { ...face(-half), role: 'left' },
        { ...face(half), role: 'right' },
        { a: start, b: end, role: 'middle', side },
      ];
      const [isFirst, isLast] = [!closed && side === 0, !closed && side === all.length - 2];
      if (isFirst) stretches.push({ a: at(start, -half, -half), b: at(start, -half, half), role: 'start', side });
      if (isLast) stretches.push({ a: at(end, half, -half), b: at(end, half, half), role: 'finish', side });
      return stretches;
    });
  });
}

const wayOf = (a: Point, b: Point): Point => unitVector({ x: b.x - a.x, y: b.y - a.y });

/** The point that lies as far along a vector from another one. */
const beyond = (p: Point, from: Point, to: Point, by: number): Point => ({
  x: p.x + by * (to.x - from.x),
  y: p.y + by * (to.y - from.y),
});

/**
 * The centre of a curve that is an arc of a circle or an ellipse. What tells it doesn't depend on how the curve was stretched,
 * so an arc stays one.
 */
export function arcCenter({ a, b, c1, c2 }: Edge): Point | undefined {
  if (!c1 || !c2 || pointDistance(a, b) < 1e-9) return undefined;
  const middle = lerpPoint(a, b, 0.5);
  const corner = lineIntersection({ a, d: wayOf(a, c1) }, { a: b, d: wayOf(c2, b) });
  const isHalf = pointDistance(beyond(c1, a, b, 1), c2) < 1e-3 * pointDistance(a, b);
  if (!corner || isHalf) return isHalf ? middle : undefined;
  const [one, two] = [pointDistance(a, c1) / pointDistance(a, corner), pointDistance(b, c2) / pointDistance(b, corner)];
  // Of a full turn's quarter it is 0.55, of the shortest arcs two thirds.
  const part = 1.5 * one;
  if (Math.abs(one - two) > 2e-3 || part >= 1 || part < 0.1) return undefined;
  return beyond(middle, corner, middle, part ** 2 / (4 * (1 - part)));
}

/**
 * Where the edges beside each rounded corner would meet, and the centres of arcs: that is where a part with such corners is
 * measured from.
 */
export function roundedCorners(edges: readonly Edge[]): Point[] {
  return [...meetings(edges), ...edges.flatMap(edge => arcCenter(edge) ?? [])];
}

function meetings(edges: readonly Edge[]): Point[] {
  const isSame = (p: Point, q: Point) => pointDistance(p, q) < 1e-6;
  return edges.flatMap(({ a, b, c1, c2 }, i) => {
    const [one, two] = [edges.at(i - 1)!, edges[(i + 1) % edges.length]!];
    if (!c1 || !c2 || !isStraight(one) || !isStraight(two) || !isSame(one.b, a) || !isSame(two.a, b)) return [];
    const [into, out] = [wayOf(one.a, one.b), wayOf(two.a, two.b)];
    const isSmooth = isSame(wayOf(a, c1), into) && isSame(wayOf(c2, b), out);
    const corner = isSmooth && lineIntersection({ a, d: into }, { a: b, d: out });
    return corner ? [corner] : [];
  });
}

/** The corners of a shape, the middles of its edges and its own, in an order that holds like that of its lines. */
export function spotsOf(doc: Doc, page: Page, shape: Shape): Point[] {
  if (isWall(shape)) return [];
  if (shape.sol?.opening && shape.sol.inWall) return stretchesOf(doc, page, shape).flatMap(({ a, b }) => [a, b]);
  const edges = shapeSegments(doc, page, shape);
  const middle = apply(worldMatrix(page, shape), { x: shape.w / 2, y: shape.h / 2 });
  return [
    ...edges.flatMap(edge => [edge.a, edge.b]),
    ...edges.filter(isStraight).map(edgeMiddle),
    ...(shape.kind === 'line' ? [] : [middle]),
    ...roundedCorners(edges),
  ];
}
