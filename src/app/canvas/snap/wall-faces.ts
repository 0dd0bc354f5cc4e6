import { rectsIntersect } from '../../core/geometry/rect.ts';
import type { Doc, Page, Rect, Shape } from '../../core/types/index.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { edgeChords, shapeSegments } from './edges.ts';

/** A side of a wall that runs straight across or down the page. */
export interface WallFace {
  axis: 'x' | 'y';
  at: number;
  /** Which side of a box lies against it when the box stands beside the wall, not in it. */
  touches: 'start' | 'end';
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
        { axis, at: a[axis] - half, touches: 'end' },
        { axis, at: a[axis] + half, touches: 'start' },
      ];
    });
}
