import clipping, { type MultiPolygon, type Pair, type Ring } from 'polygon-clipping';
import { flattenPath, pathBounds, transformSegs } from '../../core/geometry/path.ts';
import { signedArea } from '../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds, unionRect } from '../../core/geometry/rect.ts';
import { parentMatrix, routeSegs, worldMatrix } from '../../core/model/frame.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, Point, Rect, Segments, Shape } from '../../core/types/index.ts';

/** A part of an outline in page inches. */
export interface Outline {
  segs: Segments;
  /** It counts as an area: it is closed, or filled on the page as if it were. */
  closed: boolean;
}

export interface WorldPath extends Outline {
  /** It is drawn as a line, and not only filled. */
  isLine: boolean;
}

/** The outline of a shape and of everything in it. What shows neither fill nor line, such as a text box, has none. */
export function worldPaths(doc: Doc, page: Page, shape: Shape): WorldPath[] {
  if (shape.kind === 'line') {
    return [{ segs: transformSegs(routeSegs(shape), parentMatrix(page, shape)), closed: false, isLine: true }];
  }
  const toPage = worldMatrix(page, shape);
  const { fill: color, line } = effectiveStyle(doc, shape, themeOf(doc, page));
  const isFilled = color.type !== 'none';
  const { paths } = shapeGeometry(doc, shape);
  const isSeen = isFilled || line.pattern !== 0 || paths.some(path => path.color ?? path.strokeColor);
  const own = (isSeen ? paths : []).map(({ segs, fill, stroke }) => ({
    segs: transformSegs(segs, toPage),
    closed: fill && (isFilled || segs.some(seg => seg[0] === 3)),
    isLine: stroke && line.pattern !== 0,
  }));
  const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
  return [...own, ...members.flatMap(member => worldPaths(doc, page, member))];
}

export const worldBounds = (paths: readonly WorldPath[]): Rect | null =>
  paths.reduce<Rect | null>((all, { segs }) => unionRect(all, pathBounds(segs)), null);

/** Inches by which the chords of a curve may miss it. */
export const TOLERANCE = 0.003;
/** Inches between the ends of an open outline that counts as closed. */
const GAP = 0.02;

/** What outlines cover together, as polygons with holes; none without a closed one. */
export function coveredPolygons(outlines: readonly Outline[], tolerance = TOLERANCE): MultiPolygon {
  const paths = outlines.flatMap(path => {
    const lines = flattenPath(path.segs, tolerance)
      .map(({ pts }) => pts)
      .filter(points => points.length > 2 && (path.closed || pointDistance(points[0]!, points.at(-1)!) < GAP));
    return lines.length > 0 ? [lines] : [];
  });
  const [first, ...others] = paths;
  if (!first) return [];
  // Alone, a ring that can't cross itself is its own union.
  if (others.length === 0 && first.length === 1 && isConvex(first[0]!)) return [[toRing(first[0]!)]];
  try {
    const [covered, ...more] = paths.map(coveredBy);
    return clipping.union(covered!, ...more).map(polygon => polygon.map(onGrid));
  } catch {
    return paths.flat().map(points => [toRing(points)]);
  }
}

/** The library may fail at places that are one but for rounding: all lie on a grid so many times finer than an inch. */
const GRID = 1e7;

const onGrid = (ring: Ring): Ring =>
  ring.map(([x, y]): Pair => [Math.round(x * GRID) / GRID, Math.round(y * GRID) / GRID]);

export const toRing = (points: readonly Point[]): Ring => onGrid(points.map(({ x, y }) => [x, y]));

/** What the rings of one path cover: one that runs against the ring round it is a hole, as it is drawn. */
function coveredBy(lines: readonly Point[][]): MultiPolygon {
  const polygonsOf = (some: readonly Point[][]): MultiPolygon => some.map(points => [toRing(points)]);
  const forwards = lines.filter(points => signedArea(points) > 0);
  const backwards = lines.filter(points => signedArea(points) <= 0);
  if (forwards.length === 0 || backwards.length === 0) return polygonsOf(lines);
  const [first, ...others] = lines.map((points): MultiPolygon => [[toRing(points)]]);
  return [
    ...clipping.xor(first!, ...others),
    // Rings that run the same way and overlap leave no hole.
    ...clipping.xor(clipping.union(polygonsOf(forwards)), clipping.union(polygonsOf(backwards))),
  ];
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
