import { apply } from '../../core/geometry/matrix.ts';
import { signedArea } from '../../core/geometry/polyline.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { intoFrame, parentMatrix, routePoints } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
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
    if (moved.every((end, i) => pointDistance(end, ends[i]!) < 1e-9)) continue;
    const [begin, end] = moved as [Point, Point];
    Object.assign(page.shapes[line.id]!, pointsBounds(moved), { begin, end, route: [{ ...begin }, { ...end }] });
    changed.add(line.id);
  }
});
