import { apply } from '../../core/geometry/matrix.ts';
import { lerpPoint } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { boxFraction, worldMatrix } from '../../core/model/frame.ts';
import type { VertexRef } from '../../core/slots.ts';
import type { Doc, Page, Point, Segments, Shape } from '../../core/types/index.ts';
import { editablePaths, endOf, figureAt, isDrawn, isSamePoint, refitPathBox, storePaths } from './outline.ts';
import { deleteRoutePoint, insertRoutePoint, moveRoutePoint } from './route-points.ts';
import { cubic, nearestInner, pointOn, splitSegment } from './segments.ts';

/** A corner of an outline or a point of a line. */
export interface Vertex extends VertexRef {
  /** On the page, as is `mid`. */
  p: Point;
  /** The middle of the segment that ends here. */
  mid?: Point;
  kind: 'line' | 'shape';
  /** The outline closes here, on the corner that it began with. */
  noVertex?: boolean;
}

export function vertexList(doc: Doc, page: Page, shape: Shape): Vertex[] {
  if (shape.kind === 'line') {
    const points = pageRoutePoints(page, shape);
    return points.map((p, seg) => ({
      path: 0,
      seg,
      p,
      ...(seg > 0 && { mid: lerpPoint(points[seg - 1]!, p, 0.5) }),
      kind: 'line',
    }));
  }
  const toPage = worldMatrix(page, shape);
  const onPage = ({ x, y }: Point) => apply(toPage, { x: x * shape.w, y: y * shape.h });
  return editablePaths(doc, shape).flatMap(({ segs }, path) => {
    let start: Point | undefined;
    return segs.flatMap((seg, i): Vertex[] => {
      const end = endOf(seg);
      if (!end) return [];
      if (seg[0] === 0) start = end;
      const from = isDrawn(seg) ? endOf(segs[i - 1]) : undefined;
      const closes = isDrawn(seg) && !isDrawn(segs[i + 1]) && isSamePoint(end, start);
      return [
        {
          path,
          seg: i,
          p: onPage(end),
          ...(from && { mid: onPage(pointOn(seg, from, 0.5)) }),
          kind: 'shape',
          ...(closes && { noVertex: true }),
        },
      ];
    });
  });
}

/** Changes one path of a shape's outline; the change answers false when it can't be made, and then nothing happens. */
function editPath(doc: Doc, shape: Shape, path: number, change: (segs: Segments) => boolean): boolean {
  const paths = editablePaths(doc, shape);
  if (!paths[path] || !change(paths[path].segs)) return false;
  storePaths(shape, paths);
  refitPathBox(shape);
  return true;
}

/** Moves a corner to a page point, the bends on both sides with it. */
export function moveVertex(doc: Doc, page: Page, shape: Shape, { path, seg }: VertexRef, p: Point): void {
  if (shape.kind === 'line') {
    moveRoutePoint(page, shape, seg, p);
    return;
  }
  const target = boxFraction(page, shape, p);
  editPath(doc, shape, path, segs => {
    const old = endOf(segs[seg]);
    if (!old) return false;
    const { first, last, isClosed } = figureAt(segs, seg);
    const by = { x: target.x - old.x, y: target.y - old.y };
    shiftEnd(segs, seg, by);
    if (seg === first && isClosed) shiftEnd(segs, last, by);
    return true;
  });
}

function shiftEnd(segs: Segments, i: number, { x, y }: Point): void {
  const seg = segs[i]!;
  if (seg[0] === 2) segs[i] = [2, seg[1], seg[2], seg[3] + x, seg[4] + y, seg[5] + x, seg[6] + y];
  else if (seg[0] !== 3) segs[i] = [seg[0], seg[1] + x, seg[2] + y];
  const next = segs[i + 1];
  if (next?.[0] === 2) segs[i + 1] = [2, next[1] + x, next[2] + y, next[3], next[4], next[5], next[6]];
}

/** The ends of a line or a curve, or nothing. */
function endsOf(segs: Segments, i: number): { a: Point; b: Point } | undefined {
  const a = endOf(segs[i - 1]);
  const b = endOf(segs[i]);
  return a && b && isDrawn(segs[i]) ? { a, b } : undefined;
}

/** Makes a segment a curve whose middle lies at a page point. */
export function bendSegment(doc: Doc, page: Page, shape: Shape, { path, seg }: VertexRef, p: Point): void {
  if (shape.kind === 'line') return;
  const m = boxFraction(page, shape, p);
  editPath(doc, shape, path, segs => {
    const ends = endsOf(segs, seg);
    if (!ends) return false;
    const { a, b } = ends;
    const q = { x: (4 * m.x - a.x - b.x) / 2, y: (4 * m.y - a.y - b.y) / 2 };
    segs[seg] = cubic(lerpPoint(a, q, 2 / 3), lerpPoint(b, q, 2 / 3), b);
    return true;
  });
}

/** Adds a corner where the outline or line is nearest to a page point. */
export function insertVertex(doc: Doc, page: Page, shape: Shape, p: Point): VertexRef | null {
  if (shape.kind === 'line') return { path: 0, seg: insertRoutePoint(page, shape, p) };
  const m = boxFraction(page, shape, p);
  const paths = editablePaths(doc, shape);
  const found = paths
    .flatMap(({ segs }, path) => {
      const inner = nearestInner(segs, m);
      return inner ? { ...inner, path } : [];
    })
    .reduce<{ path: number; seg: number; t: number; distance: number } | null>(
      (best, inner) => (best && best.distance <= inner.distance ? best : inner),
      null,
    );
  if (!found) return null;
  const { path, seg, t } = found;
  const { segs } = paths[path]!;
  segs.splice(seg, 1, ...splitSegment(segs[seg]!, endOf(segs[seg - 1])!, t));
  storePaths(shape, paths);
  return { path, seg };
}

/** Removes a corner; false when two points would not be left. */
export function deleteVertex(doc: Doc, _page: Page, shape: Shape, { path, seg }: VertexRef): boolean {
  if (shape.kind === 'line') return deleteRoutePoint(shape, seg);
  return editPath(doc, shape, path, segs => {
    if (!endOf(segs[seg])) return false;
    const { first, last, isClosed } = figureAt(segs, seg);
    const points = last - first + (isClosed ? 0 : 1);
    if (points <= 2) return false;
    if (seg !== first) {
      segs.splice(seg, 1);
      return true;
    }
    const start = endOf(segs[first + 1])!;
    if (isClosed) {
      const end = segs[last]!;
      segs[last] = end[0] === 2 ? [2, end[1], end[2], end[3], end[4], start.x, start.y] : [1, start.x, start.y];
    }
    segs.splice(first, 2, [0, start.x, start.y]);
    return true;
  });
}

/** How far a new curve bows out, in parts of its chord. */
const BOW = 0.2;

/** Makes the segment that ends at a corner a curve or a line; false when it is one already. */
export function setSegmentKind(
  doc: Doc,
  _page: Page,
  shape: Shape,
  { path, seg }: VertexRef,
  toCurve: boolean,
): boolean {
  if (shape.kind === 'line') return false;
  return editPath(doc, shape, path, segs => {
    const ends = endsOf(segs, seg);
    if (!ends || (segs[seg]![0] === 2) === toCurve) return false;
    const { a, b } = ends;
    const bowed = (t: number): Point => {
      const { x, y } = lerpPoint(a, b, t);
      return { x: x - (b.y - a.y) * BOW, y: y + (b.x - a.x) * BOW };
    };
    segs[seg] = toCurve ? cubic(bowed(1 / 3), bowed(2 / 3), b) : [1, b.x, b.y];
    return true;
  });
}
