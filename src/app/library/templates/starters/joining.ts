import { routeConnector } from '../../../core/connectors/route/route.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { connPoints } from '../../../core/style/geometry.ts';
import type { LineStyle, Point, Shape } from '../../../core/types/index.ts';
import type { ConnectOptions, StarterBuilder } from '../starter-builder.ts';

/** Joins each shape to the next. */
export const chain = (b: StarterBuilder, shapes: readonly Shape[], options?: ConnectOptions): Shape[] =>
  shapes.slice(1).map((shape, i) => b.connect(shapes[i]!, shape, '', options));

/** Gives a line a look of its own: no arrow at its end unless the style says so. */
export function restyle(line: Shape, style: LineStyle = {}): Shape {
  line.style = { ...line.style, line: { ...line.style?.line, beginArrow: 0, endArrow: 0, ...style } };
  return line;
}

/** The page point at fractions of a shape's box, for shapes that are neither turned nor flipped. */
export const boxPoint = ({ x, y, w, h }: Shape, fx: number, fy: number): Point => ({
  x: x + (fx - 0.5) * w,
  y: y + (fy - 0.5) * h,
});

/** The connection point of a shape that is nearest to a page point; its pin when it has none. */
function nearestPoint(b: StarterBuilder, shape: Shape, to: Point): { p: Point; idx?: number } {
  const points = connPoints(b.doc, b.page, shape);
  const far = ({ p }: (typeof points)[number]) => pointDistance(p, to);
  return points.length > 0 ? points.reduce((best, point) => (far(point) < far(best) ? point : best)) : { p: shape };
}

/** Joins the connection points of two shapes that are nearest to two page points. */
export function wire(
  b: StarterBuilder,
  [a, from]: readonly [Shape, Point],
  [z, to]: readonly [Shape, Point],
  master = 'path.wire',
  label = '',
): Shape {
  const begin = nearestPoint(b, a, from);
  const end = nearestPoint(b, z, to);
  return b.connect(a, z, label, {
    master,
    ...(begin.idx !== undefined && { aPoint: begin.idx }),
    ...(end.idx !== undefined && { bPoint: end.idx }),
  });
}

type Side = 'top' | 'right' | 'bottom' | 'left';
const SIDES: Record<Side, readonly [number, number]> = {
  top: [0.5, 0],
  right: [1, 0.5],
  bottom: [0.5, 1],
  left: [0, 0.5],
};

/** An end for `wire` in the middle of a side, for shapes that are neither turned nor flipped. */
export const at = (shape: Shape, side: Side): readonly [Shape, Point] => [shape, boxPoint(shape, ...SIDES[side])];

/** A line through page points that is glued to nothing. Without a text it has its master's. */
export function freeLine(b: StarterBuilder, master: string, points: readonly Point[], text?: string): Shape {
  const [begin, end] = [points[0]!, points.at(-1)!];
  const line = b.add(master, begin.x, begin.y, text);
  Object.assign(line, { begin, end, route: [...points] });
  line.conn = { ...line.conn!, dynamic: false, ...(points.length > 2 && { route: 'curved', poly: true }) };
  return Object.assign(line, routeConnector(b.doc, b.page, line));
}

/** An arrow of some inches into a side of a shape from outside the drawing, or out of it. */
export function arrowAt(
  b: StarterBuilder,
  master: string,
  shape: Shape,
  side: Side,
  length: number,
  text: string,
  isOut = false,
): Shape {
  const { p, idx } = nearestPoint(b, shape, at(shape, side)[1]);
  const [fx, fy] = SIDES[side];
  const outside = { x: p.x + (2 * fx - 1) * length, y: p.y + (2 * fy - 1) * length };
  const line = freeLine(b, master, isOut ? [p, outside] : [outside, p], text);
  const glue = { shape: shape.id, ...(idx !== undefined && { point: idx }) };
  line.conn = { ...line.conn!, route: 'rightAngle', dynamic: true, [isOut ? 'begin' : 'end']: glue };
  return line;
}
