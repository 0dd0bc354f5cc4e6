import clipping, { type MultiPolygon, type Pair, type Ring } from 'polygon-clipping';
import { flattenPath, pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { pointDistance, pointsBounds, unionRect } from '../../core/geometry/rect.ts';
import { parentMatrix, routeSegs, worldMatrix } from '../../core/model/frame.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Rect, Segments, Shape } from '../../core/types/index.ts';

/** A part of an outline in page inches. */
export interface WorldPath {
  segs: Segments;
  /** Filled, and closed by its last segment. */
  closed: boolean;
}

/** The outline of a shape and of everything in it. */
export function worldPaths(doc: Doc, page: Page, shape: Shape): WorldPath[] {
  if (shape.kind === 'line') {
    return [{ segs: transformSegs(routeSegs(shape), parentMatrix(page, shape)), closed: false }];
  }
  const toPage = worldMatrix(page, shape);
  const own = shapeGeometry(doc, shape).paths.map(({ segs, fill }) => ({
    segs: transformSegs(segs, toPage),
    closed: fill && segs.some(seg => seg[0] === 3),
  }));
  const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
  return [...own, ...members.flatMap(member => worldPaths(doc, page, member))];
}

export const worldBounds = (paths: readonly WorldPath[]): Rect | null =>
  paths.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);

/** Inches by which the chords of a curve may miss it. */
const TOLERANCE = 0.003;
/** Inches between the ends of an open outline that counts as closed. */
const GAP = 0.02;

/** What a shape covers, as polygons with holes; none for a shape without a closed outline. */
export function outlinePolygons(doc: Doc, page: Page, shape: Shape): MultiPolygon {
  const lines = worldPaths(doc, page, shape).flatMap(({ segs, closed }) =>
    flattenPath(segs, TOLERANCE)
      .map(({ pts }) => pts)
      .filter(points => points.length > 2 && (closed || pointDistance(points[0]!, points.at(-1)!) < GAP)),
  );
  const rings = lines.map((points): Ring => points.map(({ x, y }): Pair => [x, y]));
  const [first, ...others] = rings.map((ring): MultiPolygon => [[ring]]);
  if (!first) return [];
  // Alone, a ring that can't cross itself is its own union.
  if (others.length === 0 && isConvex(lines[0]!)) return first;
  try {
    return clipping.union(first, ...others);
  } catch {
    return rings.map(ring => [ring]);
  }
}

/** Whether a ring turns to one side only, and round once. */
function isConvex(ring: readonly Point[]): boolean {
  let turn = 0;
  for (const [i, p] of ring.entries()) {
    const before = ring.at(i - 1)!;
    const after = ring[(i + 1) % ring.length]!;
    const [ux, uy, vx, vy] = [p.x - before.x, p.y - before.y, after.x - p.x, after.y - p.y];
    const angle = Math.atan2(ux * vy - uy * vx, ux * vx + uy * vy);
    if (angle * turn < -1e-9) return false;
    turn += angle;
  }
  return Math.abs(turn) < 2 * Math.PI + 0.1;
}

/** The result of a polygon operation; nothing when it fails. */
export function safePolygonOp(operation: () => MultiPolygon): MultiPolygon {
  try {
    return operation();
  } catch (error) {
    console.warn('a polygon operation failed', error);
    return [];
  }
}

const toPoint = ([x, y]: Pair): Point => ({ x, y });

export function polygonsBounds(polygons: MultiPolygon): Rect | null {
  const points = polygons.flat(2).map(toPoint);
  return points.length > 0 ? pointsBounds(points) : null;
}

/** The points of each ring, the first not repeated. */
export function ringPoints(polygons: MultiPolygon): Point[][] {
  return polygons.flat().flatMap(ring => {
    const points = ring.map(toPoint);
    if (points.length > 1 && pointDistance(points[0]!, points.at(-1)!) === 0) points.pop();
    return points.length > 2 ? [points] : [];
  });
}
