import { lerpPoint, pointDistance, unitVector } from '../../core/geometry/rect.ts';
import type { Doc, Page, Point } from '../../core/types/index.ts';
import { wallWidthOf } from '../../render/plan/walls.tsx';
import { sidesOfWalls } from './enclosed.ts';
import { directionOf } from './sides.ts';

/** Inches within which something lies at a wall. */
const AT = 2e-3;
/** In how many places a side is looked at. */
const PLACES = 9;

/** Drawn lines and boxes end at the faces of walls; walls end at each other's middle lines. */
export function ontoWalls(doc: Doc, page: Page) {
  const walls = sidesOfWalls(doc, page).map(side => {
    const [u, half] = [directionOf(side), wallWidthOf(page.shapes[side.wall]!) / 2];
    const across = (p: Point) => (p.x - side.a.x) * u.y - (p.y - side.a.y) * u.x;
    /** How far a point beside the wall lies from its middle line. */
    const distance = (p: Point) => {
      const along = (p.x - side.a.x) * u.x + (p.y - side.a.y) * u.y;
      return along > -half - AT && along < side.length + half + AT ? Math.abs(across(p)) : Infinity;
    };
    return { u, half, across, distance };
  });

  const corner = (at: Point): Point =>
    walls
      .filter(({ half, distance }) => Math.abs(distance(at) - half) < AT)
      .reduce((p, { u, across }) => ({ x: p.x - across(p) * u.y, y: p.y + across(p) * u.x }), at);

  /** The end of a line that comes from a point keeps its direction, unless it runs along the wall. */
  const end = (at: Point, from: Point): Point => {
    const way = unitVector({ x: at.x - from.x, y: at.y - from.y });
    return walls
      .filter(({ half, distance }) => distance(at) < half + AT)
      .reduce((p, { u, across }) => {
        const slope = way.x * u.y - way.y * u.x;
        const [to, by] = Math.abs(slope) > 0.1 ? [way, across(p) / slope] : [{ x: u.y, y: -u.x }, across(p)];
        return { x: p.x - by * to.x, y: p.y - by * to.y };
      }, at);
  };

  return {
    /** An outline for walls that meet those which are there. */
    lead(way: readonly Point[]): Point[] {
      const isClosed = pointDistance(way[0]!, way.at(-1)!) < 1e-6;
      const last = way.length - 1;
      return way.map((p, i) => (isClosed || (i > 0 && i < last) ? corner(p) : end(p, way[i === 0 ? 1 : last - 1]!)));
    },
    /** Whether walls stand all along a side. */
    isWalled: (a: Point, b: Point): boolean =>
      Array.from({ length: PLACES }, (_, i) => lerpPoint(a, b, i / (PLACES - 1))).every(p =>
        walls.some(({ distance }) => distance(p) < AT),
      ),
  };
}
