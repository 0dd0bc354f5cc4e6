import { AXES } from '../../core/geometry/axes.ts';
import { centerOf, inflateRect, pointDistance, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { isPageSized } from '../../core/model/paper.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import type { FeedbackLine } from '../gesture/feedback.ts';
import { alignPoints, pinOf } from './align-points.ts';
import { AxisSearch, type AxisSnap } from './axis-search.ts';
import { shapeSegments } from './edges.ts';
import { gridSnap } from './grid.ts';
import { guidePoint, isStraight, liveGuides } from './guides.ts';
import { matches } from './matches.ts';
import { Row } from './row.ts';
import { snapReach } from './snap-point.ts';
import { snapTargets, type Target } from './targets.ts';
import { keepsToWalls, wallFaces } from './wall-faces.ts';

export interface BoxSnap {
  dx: number;
  dy: number;
  lines: FeedbackLine[];
  /** The point that a point of the box was put on. */
  point?: Point;
}

/** How far away shapes still align, in inches. */
const NEIGHBOURHOOD = 6;
const OVERSHOOT = 0.15;
/** Inches from its page within which the border of a sheet falls into place: beside it the page would have to grow. */
const PAGE_REACH = 1;

const places = (start: number, size: number): number[] => [start, start + size / 2, start + size];

interface BoxOptions {
  grid?: boolean;
  shapes?: boolean;
  guides?: boolean;
  /** The point of the box that goes onto the grid, from its corner; without one that is a pin of a part, or the corner. */
  gridPoint?: Point;
  /** The boxes of the shapes in it, where they are now: these lie in line with others, not the middle of them all. */
  parts?: readonly Rect[];
  /** The connection points of what is in the box, where it is now. */
  points?: readonly PagePoint[];
  /** What is in the box is a wall or sits in one: it lies on the middle lines of walls. All else stands at their faces. */
  isWallPart?: boolean;
  /** It is, or has, a wall: no door or window draws it out of its line. */
  isWall?: boolean;
}

/**
 * From the corner of a box at rest, the point that is on the grid: a pin of the part in it, its corner, or its middle when only
 * that is.
 */
export function gridPoint(page: Page, { x, y, w, h }: Rect, points: readonly PagePoint[] = []): Point {
  const isOff = (p: Point, axis: 'x' | 'y') => Math.abs(gridSnap(page, p).p[axis] - p[axis]) > 1e-6;
  const middle = { x: x + w / 2, y: y + h / 2 };
  const pin = pinOf(points);
  const along = (axis: 'x' | 'y', half: number) => {
    if (pin && !isOff(pin, axis)) return pin[axis] - (axis === 'x' ? x : y);
    return isOff({ x, y }, axis) && !isOff(middle, axis) ? half : 0;
  };
  return { x: along('x', w / 2), y: along('y', h / 2) };
}

/** How far a box must move to lie on what is near it. */
export function snapBox(
  page: Page,
  box: Rect,
  exclude: ReadonlySet<string>,
  {
    grid = true,
    shapes = true,
    guides = true,
    gridPoint: onGrid,
    parts = [],
    points = [],
    isWallPart = false,
    isWall: hasWall = false,
  }: BoxOptions = {},
): BoxSnap {
  const { snap, snapTo, dynamicGrid } = store.view;
  if (!snap) return { dx: 0, dy: 0, lines: [] };
  if (isPageSized(page, box) && Math.max(Math.abs(box.x), Math.abs(box.y)) < PAGE_REACH) {
    return { dx: -box.x, dy: -box.y, lines: [] };
  }
  const reach = snapReach();
  const live = guides && snapTo.guides ? liveGuides(page) : [];
  const found = shapes ? snapTargets(page, inflateRect(box, NEIGHBOURHOOD), exclude) : [];
  const faces = isWallPart ? [] : found.flatMap(({ shape }) => wallFaces(store.doc, page, shape, box));
  const hasWalls = found.some(({ shape }) => isWall(shape));
  const isInPlan = !isWallPart && hasWalls;
  const counts = (shape: Shape) => {
    if (isWallPart) return hasWall ? isWall(shape) : keepsToWalls(shape);
    return !isWall(shape) && !isSpace(shape);
  };
  const around = hasWalls ? found.filter(({ shape }) => counts(shape)) : found;

  const targets = live.flatMap(guide => guidePoint(guide) ?? []);
  for (const { shape, bounds } of around) {
    // The corners of windows and doors lie in the walls.
    if (isInPlan && keepsToWalls(shape)) continue;
    if (!rectsIntersect(bounds, box, reach) || areCrossed(bounds, box, reach)) continue;
    if (snapTo.connPoints) targets.push(...connPoints(store.doc, page, shape).map(({ p }) => p));
    if (snapTo.vertices) targets.push(...shapeSegments(store.doc, page, shape).flatMap(({ a, b }) => [a, b]));
  }
  const neighbours = dynamicGrid || snapTo.alignment ? around.filter(target => isNeighbour(target, box)) : [];
  const [row, column] = [new Row(neighbours, box, 'x'), new Row(neighbours, box, 'y')];
  const isSeveral = parts.length > 1;
  const own = isSeveral ? cornersOf(box) : ninePoints(box);
  const onPoint = nearestPair([...own, ...points.map(({ p }) => p)], targets, reach);
  // What is let go in the middle of a narrow gap is to touch neither side.
  const isInGap = ({ dx, dy }: BoxSnap) =>
    dynamicGrid &&
    (Math.abs(row.fromMiddle() ?? Infinity) < Math.abs(dx) || Math.abs(column.fromMiddle() ?? Infinity) < Math.abs(dy));
  if (onPoint && !isInGap(onPoint)) return onPoint;

  const x = new AxisSearch(places(box.x, box.w), reach, column.beside);
  const y = new AxisSearch(places(box.y, box.h), reach, row.beside);
  for (const guide of live) if (isStraight(guide)) (guide.vertical ? x : y).add(guide.pos, 0.5);
  for (const { axis, at, touches, depth } of faces) {
    const [search, start, size] = axis === 'x' ? [x, box.x, box.w] : [y, box.y, box.h];
    const side = touches === 'start' ? start : start + size;
    const into = touches === 'start' ? at - side : side - at;
    // It stops there, unless most of it is in the wall, such as a column.
    if (into > 0 && into < Math.min(depth, size / 2)) search.stop(at, side);
    else search.add(at, 0.4, undefined, [side]);
  }
  if (dynamicGrid) {
    for (const spacing of row.spacings()) x.space(spacing);
    for (const spacing of column.spacings()) y.space(spacing);
  }
  for (const [axis, along] of [
    [x, AXES.x],
    [y, AXES.y],
  ] as const) {
    const [at, size] = along;
    const inLine = isSeveral ? matches(parts, neighbours, along, reach) : [];
    const several = inLine.filter(({ count }) => count > 1);
    for (const { offset, at, reference, count } of several)
      axis.match(offset, at, Math.min(MIDDLE * count, 1), reference);
    if (several.length > 0) continue;
    for (const target of neighbours) {
      const [start, length] = [target.bounds[at], target.bounds[size]];
      // The middle of several shapes is nothing that one sees.
      const places = inLine.length > 0 ? axis.edges : undefined;
      axis.add(start + length / 2, MIDDLE, target, places);
      if (!places) axis.line(start + length / 2, MIDDLE, target);
      axis.add(start, 0, target, places);
      axis.add(start + length, 0, target, places);
    }
  }
  if (snapTo.connPoints && points.length > 0) {
    for (const target of around) if (isNeighbour(target, box)) alignPoints(page, target, box, points, { x, y });
  }
  let dx = x.best?.offset ?? 0;
  let dy = y.best?.offset ?? 0;
  if (grid) {
    const from = onGrid ? { x: box.x + onGrid.x, y: box.y + onGrid.y } : (pinOf(points) ?? box);
    const to = gridSnap(page, from).p;
    if (!x.best) dx = to.x - from.x;
    if (!y.best) dy = to.y - from.y;
  }
  const lines = dynamicGrid ? marksOf({ ...box, x: box.x + dx, y: box.y + dy }, x.best, y.best) : [];
  return { dx, dy, lines };
}

/** What shows the user why a box lies where it does. */
function marksOf(box: Rect, x: AxisSnap | undefined, y: AxisSnap | undefined): FeedbackLine[] {
  const middle = centerOf(box);
  return [
    ...(x?.reference ? [uprightLine(box, x)] : []),
    ...(y?.reference ? [levelLine(box, y)] : []),
    ...(x?.spacing?.gaps ?? []).map(
      ([from, to]): FeedbackLine => ({ x1: from, y1: middle.y, x2: to, y2: middle.y, kind: 'space' }),
    ),
    ...(y?.spacing?.gaps ?? []).map(
      ([from, to]): FeedbackLine => ({ x1: middle.x, y1: from, x2: middle.x, y2: to, kind: 'space' }),
    ),
  ];
}

/**
 * Whether one box lies across the other, such as a lifeline across the frame of a fragment, and sticks out of it on both
 * sides by more than a margin. Their points don't belong together then.
 */
function areCrossed(a: Rect, b: Rect, margin: number): boolean {
  const sticksOut = (one: Rect, other: Rect, at: 'x' | 'y', size: 'w' | 'h') =>
    other[at] - one[at] > margin && one[at] + one[size] - other[at] - other[size] > margin;
  const isAcross = (one: Rect, other: Rect) =>
    (sticksOut(one, other, 'y', 'h') && one.w < other.w) || (sticksOut(one, other, 'x', 'w') && one.h < other.h);
  return rectsIntersect(a, b, -margin) && (isAcross(a, b) || isAcross(b, a));
}

/** The corners, the middles of the sides and the middle. */
const ninePoints = ({ x, y, w, h }: Rect): Point[] => places(x, w).flatMap(x => places(y, h).map(y => ({ x, y })));

const cornersOf = ({ x, y, w, h }: Rect): Point[] => [x, x + w].flatMap(x => [y, y + h].map(y => ({ x, y })));

/** Brings the pair of a target and a point of the box together that lie closest to each other. */
function nearestPair(points: readonly Point[], targets: readonly Point[], reach: number): BoxSnap | null {
  let best: BoxSnap | null = null;
  let distance = reach;
  for (const point of targets) {
    for (const own of points) {
      const d = pointDistance(point, own);
      if (d >= distance) continue;
      distance = d;
      best = { dx: point.x - own.x, dy: point.y - own.y, lines: [], point };
    }
  }
  return best;
}

/** How much nearer than it is the middle of a shape counts, as a fraction of the reach. */
const MIDDLE = 0.15;

function isNeighbour({ shape, bounds }: Target, box: Rect): boolean {
  if (shape.kind === 'line' || (shape.parent && !store.view.dynamicGrid)) return false;
  return (
    Math.abs(bounds.x + bounds.w / 2 - box.x - box.w / 2) <= NEIGHBOURHOOD ||
    Math.abs(bounds.y + bounds.h / 2 - box.y - box.h / 2) <= NEIGHBOURHOOD
  );
}

function uprightLine(box: Rect, { at: x, reference }: AxisSnap): FeedbackLine {
  const { y, h } = unionRect(box, reference!.bounds);
  return { x1: x, y1: y - OVERSHOOT, x2: x, y2: y + h + OVERSHOOT, kind: 'align' };
}

function levelLine(box: Rect, { at: y, reference }: AxisSnap): FeedbackLine {
  const { x, w } = unionRect(box, reference!.bounds);
  return { x1: x - OVERSHOOT, y1: y, x2: x + w + OVERSHOOT, y2: y, kind: 'align' };
}
