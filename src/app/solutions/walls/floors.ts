import clipping from 'polygon-clipping';
import { ringPoints, safePolygonOp, toRing } from '../../canvas/boolean/outline.ts';
import { wallBands } from '../../canvas/boolean/wall-bands.ts';
import { fitBoxToPaths, replacePaths } from '../../core/cells/new-outline.ts';
import { replaceOutline } from '../../core/cells/vgeom.ts';
import { distanceToPolyline, pointInPolygon, polylineToSegs, signedArea } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { isNameUnmoved } from './name-place.ts';
import { directionOf, type Side, wallSides } from './sides.ts';

/** What walls of any shape enclose: the outline of the clear floor on the page. */
export interface Floor {
  pts: Point[];
  /** The faces of walls around it. */
  faces: ReadonlySet<string>;
}

/** Inches by which outlines may differ that are one. */
const SAME = 2e-3;

interface NamedSide extends Side {
  name: string;
  half: number;
}

/** The face of a wall on which a side of a floor lies. */
function faceAt(sides: readonly NamedSide[], p: Point): string | undefined {
  for (const side of sides) {
    const u = directionOf(side);
    const d = { x: p.x - side.a.x, y: p.y - side.a.y };
    const [along, across] = [d.x * u.x + d.y * u.y, d.y * u.x - d.x * u.y];
    if (along < 0 || along > side.length || Math.abs(Math.abs(across) - side.half) > SAME) continue;
    return `${side.name} ${Math.sign(across)}`;
  }
  return undefined;
}

/** Without points on the straight way between their neighbours. */
const corners = (pts: readonly Point[]): Point[] =>
  pts.filter((p, i) => distanceToPolyline(p, [pts.at(i - 1)!, pts[(i + 1) % pts.length]!]) > 1e-5);

const known = new WeakMap<Page, Floor[]>();

/** All floors of a plain page that walls enclose without a gap. */
export function floorsOf(doc: Doc, page: Page): readonly Floor[] {
  let found = known.get(page);
  if (!found) {
    const walls = Object.values(page.shapes).filter(shape => isWall(shape) && takesPart(page, shape));
    const bands = wallBands(doc, page, walls);
    const covered = bands.length > 0 ? safePolygonOp(() => clipping.union(bands)) : [];
    const sides = walls.flatMap(wall =>
      wallSides(doc, page, wall).map((side, i) => ({ ...side, name: `${wall.id} ${i}`, half: wallWidthOf(wall) / 2 })),
    );
    found = covered.flatMap(([_, ...holes]) =>
      ringPoints([holes]).map(ring => {
        const pts = corners(ring);
        const middles = pts.map((p, i) => lerpPoint(p, pts[(i + 1) % pts.length]!, 0.5));
        return { pts, faces: new Set(middles.flatMap(p => faceAt(sides, p) ?? [])) };
      }),
    );
    known.set(page, found);
  }
  return found;
}

/** The floor on which a point of the page lies. */
export const floorAt = (doc: Doc, page: Page, p: Point): Floor | undefined =>
  floorsOf(doc, page)
    .filter(({ pts }) => pointInPolygon(pts, p))
    .sort((a, b) => sizeOf(a.pts) - sizeOf(b.pts))[0];

/** How many of the walls around two floors are the same, as a fraction of all. */
function likeness({ faces }: Floor, other: Floor): number {
  const shared = [...other.faces].filter(face => faces.has(face)).length;
  return shared / (faces.size + other.faces.size - shared);
}

/** For the floors of a page what the same walls enclose after an edit. Those that have become one with others have none. */
export function floorsAfter(doc: Doc, before: Page, now: Page): ReadonlyMap<Floor, Floor> {
  const pairs = floorsOf(doc, before).flatMap(was => {
    const like = floorsOf(doc, now).map(is => ({ was, is, by: likeness(was, is) }));
    return like.length > 0 ? like.reduce((most, pair) => (pair.by > most.by ? pair : most)) : [];
  });
  const isAlone = ({ was, is }: (typeof pairs)[number]) => !pairs.some(other => other.was !== was && other.is === is);
  return new Map(pairs.filter(pair => pair.by >= 0.5 && isAlone(pair)).map(({ was, is }) => [was, is]));
}

/** The area of an outline, in square inches. */
export const sizeOf = (outline: readonly Point[]): number => Math.abs(signedArea(outline));

/** Whether more than half of an outline lies in another one. */
export function isMostlyIn(outline: readonly Point[], other: readonly Point[]): boolean {
  const common = safePolygonOp(() => clipping.intersection([toRing(outline)], [toRing(other)]));
  return 2 * ringPoints(common).reduce((sum, ring) => sum + sizeOf(ring), 0) > sizeOf(outline);
}

const liesOn = (pts: readonly Point[], outline: readonly Point[]): boolean =>
  pts.every(p => distanceToPolyline(p, [...outline, outline[0]!]) < SAME);

/** Whether two outlines are one. */
export const isSameOutline = (a: readonly Point[], b: readonly Point[]): boolean => liesOn(a, b) && liesOn(b, a);

/** The outline of a space on the page. */
export const outlineOf = (doc: Doc, page: Page, space: Shape): Point[] =>
  vertexPolylines(doc, page, space)[0]?.pts ?? [];

/** Whether an outline reaches over all of a floor. */
export const holds = (outline: readonly Point[], { pts }: Floor): boolean =>
  pts.every(p => pointInPolygon(outline, p) || distanceToPolyline(p, [...outline, outline[0]!]) < SAME);

/** Whether an outline is that of a floor but for walls that end in it. */
export const isSameButWalls = (outline: readonly Point[], floor: Floor): boolean =>
  liesOn(outline, floor.pts) && holds(outline, floor);

/** A ring from the point on and in the direction in which another one with as many points runs that is nearly the same. */
function alike(ring: readonly Point[], other: readonly Point[]): Point[] {
  if (ring.length !== other.length) return [...ring];
  const ways = [ring, ring.toReversed()].flatMap(way => way.map((_, i) => [...way.slice(i), ...way.slice(0, i)]));
  const apart = (way: readonly Point[]) => way.reduce((sum, p, i) => sum + pointDistance(p, other[i]!), 0);
  return ways.reduce((best, way) => (apart(way) < apart(best) ? way : best));
}

/** Gives a space of a draft page the outline of a floor; `now` is the page as it is. */
export function coverFloor(doc: Doc, page: Page, now: Page, id: string, { pts }: Floor): void {
  const space = page.shapes[id]!;
  const { w, h } = plain(space);
  // What measures from corner to corner follows them by their number.
  const own = alike(pts, outlineOf(doc, now, now.shapes[id]!)).map(p => intoBox(now, now.shapes[id]!, p));
  const { textBlock } = plain(space);
  const name = textBlock && { x: (textBlock.x + textBlock.w / 2) * w, y: (textBlock.y + textBlock.h / 2) * h };
  // The name finds a place of its own on the new floor, unless somebody has given it one there.
  if (name && (isNameUnmoved(plain(space)) || !pointInPolygon(own, name))) {
    delete space.textBlock;
    delete space.sol!.nameAt;
  }
  const isBox =
    own.length === 4 &&
    own.every((p, i) => {
      const next = own[(i + 1) % 4]!;
      return Math.min(Math.abs(p.x - next.x), Math.abs(p.y - next.y)) < 1e-5;
    });
  const segs = polylineToSegs(
    own.map(({ x, y }) => ({ x: x / w, y: y / h })),
    true,
  );
  replacePaths(doc, page, space, [{ segs, fill: true, stroke: true }]);
  fitBoxToPaths(page, space);
  if (!isBox) return;
  replaceOutline(space, { t: 'preset', p: 'rect' });
  delete space.conns;
  for (const key of ['x', 'y', 'w', 'h'] as const) space[key] = rounded(space[key], 9);
}
