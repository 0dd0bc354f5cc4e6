import { isEqual } from '../../core/equal.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { distanceToSegment, signedArea } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { intoFrame, parentMatrix, routePoints } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Matrix, Page, Point, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import type { DimensionData } from '../../library/stencils/dimensioning.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isWall, wallWidthOf } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';
import { directionOf, type Side, wallSides } from './sides.ts';

/** The first answer that anything gives. */
function first<T, R>(all: readonly T[], ask: (one: T) => R | undefined): R | undefined {
  for (const one of all) {
    const answer = ask(one);
    if (answer !== undefined) return answer;
  }
  return undefined;
}

const dimensions = shapesOfKind(isDimension);

/** The axis of the page along which one of a frame runs; nothing when it leans. */
function axisOnPage([a, b]: Matrix, axis: 'x' | 'y'): 'x' | 'y' | undefined {
  if (Math.abs(b) < 1e-9) return axis;
  if (Math.abs(a) > 1e-9) return undefined;
  return axis === 'x' ? 'y' : 'x';
}

const cornersOf = (doc: Doc, page: Page, shape: Shape): Point[] =>
  vertexPolylines(doc, page, shape).flatMap(({ pts }) => pts);

/** Connectors go where their shapes are, and dimensions measure them all the same. */
const isMeasured = (shape: Shape | undefined): shape is Shape =>
  shape !== undefined && !isDimension(shape) && (shape.kind !== 'line' || isWall(shape) || !shape.conn?.dynamic);

/**
 * Where a place on a face of a changed wall has gone that lies at one of its corners; nothing for other places. A corner of
 * faces is as far from that of the middle lines as the walls are thick.
 */
function movedAtFace(doc: Doc, before: Page, now: Page, id: string, p: Point): Point | undefined {
  const [was, is] = [before.shapes[id], now.shapes[id]];
  if (!isWall(was) || !isWall(is)) return undefined;
  const [old, sides] = [wallSides(doc, before, was), wallSides(doc, now, is)];
  if (old.length !== sides.length) return undefined;
  const half = wallWidthOf(was) / 2;
  const thicker = wallWidthOf(is) / wallWidthOf(was);
  const isRoom = was.kind !== 'line';
  const area = (all: readonly Side[]) => signedArea(all.map(({ a }) => a));
  const mirror = isRoom && area(old) * area(sides) < 0 ? -1 : 1;
  for (const [i, side] of old.entries()) {
    const [u, v] = [directionOf(side), directionOf(sides[i]!)];
    for (const end of ['a', 'b'] as const) {
      const d = { x: p.x - side[end].x, y: p.y - side[end].y };
      const [along, across] = [d.x * u.x + d.y * u.y, d.y * u.x - d.x * u.y];
      if (Math.abs(Math.abs(across) - half) > 1e-4 || Math.abs(along) > MOST_BESIDE * half) continue;
      const [by, aside] = [along * (isRoom ? thicker : 1), mirror * across * thicker];
      const to = sides[i]![end];
      return { x: to.x + by * v.x - aside * v.y, y: to.y + by * v.y + aside * v.x };
    }
  }
  return undefined;
}

/** The wall that another one meets may be so many times thicker. */
const MOST_BESIDE = 3;

interface Corner {
  from: Point;
  to: Point;
}

/** Where the corners and ends of a changed shape have gone; none for one that has others now. */
function movedCorners(doc: Doc, before: Page, now: Page, id: string): Corner[] {
  const [was, is] = [before.shapes[id], now.shapes[id]];
  if (!isMeasured(was) || !isMeasured(is)) return [];
  const [old, corners] = [cornersOf(doc, before, was), cornersOf(doc, now, is)];
  return old.length === corners.length ? old.map((from, i) => ({ from, to: corners[i]! })) : [];
}

/** Where a face or the middle line of a wall stands on an axis: that of a side of its outline, or as far beside it. */
interface Stop {
  wall: string;
  side: number;
  /** 0 for the middle line, else the face before or behind it. */
  beside: -1 | 0 | 1;
}

const BESIDE = [-1, 0, 1] as const;

/** Where a face or the middle line of a side meets a line along the axis, `across` from its start; sides may lean. */
function stopAt(wall: Shape, { a, b }: Side, beside: Stop['beside'], axis: 'x' | 'y', across: number): number {
  const other = axis === 'x' ? 'y' : 'x';
  const lean = (b[axis] - a[axis]) / (b[other] - a[other]);
  const half = (wallWidthOf(wall) / 2) * Math.hypot(1, lean);
  return a[axis] + (Math.abs(lean) < 1e-6 ? 0 : lean * (across - a[other])) + beside * half;
}

/** The wall that a point of a dimension measures along an axis: the nearest one that stands across there, or ends there leaning. */
function stopOf(doc: Doc, page: Page, p: Point, axis: 'x' | 'y'): Stop | undefined {
  const other = axis === 'x' ? 'y' : 'x';
  let best: Stop | undefined;
  let nearest = Infinity;
  for (const wall of Object.values(page.shapes)) {
    if (!isWall(wall) || !takesPart(page, wall)) continue;
    for (const [side, at] of wallSides(doc, page, wall).entries()) {
      const leans = Math.abs(at.a[axis] - at.b[axis]) > 1e-4;
      if (leans && Math.abs(at.a[axis] - at.b[axis]) > Math.abs(at.a[other] - at.b[other])) continue;
      const d = distanceToSegment(p, at.a, at.b);
      if (d >= nearest || (leans && d > MOST_BESIDE * wallWidthOf(wall))) continue;
      const beside = BESIDE.find(beside => Math.abs(stopAt(wall, at, beside, axis, p[other]) - p[axis]) < 1e-3);
      if (beside !== undefined) [best, nearest] = [{ wall: wall.id, side, beside }, d];
    }
  }
  return best;
}

/** The points between the ends of a baseline dimension, which stay at their walls; `was` and `is` are its ends on the page. */
function movedMarks(
  doc: Doc,
  before: Page,
  now: Page,
  { marks = [] }: DimensionData,
  axis: 'x' | 'y',
  was: readonly Point[],
  is: readonly Point[],
): number[] {
  const [from, to] = [is[0]![axis], is[1]![axis]];
  const by = from - was[0]![axis];
  const isMoved = Math.abs(to - was[1]![axis] - by) < 1e-6;
  return marks.map(mark => {
    const p = lerpPoint(was[0]!, was[1]!, mark);
    const stop = stopOf(doc, before, p, axis);
    const wall = stop && now.shapes[stop.wall];
    const side = isWall(wall) ? wallSides(doc, now, wall)[stop!.side] : undefined;
    const at = side
      ? stopAt(wall!, side, stop!.beside, axis, is[0]![axis === 'x' ? 'y' : 'x'])
      : p[axis] + (isMoved ? by : 0);
    const moved = (at - from) / (to - from);
    return Math.abs(moved - mark) < 1e-3 || !(moved > 0 && moved < 1) ? mark : rounded(moved, 4);
  });
}

/** A dimension that measures from corner to corner of shapes goes on measuring there. */
recalcHooks.add(edit => {
  const { doc, before, page, changed, base } = edit;
  if (!before) return;
  const all = dimensions(before, base, changed);
  const shapes = all.length > 0 ? [...changed].filter(id => isMeasured(base.shapes[id])) : [];
  const measured = shapes.length > 0 ? all : [];
  // One that was changed itself is where it belongs.
  const resting = measured.filter(({ id }) => !changed.has(id));
  if (resting.length === 0) return;
  const now = edit.now();
  const corners = shapes.flatMap(id => movedCorners(doc, before, now, id));
  for (const line of resting) {
    const toPage = parentMatrix(now, line);
    const ends = [routePoints(line)[0]!, routePoints(line).at(-1)!];
    const moved = ends.map(end => {
      const p = apply(toPage, end);
      const corner = corners.find(({ from }) => pointDistance(from, p) < 1e-4);
      const to = corner?.to ?? first(shapes, id => movedAtFace(doc, before, now, id, p));
      return to ? intoFrame(now, line, to) : end;
    });
    const dim = line.sol!.dim!;
    const axis = dim.marks && axisOnPage(toPage, dim.axis === 'y' ? 'y' : 'x');
    if (axis) {
      const [was, is] = [ends, moved].map(both => both.map(end => apply(toPage, end)));
      const marks = movedMarks(doc, before, now, dim, axis, was!, is!);
      if (!isEqual(marks, dim.marks)) {
        page.shapes[line.id]!.sol!.dim!.marks = marks;
        changed.add(line.id);
      }
    }
    if (moved.every((end, i) => pointDistance(end, ends[i]!) < 1e-9)) continue;
    const [begin, end] = moved as [Point, Point];
    Object.assign(page.shapes[line.id]!, pointsBounds(moved), { begin, end, route: [{ ...begin }, { ...end }] });
    changed.add(line.id);
  }
});
