import { apply, applyToVector } from '../../geometry/matrix.ts';
import { unitVector } from '../../geometry/rect.ts';
import { shapeBounds, worldMatrix } from '../../model/frame.ts';
import { sidewaysRules, suits } from '../../registries/rules.ts';
import { connPoints } from '../../style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Rect, Shape } from '../../types/index.ts';
import { fromUnderLid, ledPlaces } from './led-places.ts';

/** A place where an end of a connector may attach, in page coordinates. */
export interface RoutePort {
  p: Point;
  /** Unit vector out of the shape; null for an end that hangs free. */
  dir: Point | null;
  /** How far the shape's box reaches beyond the place in that direction. */
  depth?: number;
  /** How far a line leaves straight, if not as far as usual. */
  stub?: number;
}

export interface EndPorts {
  ports: RoutePort[];
  /** The end has one place only. */
  fixed: boolean;
}

/** The nearest direction along an axis. */
export function axisDir(dir: Point): Point {
  return Math.abs(dir.x) >= Math.abs(dir.y) ? { x: dir.x < 0 ? -1 : 1, y: 0 } : { x: 0, y: dir.y < 0 ? -1 : 1 };
}

/** The directions out of the sides of a rectangle that are nearest to a point: several, where it lies in the middle. */
function nearestSideDirs(r: Rect, p: Point): Point[] {
  const sides: [number, Point][] = [
    [Math.abs(p.x - r.x), { x: -1, y: 0 }],
    [Math.abs(p.x - r.x - r.w), { x: 1, y: 0 }],
    [Math.abs(p.y - r.y), { x: 0, y: -1 }],
    [Math.abs(p.y - r.y - r.h), { x: 0, y: 1 }],
  ];
  const nearest = Math.min(...sides.map(([distance]) => distance));
  return sides.flatMap(([distance, dir]) => (distance < nearest + 1e-6 ? [dir] : []));
}

/** The directions to the right and left of a shape as it stands on the page. */
function besides(page: Page, shape: Shape): Point[] {
  const { x, y } = unitVector(applyToVector(worldMatrix(page, shape), { x: 1, y: 0 }));
  return [
    { x, y },
    { x: -x, y: -y },
  ];
}

/** Where an end may attach: at its glue, anywhere on the shape that it is glued to that suits the line, or at its own point. */
export function endPorts(doc: Doc, page: Page, glue: ConnEnd | undefined, own: Point, line?: Shape): EndPorts {
  const shape = glue && page.shapes[glue.shape];
  if (!glue || !shape) return { ports: [{ p: own, dir: null }], fixed: true };
  const bounds = shapeBounds(page, shape);
  const isSideways = sidewaysRules.some(rule => rule(shape));
  const isJunction = Math.max(bounds.w, bounds.h) <= JUNCTION;
  const outwards = (p: Point, own?: Point | null): RoutePort[] =>
    (own ? [own] : isSideways ? besides(page, shape) : nearestSideDirs(bounds, p)).map(dir => {
      const { x, y } = axisDir(dir);
      const corner = { x: bounds.x + (x > 0 ? bounds.w : 0), y: bounds.y + (y > 0 ? bounds.h : 0) };
      const depth = Math.max(0, x * (corner.x - p.x) + y * (corner.y - p.y));
      // Close to a junction lines may turn at once.
      return { p, dir, depth, ...(isJunction && depth > 1e-6 && { stub: 0 }) };
    });
  const point = glue.point === undefined ? undefined : connPoints(doc, page, shape)[glue.point];
  const fixed = point && line?.conn?.dynamic ? fromUnderLid(doc, page, shape, point) : point;
  if (fixed) return { ports: outwards(fixed.p, fixed.dir), fixed: true };
  if (glue.rel) {
    const { x, y } = glue.rel;
    return { ports: outwards(apply(worldMatrix(page, shape), { x: x * shape.w, y: y * shape.h })), fixed: true };
  }
  const points = ledPlaces(doc, page, shape);
  const suiting = line ? points.filter(({ idx }) => suits(page, line, shape, idx)) : points;
  const ports = suiting.some(point => point.dir || !isInMiddle(bounds, point.p))
    ? suiting.flatMap(({ p, dir }) => outwards(p, dir))
    : sideMiddles(bounds).flatMap(p => outwards(p));
  return { ports, fixed: false };
}

/** In a smaller shape lines meet, as in a junction of wires. */
const JUNCTION = 0.35;

/** Whether a point is the middle of a shape so large that a line which may end anywhere would run over it. */
const isInMiddle = ({ x, y, w, h }: Rect, p: Point): boolean =>
  Math.min(w, h) > JUNCTION && Math.abs(p.x - x - w / 2) < w / 10 && Math.abs(p.y - y - h / 2) < h / 10;

/** Top, right, bottom and left. */
const sideMiddles = ({ x, y, w, h }: Rect): Point[] => [
  { x: x + w / 2, y },
  { x: x + w, y: y + h / 2 },
  { x: x + w / 2, y: y + h },
  { x, y: y + h / 2 },
];
