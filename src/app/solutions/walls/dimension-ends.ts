import { apply } from '../../core/geometry/matrix.ts';
import { pointDistance, pointsBounds } from '../../core/geometry/rect.ts';
import { intoFrame, parentMatrix, routePoints } from '../../core/model/frame.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import { vertexPolylines } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isDimension } from '../../render/dimension/dimension.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapesOfKind } from '../shapes-of-kind.ts';

const dimensions = shapesOfKind(isDimension);

const cornersOf = (doc: Doc, page: Page, shape: Shape): Point[] =>
  vertexPolylines(doc, page, shape).flatMap(({ pts }) => pts);

/** Connectors go where their shapes are, and dimensions measure them all the same. */
const isMeasured = (shape: Shape | undefined): shape is Shape =>
  shape !== undefined && !isDimension(shape) && (shape.kind !== 'line' || isWall(shape) || !shape.conn?.dynamic);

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
      return corner ? intoFrame(now, line, corner.to) : end;
    });
    if (moved.every((end, i) => pointDistance(end, ends[i]!) < 1e-9)) continue;
    const [begin, end] = moved as [Point, Point];
    Object.assign(page.shapes[line.id]!, pointsBounds(moved), { begin, end, route: [{ ...begin }, { ...end }] });
    changed.add(line.id);
  }
});
