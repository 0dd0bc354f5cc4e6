import { apply, applyToVector } from '../../geometry/matrix.ts';
import { flattenPath } from '../../geometry/path.ts';
import { pointInPolygon, segmentIntersection } from '../../geometry/polyline.ts';
import { lerpPoint, pointDistance, unitVector } from '../../geometry/rect.ts';
import { worldMatrix } from '../../model/frame.ts';
import { SIDE_CONNECTIONS } from '../../presets/path-kit.ts';
import { connPoints, geomOf, masterOf, type PagePoint } from '../../style/geometry.ts';
import { shapeGeometry } from '../../style/shape-geometry.ts';
import type { Doc, Page, Point, ResolvedGeom, Shape } from '../../types/index.ts';

/** Inches within which two points are one. */
const SAME = 1e-3;

/**
 * Where lines are led that may end anywhere on a shape: to its connection points, but to the middle of a side in place of the
 * corners at its ends, and to none under a part of the figure. Tips, such as those of stars and arrows, end no side that they
 * look out of, and stay.
 */
export function ledPlaces(doc: Doc, page: Page, shape: Shape): PagePoint[] {
  const points = connPoints(doc, page, shape);
  const elsewhere = placesElsewhere(doc, shape);
  if (elsewhere.size === 0) return points;
  const M = worldMatrix(page, shape);
  const places = points.flatMap(point => {
    const place = elsewhere.get(point.idx);
    if (!place) return point;
    const dir = place.dir ? unitVector(applyToVector(M, place.dir)) : point.dir;
    return place.isCovered || place.isLeftOut ? [] : { ...point, p: apply(M, place.at), dir };
  });
  return places.filter(({ p }, i) => places.findIndex(other => pointDistance(other.p, p) < SAME) === i);
}

/** A connection point, or where the way out of it leaves the figure if a part of that lies over it, such as a cylinder's lid. */
export function fromUnderLid(doc: Doc, page: Page, shape: Shape, point: PagePoint): PagePoint {
  const place = placesElsewhere(doc, shape).get(point.idx);
  return place?.isCovered ? { ...point, p: apply(worldMatrix(page, shape), place.at) } : point;
}

interface Place {
  /** In the shape's own box. */
  at: Point;
  /** A part of the figure lies over the way out of the connection point: it comes out here, at the shape's edge. */
  isCovered?: boolean;
  /** The way out, if the point itself tells none. */
  dir?: Point;
  isLeftOut?: boolean;
}

const kept = new WeakMap<ResolvedGeom, ReadonlyMap<number, Place>>();

/** By the numbers of the connection points that lines are led past: most figures have none. */
function placesElsewhere(doc: Doc, shape: Shape): ReadonlyMap<number, Place> {
  const geometry = shapeGeometry(doc, shape);
  let places = kept.get(geometry);
  if (!places) {
    places = new Map(findPlaces(doc, shape, geometry));
    kept.set(geometry, places);
  }
  return places;
}

type Places = [number, Place][];

function findPlaces(doc: Doc, shape: Shape, geometry: ResolvedGeom): Places {
  // Points that somebody gave a shape are meant as they are, and lines end beside an icon.
  const { t } = geomOf(doc, shape);
  if (t === 'icon' || Array.isArray(shape.conns ?? masterOf(doc, shape)?.conns)) return [];
  if (hasOnlyCorners(geometry, shape)) {
    const middles = outlineMiddles(geometry, shape);
    return geometry.cxn.map((_, idx) => {
      const { dir } = SIDE_CONNECTIONS[idx] ?? {};
      return [idx, dir ? { at: middles[idx]!, dir } : { at: middles[0]!, isLeftOut: true }];
    });
  }
  if (t === 'gen') return [];
  // A figure without points of its own has them in the middle of its box's sides: its outline may lie further in.
  if (geometry.cxn === SIDE_CONNECTIONS)
    return [
      ...outlineMiddles(geometry, shape)
        .map(at => ({ at }))
        .entries(),
    ];
  return t === 'preset' ? elsewhereOn(geometry, shape) : [];
}

/** Whether a figure offers nothing but its corners, and perhaps its middle. */
function hasOnlyCorners(geometry: ResolvedGeom, { w, h }: Shape): boolean {
  const { cxn } = geometry;
  if (cxn.length < 4 || cxn.some(({ dir }) => dir)) return false;
  const corners = straightSides(geometry).map(([corner]) => corner);
  const isMiddle = ({ x, y }: Point) => isNear(x, 0.5) && isNear(y, 0.5);
  return cxn.every(p => isMiddle(p) || corners.some(corner => isNear(corner.x, p.x * w) && isNear(corner.y, p.y * h)));
}

/** Where one meets the outline straight before the middle of each side of the box. */
function outlineMiddles({ paths }: ResolvedGeom, { w, h }: Shape): Point[] {
  const outlines = paths.flatMap(({ segs, fill }) => (fill ? flattenPath(segs) : []));
  const edges = outlines.flatMap(({ pts }) => pts.map((p, i): Side => [pts.at(i - 1)!, p]));
  return SIDE_CONNECTIONS.map(({ x, y, dir }) => {
    const place = { x: x * w, y: y * h };
    const before = { x: place.x + dir!.x * AHEAD, y: place.y + dir!.y * AHEAD };
    const hits = edges.flatMap(([a, b]) => segmentIntersection(before, { x: w / 2, y: h / 2 }, a, b) ?? []);
    const [first] = hits.sort((a, b) => a.t - b.t);
    return first && pointDistance(first.p, place) > AHEAD ? first.p : place;
  });
}

type Side = readonly [Point, Point];

/** Inches before a connection point at which its way out is looked at. */
const AHEAD = 0.02;

function elsewhereOn(geometry: ResolvedGeom, { w, h }: Shape): Places {
  const sides = straightSides(geometry);
  const filled = geometry.paths.flatMap(({ fill, segs }) => (fill ? flattenPath(segs) : []));
  return geometry.cxn.flatMap(({ x, y, dir }, idx): Places => {
    if (!dir) return [];
    const p = { x: x * w, y: y * h };
    const isLevel = Math.abs(dir.x) > Math.abs(dir.y);
    const ahead = { x: p.x + dir.x * AHEAD, y: p.y + dir.y * AHEAD };
    const at = isLevel ? { ...p, x: dir.x > 0 ? w : 0 } : { ...p, y: dir.y > 0 ? h : 0 };
    const isInside = (at.x - p.x) * dir.x + (at.y - p.y) * dir.y > AHEAD;
    if (isInside && filled.some(({ pts }) => pointInPolygon(pts, ahead))) return [[idx, { at, isCovered: true }]];
    // In the middle of the box a line is welcome, whatever the outline does there.
    if (isNear(isLevel ? y : x, 0.5)) return [];
    const side = sides.find(ends => ends.some(end => pointDistance(end, p) < SAME) && isAcross(ends, dir));
    return side ? [[idx, { at: lerpPoint(...side, 0.5) }]] : [];
  });
}

const isNear = (a: number, b: number): boolean => Math.abs(a - b) < SAME;

const isAcross = ([a, b]: Side, dir: Point): boolean => isNear((b.x - a.x) * dir.x + (b.y - a.y) * dir.y, 0);

function straightSides({ paths }: ResolvedGeom): Side[] {
  const sides: Side[] = [];
  for (const { segs, stroke } of paths) {
    let start: Point = { x: 0, y: 0 };
    let at = start;
    for (const seg of stroke ? segs : []) {
      const to = seg[0] === 3 ? start : { x: seg.at(-2)!, y: seg.at(-1)! };
      if (seg[0] === 0) start = to;
      // A path that is back where it began is closed by a side without a length.
      else if (seg[0] !== 2 && pointDistance(at, to) > SAME) sides.push([at, to]);
      at = to;
    }
  }
  return sides;
}
