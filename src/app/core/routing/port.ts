import { apply } from '../geometry/matrix.ts';
import { shapeBounds, worldMatrix } from '../model/frame.ts';
import { connPoints } from '../style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Rect } from '../types/index.ts';

/** A place where an end of a connector may attach, in page coordinates. */
export interface RoutePort {
  p: Point;
  /** Unit vector out of the shape; null for an end that hangs free. */
  dir: Point | null;
  /** How far the shape's box reaches beyond the place in that direction. */
  depth?: number;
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

/** The direction out of the side of a rectangle that is nearest to a point. */
function nearestSideDir(r: Rect, p: Point): Point {
  const sides: [number, Point][] = [
    [Math.abs(p.x - r.x), { x: -1, y: 0 }],
    [Math.abs(p.x - r.x - r.w), { x: 1, y: 0 }],
    [Math.abs(p.y - r.y), { x: 0, y: -1 }],
    [Math.abs(p.y - r.y - r.h), { x: 0, y: 1 }],
  ];
  return sides.reduce((best, side) => (side[0] < best[0] ? side : best))[1];
}

/** Where an end may attach: at its glue, anywhere on the shape that it is glued to, or at its own point. */
export function endPorts(doc: Doc, page: Page, glue: ConnEnd | undefined, own: Point): EndPorts {
  const shape = glue && page.shapes[glue.shape];
  if (!glue || !shape) return { ports: [{ p: own, dir: null }], fixed: true };
  const bounds = shapeBounds(page, shape);
  const outwards = (p: Point, own?: Point | null): RoutePort => {
    const dir = own ?? nearestSideDir(bounds, p);
    const { x, y } = axisDir(dir);
    const corner = { x: bounds.x + (x > 0 ? bounds.w : 0), y: bounds.y + (y > 0 ? bounds.h : 0) };
    return { p, dir, depth: Math.max(0, x * (corner.x - p.x) + y * (corner.y - p.y)) };
  };
  const ports = connPoints(doc, page, shape).map(({ p, dir }) => outwards(p, dir));
  const fixed = glue.point === undefined ? undefined : ports[glue.point];
  if (fixed) return { ports: [fixed], fixed: true };
  if (glue.rel) {
    const { x, y } = glue.rel;
    return { ports: [outwards(apply(worldMatrix(page, shape), { x: x * shape.w, y: y * shape.h }))], fixed: true };
  }
  return { ports: ports.length ? ports : sideMiddles(bounds).map(p => outwards(p)), fixed: false };
}

/** Top, right, bottom and left. */
const sideMiddles = ({ x, y, w, h }: Rect): Point[] => [
  { x: x + w / 2, y },
  { x: x + w, y: y + h / 2 },
  { x: x + w / 2, y: y + h },
  { x, y: y + h / 2 },
];
