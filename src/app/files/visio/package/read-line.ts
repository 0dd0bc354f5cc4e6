import { cubicAt } from '../../../core/geometry/curves.ts';
import { apply, multiplyMatrix, scaleMatrix } from '../../../core/geometry/matrix.ts';
import { pointsBounds } from '../../../core/geometry/rect.ts';
import { localMatrix } from '../../../core/model/frame.ts';
import { putLabel } from '../../../core/model/label-point.ts';
import type { Matrix, Point, Segments, Shape } from '../../../core/types/index.ts';
import { sameEndPoint } from './raw-shape.ts';
import type { Outline } from './read-shape.ts';
import type { ShapeCells } from './shape-cells.ts';

/** Points between the ends of a curve of a connector, at these parts of it. */
const BETWEEN = [0.25, 0.5, 0.75];

const isCurved = (segs: Segments) => segs.some(([type]) => type === 2);

/** Whether the path is drawn in one go and isn't a filled figure. */
function isStroke({ segs, fill }: Outline): boolean {
  if (segs.filter(([type]) => type === 0).length > 1) return false;
  const closes = segs.at(-1)![0] === 3 || sameEndPoint(segs[0], segs.at(-1));
  return !(fill && segs.length > 2 && closes);
}

interface LineHints {
  masterName?: string;
  /** A dimension or a wall, which draws itself. */
  isPlan: boolean;
  /** It was a line when the program wrote it. */
  isLine: boolean;
}

/**
 * Makes a one-dimensional shape a line when it is drawn as one; gives whether it is. The place, the size and the outline
 * that it has so far are those of a box.
 */
export function makeLine(
  cells: ShapeCells,
  shape: Shape,
  outlines: readonly Outline[],
  [begin, end]: [Point, Point],
  { masterName = '', isPlan, isLine }: LineHints,
): boolean {
  if (!isPlan && outlines.length && !(outlines.length === 1 && isStroke(outlines[0]!))) return false;
  const curved = outlines.some(({ segs }) => isCurved(segs));
  const isConnector =
    /connector/i.test(masterName) ||
    cells.num('ObjType') === 2 ||
    cells.has('ConFixedCode') ||
    cells.has('ShapeRouteStyle');
  // A line has no curves of its own.
  if (curved && !isConnector && !isPlan && !isLine) return false;

  const M = fromOwnFrame(cells, shape);
  const found = outlines.flatMap(({ segs }) => pointsAlong(segs)).map(p => apply(M, p));
  const route = found.length > 1 && !isPlan ? found : [begin, end];
  const routeStyle = cells.num('ShapeRouteStyle');
  const isStraight = routeStyle === 2 || routeStyle === 16 || !isConnector;
  const isCurve = cells.num('ConLineRouteExt') === 2 || curved;
  for (const key of ['locX', 'locY', 'angle', 'flipX', 'flipY'] as const) delete shape[key];
  Object.assign(shape, {
    kind: 'line',
    ...pointsBounds(route),
    begin,
    end,
    route,
    conn: {
      route: isCurve ? 'curved' : isStraight ? 'straight' : 'rightAngle',
      dynamic: isConnector,
      jumps: cells.num('ConLineJumpCode') !== 1,
      ...(isConnector && route.length > 2 && { manual: route.map(p => ({ ...p })) }),
      textPos: 0.5,
    },
  } satisfies Partial<Shape>);
  return true;
}

/** From the shape's own frame, y upwards, to its parent's coordinates. Lines have no height to count from. */
function fromOwnFrame(cells: ShapeCells, place: Shape): Matrix {
  const { width, height } = cells.frame;
  const pin = { locX: cells.num('LocPinX', width / 2), locY: -cells.num('LocPinY', height / 2) };
  return multiplyMatrix(localMatrix({ ...place, w: 1, h: 1, ...pin }), scaleMatrix(1, -1));
}

function pointsAlong(segs: Segments): Point[] {
  const points: Point[] = [];
  for (const seg of segs) {
    if (seg[0] === 3) continue;
    const end = { x: seg.at(-2)!, y: seg.at(-1)! };
    const last = points.at(-1);
    if (seg[0] === 2 && last) {
      const [, x1, y1, x2, y2] = seg;
      points.push(
        ...BETWEEN.map(t => ({ x: cubicAt(last.x, x1, x2, end.x, t), y: cubicAt(last.y, y1, y2, end.y, t) })),
      );
    }
    points.push(end);
  }
  return points;
}

/** Puts the text of a line where the file has it; `box` is the place of the shape as a box. */
export function placeLineText(cells: ShapeCells, shape: Shape, box: Partial<Shape>): void {
  const { width, height } = cells.frame;
  const pin = { x: cells.num('TxtPinX', width / 2), y: cells.num('TxtPinY', height / 2) };
  const p = apply(fromOwnFrame(cells, { ...shape, ...box }), pin);
  putLabel(shape, p);
}
