import { cubicAt } from '../../../core/geometry/curves.ts';
import { apply } from '../../../core/geometry/matrix.ts';
import { pointsBounds } from '../../../core/geometry/rect.ts';
import type { Point, Segments, Shape } from '../../../core/types/index.ts';
import { withoutJumps } from './line-jumps.ts';
import { sameEndPoint } from './raw-shape.ts';
import type { Outline } from './read-outlines.ts';
import type { ShapeCells } from './shape-cells.ts';
import { fromOwnFrame, type ShapePlace } from './shape-place.ts';

/** Points between the ends of a curve of a connector, at these parts of it. */
const BETWEEN = [0.25, 0.5, 0.75];

const isCurved = (segs: Segments) => segs.some(([type]) => type === 2);

/** Whether there are rows for curves, which are read as many short lines. */
const hasCurveRows = ({ geometry }: ShapeCells): boolean =>
  geometry.some(({ rows }) => rows.some(({ t }) => /^(?:NURBSTo|SplineStart)$/.test(t)));

/** Whether the path is drawn in one go and isn't a filled figure. */
function isStroke({ segs, fill }: Outline): boolean {
  if (segs.filter(([type]) => type === 0).length > 1) return false;
  const closes = segs.at(-1)![0] === 3 || sameEndPoint(segs[0], segs.at(-1));
  return !(fill && segs.length > 2 && closes);
}

/** Inches on paper that a jump over another line may be wide. */
const JUMP = 0.35;

/** A line that slants less is meant to be level or upright. */
const LEVEL = 0.1;

/** Whether the way runs as only straight connectors do. */
function isSlanted([begin, end, ...others]: readonly Point[]): boolean {
  const [less = 0, more = 0] = [Math.abs(end!.x - begin!.x), Math.abs(end!.y - begin!.y)].sort((a, b) => a - b);
  return !others.length && less > Math.max(0.01, LEVEL * more);
}

interface LineHints {
  masterName?: string;
  /** A dimension or a wall, which draws itself. */
  isPlan: boolean;
  /** It was a line when the program wrote it. */
  wasLine: boolean;
  /** It is a group that only holds its labels. */
  isLabelled: boolean;
  /** Both of its ends are glued. */
  isGlued: boolean;
  /** The page's connectors are straight unless they say otherwise. */
  isStraightPage: boolean;
  /** Drawing lengths for one on paper. */
  scale: number;
}

/** Whether the shape is a connector by what its cells say. */
export const isRouted = (cells: ShapeCells, masterName = ''): boolean =>
  /connector/i.test(masterName) ||
  cells.num('ObjType') === 2 ||
  cells.has('ConFixedCode') ||
  cells.has('ShapeRouteStyle');

/**
 * The way of a line, when a shape draws nothing else. It has no points where the line just runs from its begin to its end,
 * as it does without any section.
 */
function wayOf(
  { geometry }: ShapeCells,
  outlines: readonly Outline[],
  { isPlan, wasLine, isLabelled, scale }: LineHints,
  mayHaveJumps: boolean,
): Segments | undefined {
  if (isPlan) return outlines.flatMap(({ segs }) => segs);
  // A line that the program wrote may leave its drawing to others.
  const seen = wasLine ? outlines : outlines.filter(({ fill, stroke }) => fill || stroke);
  const [way] = seen;
  if (!way) return wasLine || !(geometry.length || isLabelled) ? [] : undefined;
  if (seen.length !== 1 || !(wasLine || way.stroke)) return undefined;
  // The program itself writes no jumps; a corner that looks like one was drawn by hand.
  const mayJump = mayHaveJumps && (!wasLine || way.segs.some(([type], i) => type !== 1 && i > 0));
  const segs = mayJump ? withoutJumps(way.segs, JUMP * scale) : way.segs;
  return isStroke({ ...way, segs }) ? segs : undefined;
}

/** Makes a one-dimensional shape a line when it is drawn as one; gives whether it is. */
export function makeLine(
  cells: ShapeCells,
  shape: Shape,
  outlines: readonly Outline[],
  place: ShapePlace,
  [begin, end]: [Point, Point],
  hints: LineHints,
): boolean {
  const { masterName, isPlan, wasLine, isLabelled, isGlued, isStraightPage } = hints;
  const isConnector = isRouted(cells, masterName) || isLabelled;
  const isSmooth = cells.num('ConLineRouteExt') === 2 || (!wasLine && hasCurveRows(cells));
  const way = wayOf(cells, outlines, hints, isConnector && !isSmooth);
  if (!way) return false;
  const curved = isCurved(way);
  // A line has no curves of its own.
  if (curved && !isRouted(cells, masterName) && !isPlan && !wasLine) return false;

  const M = fromOwnFrame(cells, place);
  const found = pointsAlong(way).map(p => apply(M, p));
  // What is seen of the line counts, also where its ends are said to lie elsewhere.
  const route = found.length > 1 && !isPlan ? found : [begin, end];
  const routeStyle = cells.num('ShapeRouteStyle');
  const isStraight =
    routeStyle === 2 ||
    routeStyle === 16 ||
    isSlanted(route) ||
    (routeStyle === 0 && isStraightPage && route.length === 2) ||
    !(isRouted(cells, masterName) || (isLabelled && (isGlued || route.length > 2)));
  for (const key of ['locX', 'locY', 'angle', 'flipX', 'flipY'] as const) delete shape[key];
  Object.assign(shape, {
    kind: 'line',
    ...pointsBounds(route),
    begin: { ...route[0]! },
    end: { ...route.at(-1)! },
    route,
    conn: {
      route: isSmooth || curved ? 'curved' : isStraight ? 'straight' : 'rightAngle',
      dynamic: isConnector,
      jumps: cells.num('ConLineJumpCode') !== 1,
      ...(isConnector && route.length > 2 && { manual: route.map(p => ({ ...p })) }),
      textPos: 0.5,
    },
  } satisfies Partial<Shape>);
  return true;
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
