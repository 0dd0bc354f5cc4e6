import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { clamp, lerpPoint, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import { takesPart } from '../../core/model/layers.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isWall } from '../../render/plan/walls.tsx';

/** A straight piece of a wall's outline, in page coordinates. */
export interface Side {
  a: Point;
  b: Point;
  length: number;
  /** Inches along the outline before it. */
  from: number;
}

/** The sides of a wall, from the start of its outline on. */
export function wallSides(doc: Doc, page: Page, wall: Shape): Side[] {
  const sides: Side[] = [];
  let from = 0;
  for (const { pts, closed } of vertexPolylines(doc, page, wall)) {
    const points = closed ? [...pts, pts[0]!] : pts;
    for (let i = 1; i < points.length; i++) {
      const [a, b] = [points[i - 1]!, points[i]!];
      const length = pointDistance(a, b);
      if (length < 1e-9) continue;
      sides.push({ a, b, length, from });
      from += length;
    }
  }
  return sides;
}

/** A place on the centre line of a wall. */
export interface WallPlace {
  wall: Shape;
  side: Side;
  /** Inches along the wall's outline. */
  at: number;
  pt: Point;
  /** How far the point lies from the one that was asked for. */
  d: number;
}

export const directionOf = ({ a, b }: Side): Point => unitVector({ x: b.x - a.x, y: b.y - a.y });

/** The place of a side that is nearest to a point. */
export function placeOnSide(wall: Shape, side: Side, point: Point): WallPlace {
  const { p, t, d } = projectOnSegment(point, side.a, side.b);
  return { wall, side, at: side.from + t * side.length, pt: p, d };
}

/** The nearest place; of two that only rounding tells apart, as on the wall between two rooms, the first. */
export const nearestPlace = (places: readonly WallPlace[]): WallPlace | undefined =>
  places.reduce<WallPlace | undefined>((best, place) => (best && best.d <= place.d + 1e-6 ? best : place), undefined);

/** The nearest place on the walls of a plain page that show. */
export function nearestWall(doc: Doc, page: Page, point: Point, skip?: string): WallPlace | undefined {
  const walls = Object.values(page.shapes).filter(
    shape => isWall(shape) && shape.id !== skip && takesPart(page, shape),
  );
  return nearestPlace(walls.flatMap(wall => wallSides(doc, page, wall).map(side => placeOnSide(wall, side, point))));
}

/** The place at a length along a wall's outline; its end for a length beyond it. */
export function pointAlongWall(wall: Shape, sides: readonly Side[], at: number): WallPlace | undefined {
  const side = sides.find(({ from, length }) => from + length >= at - 1e-6) ?? sides.at(-1);
  if (!side) return undefined;
  const along = clamp(at - side.from, 0, side.length);
  return { wall, side, at: side.from + along, pt: lerpPoint(side.a, side.b, along / side.length), d: 0 };
}
