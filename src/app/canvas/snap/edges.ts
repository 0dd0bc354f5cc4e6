/*
 * Turns a shape into edges in page coordinates, in the order in which they are drawn. A line gives
 * the legs between its route points; other shapes give their geometry, put through their world
 * matrix first. Curves stay curves until edgeChords breaks them into straight pieces or edgeMiddle
 * takes a point on them.
 */
import { cubicAt } from '../../core/geometry/curves.ts';
import { flattenPath, transformSegs } from '../../core/geometry/path.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Point, Shape } from '../../core/types/index.ts';

/** A piece of a shape's outline in page coordinates; a curve when it has control points. */
export interface Edge {
  a: Point;
  b: Point;
  c1?: Point;
  c2?: Point;
}

/** The outline of a shape, or the legs of a line. */
export function shapeSegments(doc: Doc, page: Page, shape: Shape): Edge[] {
  if (shape.kind === 'line') {
    const points = pageRoutePoints(page, shape);
    // The slice shifts the index by one, so `points[i]` is the point before `b`: three points give
    // two legs, a single one none.
    return points.slice(1).map((b, i) => ({ a: points[i]!, b }));
  }
  const M = worldMatrix(page, shape);
  const edges: Edge[] = [];
  for (const { segs } of shapeGeometry(doc, shape).paths) {
    let start: Point = { x: M[4], y: M[5] };
    let at = start;
    for (const seg of transformSegs(segs, M)) {
      if (seg[0] === 3) {
        // A path that already ended at its start gets no closing edge, as that would have no
        // length.
        if (pointDistance(at, start) > 1e-9) edges.push({ a: at, b: start });
        at = start;
      } else if (seg[0] === 2) {
        const [, x1, y1, x2, y2, x, y] = seg;
        const b = { x, y };
        edges.push({ a: at, b, c1: { x: x1, y: y1 }, c2: { x: x2, y: y2 } });
        at = b;
      } else {
        const b = { x: seg[1], y: seg[2] };
        if (seg[0] === 1) edges.push({ a: at, b });
        else start = b;
        at = b;
      }
    }
  }
  return edges;
}

const FLATNESS = 0.005;

/** An edge as straight pieces. */
export function edgeChords({ a, b, c1, c2 }: Edge): [Point, Point][] {
  if (!c1 || !c2) return [[a, b]];
  const [line] = flattenPath(
    [
      [0, a.x, a.y],
      [2, c1.x, c1.y, c2.x, c2.y, b.x, b.y],
    ],
    FLATNESS,
  );
  return line ? line.pts.slice(1).map((p, i) => [line.pts[i]!, p]) : [];
}

export function edgeMiddle({ a, b, c1, c2 }: Edge): Point {
  if (!c1 || !c2) return lerpPoint(a, b, 0.5);
  // Halfway in the curve's parameter, not along its length: x values of 0, 0, 0 and 8 give 1.
  return { x: cubicAt(a.x, c1.x, c2.x, b.x, 0.5), y: cubicAt(a.y, c1.y, c2.y, b.y, 0.5) };
}
