import { centerOf, inflateRect, pointDistance, rectsIntersect, unionRect } from '../../core/geometry/rect.ts';
import { isPageSized } from '../../core/model/paper.ts';
import { store } from '../../core/store/store.ts';
import { connPoints, type PagePoint } from '../../core/style/geometry.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import type { FeedbackLine } from '../gesture/feedback.ts';
import { shapeSegments } from './edges.ts';
import { gridSnap } from './grid.ts';
import { guidePoint, isStraight, liveGuides } from './guides.ts';
import { Row, type Spacing } from './row.ts';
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

/** The best way to bring a place of the box onto something along an axis. */
interface AxisSnap {
  offset: number;
  /** Where the place comes to lie. */
  at: number;
  score: number;
  reference?: Target;
  spacing?: Spacing;
}

const places = (start: number, size: number): number[] => [start, start + size / 2, start + size];

interface BoxOptions {
  grid?: boolean;
  shapes?: boolean;
  guides?: boolean;
  /** The point of the box that goes onto the grid, from its corner; without one that is a pin of a part, or the corner. */
  gridPoint?: Point;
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
  const onPoint = nearestPair([...ninePoints(box), ...points.map(({ p }) => p)], targets, reach);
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
  for (const target of neighbours) {
    const { bounds } = target;
    for (const [axis, start, size] of [
      [x, bounds.x, bounds.w],
      [y, bounds.y, bounds.h],
    ] as const) {
      axis.add(start + size / 2, MIDDLE, target);
      axis.line(start + size / 2, MIDDLE, target);
      axis.add(start, 0, target);
      axis.add(start + size, 0, target);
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
  const lines: FeedbackLine[] = [];
  if (dynamicGrid) {
    const snapped = { ...box, x: box.x + dx, y: box.y + dy };
    if (x.best?.reference) lines.push(uprightLine(snapped, x.best));
    if (y.best?.reference) lines.push(levelLine(snapped, y.best));
    const { x: middleX, y: middleY } = centerOf(snapped);
    for (const [from, to] of x.best?.spacing?.gaps ?? [])
      lines.push({ x1: from, y1: middleY, x2: to, y2: middleY, kind: 'space' });
    for (const [from, to] of y.best?.spacing?.gaps ?? [])
      lines.push({ x1: middleX, y1: from, x2: middleX, y2: to, kind: 'space' });
  }
  return { dx, dy, lines };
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

/** How much nearer than it is something counts, as a fraction of the reach. */
const MIDDLE = 0.15;
const FACING = 0.3;

/** A bonus that no other has: the pins of parts lie in line before their boxes, which nobody sees. */
const PINS_FIRST = 2;

/** Whether points are the pins of a part: shapes that are connected anywhere have some on all four sides. */
const isPart = (points: readonly PagePoint[]): boolean => {
  const sides = points.flatMap(({ dir }) =>
    dir ? [Math.abs(dir.x) > Math.abs(dir.y) ? 2 * Math.sign(dir.x) : Math.sign(dir.y)] : [],
  );
  return sides.length > 0 && new Set(sides).size < 4;
};

/** Where wires come to a part: of two with that on the grid, one can be wired straight to the other. */
function pinOf(points: readonly PagePoint[]): Point | undefined {
  if (!isPart(points)) return undefined;
  const across = (axis: 'x' | 'y') => points.find(({ dir }) => dir && Math.abs(dir[axis]) < 0.1) ?? points[0]!;
  return { x: across('x').p.x, y: across('y').p.y };
}

const isMiddle = (at: number, start: number, size: number) => Math.abs(at - start - size / 2) < 1e-6;

/** The points that look one way. */
const facing = (points: readonly PagePoint[], along: 'x' | 'y', way: number): PagePoint[] =>
  points.filter(({ dir }) => dir && dir[along] * way >= 0.9);

/** The same, but for those beside a middle one, as circles have: nobody lines a shape up by them. */
function leading(points: readonly PagePoint[], { x, y, w, h }: Rect, along: 'x' | 'y', way: number): PagePoint[] {
  const found = facing(points, along, way);
  const middle = found.filter(({ p }) => (along === 'y' ? isMiddle(p.x, x, w) : isMiddle(p.y, y, h)));
  return middle.length > 0 ? middle : found;
}

/** Lets the connection points of the box lie in line with those of another shape, so that a line between them is straight. */
function alignPoints(
  page: Page,
  target: Target,
  box: Rect,
  points: readonly PagePoint[],
  search: Record<'x' | 'y', AxisSearch>,
): void {
  const { bounds } = target;
  const others = connPoints(store.doc, page, target.shape);
  const arePins = isPart(points) && isPart(others);
  for (const [axis, size, along] of [
    ['x', 'w', 'y'],
    ['y', 'h', 'x'],
  ] as const) {
    for (const way of [1, -1] as const) {
      const [from, to] = arePins
        ? [facing(points, along, way), facing(others, along, -way)]
        : [leading(points, box, along, way), leading(others, bounds, along, -way)];
      for (const own of from) {
        const isOwnMiddle = isMiddle(own.p[axis], box[axis], box[size]);
        for (const { p } of to) {
          // A wire runs between pins that look at each other.
          if (arePins && (p[along] - own.p[along]) * way < 0) continue;
          // The middles of boxes are aligned anyway.
          if (!arePins && isOwnMiddle && isMiddle(p[axis], bounds[axis], bounds[size])) continue;
          search[axis].add(p[axis], arePins ? PINS_FIRST : FACING, target, [own.p[axis]]);
          if (!arePins) search[axis].line(p[axis], FACING, target, own.p[axis]);
        }
      }
    }
  }
}

function isNeighbour({ shape, bounds }: Target, box: Rect): boolean {
  if (shape.kind === 'line' || (shape.parent && !store.view.dynamicGrid)) return false;
  return (
    Math.abs(bounds.x + bounds.w / 2 - box.x - box.w / 2) <= NEIGHBOURHOOD ||
    Math.abs(bounds.y + bounds.h / 2 - box.y - box.h / 2) <= NEIGHBOURHOOD
  );
}

/** More than any other score, in inches. */
const STOPS = 1e3;

/** What a part of a group has less than other shapes: a figure lies in line with the whole of the next one. */
const OF_PART = 0.5;

class AxisSearch {
  /** The best of all. */
  private first?: AxisSnap;
  /** The best that lets the box follow its row. */
  private inRow?: AxisSnap;

  constructor(
    private readonly places: readonly number[],
    private readonly reach: number,
    private readonly beside: ReadonlySet<Target>,
  ) {}

  /** A row is kept before the edge or the middle of any other shape, but not before guides, walls and pins. */
  get best(): AxisSnap | undefined {
    const { first, inRow } = this;
    const isFirm = first && (!first.reference || first.score < -this.reach);
    return isFirm ? first : (inRow ?? first);
  }

  private better(found: AxisSnap, than: AxisSnap | undefined): AxisSnap | undefined {
    const isNear = Math.abs(found.offset) < this.reach;
    return isNear && found.score < (than?.score ?? Infinity) ? found : than;
  }

  /** Brings a place back to where it can't go further, however far that is. */
  stop(at: number, place: number): void {
    const score = Math.abs(at - place) - STOPS;
    if (score < (this.first?.score ?? Infinity)) this.first = { offset: at - place, at, score };
  }

  /** The bonus is a fraction of the reach. */
  add(value: number, bonus: number, reference?: Target, places = this.places): void {
    const own = reference?.shape.parent ? bonus - OF_PART : bonus;
    for (const place of places) {
      const offset = value - place;
      const score = Math.abs(offset) - own * this.reach;
      this.first = this.better({ offset, at: value, score, reference }, this.first);
    }
  }

  /** Lets a place of the box, as a rule its middle, lie in line with that of a shape, if that is next to it in its row. */
  line(value: number, bonus: number, reference: Target, place = this.places[1]!): void {
    if (!this.beside.has(reference)) return;
    const offset = value - place;
    const score = Math.abs(offset) - bonus * this.reach;
    this.inRow = this.better({ offset, at: value, score, reference }, this.inRow);
  }

  space(spacing: Spacing): void {
    const offset = spacing.at - this.places[0]!;
    const score = Math.abs(offset) - FACING * this.reach;
    this.inRow = this.better({ offset, at: spacing.at, score, spacing }, this.inRow);
  }
}

function uprightLine(box: Rect, { at: x, reference }: AxisSnap): FeedbackLine {
  const { y, h } = unionRect(box, reference!.bounds);
  return { x1: x, y1: y - OVERSHOOT, x2: x, y2: y + h + OVERSHOOT, kind: 'align' };
}

function levelLine(box: Rect, { at: y, reference }: AxisSnap): FeedbackLine {
  const { x, w } = unionRect(box, reference!.bounds);
  return { x1: x - OVERSHOOT, y1: y, x2: x + w + OVERSHOOT, y2: y, kind: 'align' };
}
