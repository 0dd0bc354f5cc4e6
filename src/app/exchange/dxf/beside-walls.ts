import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { lerpPoint } from '../../core/geometry/rect.ts';
import { takesPart } from '../../core/model/layers.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';

/** Inches by which the line along a face covers what ends there, also where a door interrupts the wall. */
const FACE_LINE = 0.01;

/** Tells which places of a page lie under its walls and their faces. */
export function placesInWalls(doc: Doc, page: Page): (p: Point) => boolean {
  const walls = Object.values(page.shapes)
    .filter(shape => isWall(shape) && takesPart(page, shape))
    .flatMap(wall => {
      const half = wallWidthOf(wall) / 2 + FACE_LINE;
      return vertexPolylines(doc, page, wall).map(({ pts, closed }) => ({
        line: closed ? [...pts, pts[0]!] : pts,
        half,
      }));
    });
  return p => walls.some(({ line, half }) => distanceToPolyline(p, line) < half);
}

/** The sides of an outline that don't run along a wall, which covers them on the page; those that meet are one line. */
export function besideWalls(outline: readonly Point[], isInWall: (p: Point) => boolean): Point[][] {
  const lines: Point[][] = [];
  for (const [i, b] of outline.entries()) {
    const a = outline[i - 1];
    if (!a || [0, 0.5, 1].every(t => isInWall(lerpPoint(a, b, t)))) continue;
    if (lines.at(-1)?.at(-1) === a) lines.at(-1)!.push(b);
    else lines.push([a, b]);
  }
  return lines;
}
