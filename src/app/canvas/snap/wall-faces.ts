import { distanceToSegment } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, rectsIntersect, unitVector } from '../../core/geometry/rect.ts';
import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { edgeChords, shapeSegments } from './edges.ts';

/** A side of a wall that runs straight across or down the page. */
export interface WallFace {
  axis: 'x' | 'y';
  at: number;
  /** Which side of a box lies against it when the box stands beside the wall, not in it. */
  touches: 'start' | 'end';
  /** How thick the wall behind it is. */
  depth: number;
}

/** Whether a shape is a wall or sits in walls, and so keeps to their middle lines. */
export const keepsToWalls = (shape: Pick<Shape, 'sol'> | undefined): boolean =>
  Boolean(shape?.sol?.wall || shape?.sol?.wallRoom || shape?.sol?.opening);

const isLevel = (a: number, b: number) => Math.abs(a - b) < 1e-6;

/** The faces of a wall beside a box, where furniture stands; none of a shape that is no wall. */
export function wallFaces(doc: Doc, page: Page, wall: Shape, box: Rect): WallFace[] {
  if (!isWall(wall)) return [];
  const half = wallWidthOf(wall) / 2;
  return shapeSegments(doc, page, wall)
    .flatMap(edgeChords)
    .flatMap(([a, b]): WallFace[] => {
      const axis = isLevel(a.x, b.x) ? 'x' : isLevel(a.y, b.y) ? 'y' : undefined;
      if (!axis) return [];
      const [from, to] = [Math.min(a.x, b.x), Math.min(a.y, b.y)];
      const along = { x: from, y: to, w: Math.abs(a.x - b.x), h: Math.abs(a.y - b.y) };
      // Beside the wall, however far away on the other axis.
      const span = axis === 'x' ? { ...along, x: box.x, w: box.w } : { ...along, y: box.y, h: box.h };
      if (!rectsIntersect(span, box)) return [];
      return [
        { axis, at: a[axis] - half, touches: 'end', depth: 2 * half },
        { axis, at: a[axis] + half, touches: 'start', depth: 2 * half },
      ];
    });
}

const EVERYWHERE: Rect = { x: -1e6, y: -1e6, w: 2e6, h: 2e6 };

/** The nearest face that stands across an axis within reach of a place on it, however far away the wall is. */
export function faceAcross(page: Page, axis: 'x' | 'y', place: number, reach: number): number | undefined {
  const distance = (at: number) => Math.abs(at - place);
  return Object.values(page.shapes)
    .filter(wall => isWall(wall) && takesPart(page, wall))
    .flatMap(wall => wallFaces(store.doc, page, wall, EVERYWHERE))
    .flatMap(face => (face.axis === axis && distance(face.at) < reach ? face.at : []))
    .sort((a, b) => distance(a) - distance(b))[0];
}

/** The faces of walls within reach of a point, each as far as the wall's outer corners. */
export function facesNear(
  doc: Doc,
  page: Page,
  walls: readonly Shape[],
  p: Point,
  reach: number,
): (readonly [Point, Point])[] {
  return walls.filter(isWall).flatMap(wall => {
    const half = wallWidthOf(wall) / 2;
    return shapeSegments(doc, page, wall)
      .flatMap(edgeChords)
      .flatMap(([a, b]) => {
        const length = pointDistance(a, b);
        if (length < 1e-9 || distanceToSegment(p, a, b) > reach + 2 * half) return [];
        const u = unitVector({ x: b.x - a.x, y: b.y - a.y });
        // A little more, so that faces meet at the corners.
        const beyond = (half + 1e-6) / length;
        const ends = [lerpPoint(a, b, -beyond), lerpPoint(a, b, 1 + beyond)] as const;
        return [half, -half].map(
          by => ends.map(({ x, y }) => ({ x: x - by * u.y, y: y + by * u.x })) as [Point, Point],
        );
      })
      .filter(([a, b]) => distanceToSegment(p, a, b) < reach);
  });
}
