import { fitBoxToPaths, replacePaths } from '../../core/cells/new-outline.ts';
import { apply } from '../../core/geometry/matrix.ts';
import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { boxFraction, worldMatrix } from '../../core/model/frame.ts';
import type { VertexRef } from '../../core/slots.ts';
import type { Doc, Page, PathSpec, Point, Segment, Segments, Shape } from '../../core/types/index.ts';
import { editablePaths, endOf, figureAt, isDrawn, isSamePoint } from './outline.ts';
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

/** Changes the paths of a shape's outline; the change answers false when it can't be made, and then nothing happens. */
function editPaths(doc: Doc, page: Page, shape: Shape, change: (paths: PathSpec[]) => boolean): boolean {
  const paths = editablePaths(doc, shape);
  if (!change(paths)) return false;
  replacePaths(doc, page, shape, paths, editablePaths(doc, shape));
  fitBoxToPaths(page, shape);
  return true;
}

/** Moves a corner to a page point, the bends on both sides with it, and all that is drawn up to there. */
export function moveVertex(doc: Doc, page: Page, shape: Shape, vertex: VertexRef, p: Point): void {
  if (shape.kind === 'line') {
    moveRoutePoint(page, shape, vertex.seg, p);
    return;
  }
  const target = boxFraction(page, shape, p);
  editPaths(doc, page, shape, paths => {
    const { path, seg } = vertex;
    const segs = paths[path]?.segs ?? [];
    const old = endOf(segs[seg]);
    if (!old) return false;
    const { first, last, isClosed } = figureAt(segs, seg);
    const by = { x: target.x - old.x, y: target.y - old.y };
    const along = goesAlong(segs, seg);
    for (const [other, { segs: theirs }] of paths.entries()) {
      const shares = theirs.map((one, i) => {
        const isOwn = other === path && i >= first && i <= last;
        if (isOwn && (i === seg || (isClosed && seg === first && i === last))) return 1;
        // In a single path, points at one place are there on purpose.
        if (paths.length === 1) return 0;
        return isOwn ? Number(isTogether(endOf(one), old)) : along(endOf(one));
      });
      for (const [i, share] of shares.entries()) if (share) shiftEnd(theirs, i, { x: by.x * share, y: by.y * share });
    }
    return true;
  });
}

/** How much of a corner's way a point goes along: all of it at the corner, a part of it on the straight sides there. */
function goesAlong(segs: Segments, seg: number): (p: Point | undefined) => number {
  const { first, last, isClosed } = figureAt(segs, seg);
  const corner = endOf(segs[seg])!;
  const isClosing = isClosed && seg === first;
  const before = isClosing ? last : seg;
  const sides = [
    segs[before]?.[0] === 1 ? endOf(segs[before - 1]) : undefined,
    segs[seg + 1]?.[0] === 1 ? endOf(segs[seg + 1]) : undefined,
  ];
  return p => {
    if (!p) return 0;
    if (isTogether(p, corner)) return 1;
    for (const far of sides) {
      const near = far && projectOnSegment(p, far, corner);
      if (near && near.d < TOGETHER) return near.t;
    }
    return 0;
  };
}

/** How far apart, in parts of the box, points of different figures are that are meant to be one. */
const TOGETHER = 1e-4;

const isTogether = (p: Point | undefined, q: Point | undefined): boolean =>
  Boolean(p && q) && pointDistance(p!, q!) < TOGETHER;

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

/** A segment of an outline; a backward one runs against the one that it is compared with. */
interface Run {
  segs: Segments;
  i: number;
  isBackward: boolean;
}

/** All segments that run where the given one does, from the last to the first: a fill and its line are drawn apart. */
function runsAt(paths: readonly PathSpec[], { path, seg }: VertexRef): Run[] {
  const own = paths[path]?.segs ?? [];
  const ends = endsOf(own, seg);
  if (!ends) return [];
  const middle = pointOn(own[seg]!, ends.a, 0.5);
  return paths.flatMap(({ segs }) =>
    segs
      .flatMap((one, i): Run[] => {
        const theirs = endsOf(segs, i);
        if (!theirs || !isTogether(pointOn(one, theirs.a, 0.5), middle)) return [];
        if (isTogether(theirs.a, ends.a) && isTogether(theirs.b, ends.b)) return [{ segs, i, isBackward: false }];
        if (isTogether(theirs.a, ends.b) && isTogether(theirs.b, ends.a)) return [{ segs, i, isBackward: true }];
        return [];
      })
      .reverse(),
  );
}

/** Draws a segment anew, given its ends, wherever it is drawn. */
function redraw(paths: readonly PathSpec[], vertex: VertexRef, draw: (a: Point, b: Point) => Segment): boolean {
  const runs = runsAt(paths, vertex);
  for (const { segs, i, isBackward } of runs) {
    const { a, b } = endsOf(segs, i)!;
    const drawn = isBackward ? draw(b, a) : draw(a, b);
    if (!isBackward) segs[i] = drawn;
    else segs[i] = drawn[0] === 2 ? [2, drawn[3], drawn[4], drawn[1], drawn[2], b.x, b.y] : [1, b.x, b.y];
  }
  return runs.length > 0;
}

/** Makes a segment a curve whose middle lies at a page point. */
export function bendSegment(doc: Doc, page: Page, shape: Shape, vertex: VertexRef, p: Point): void {
  if (shape.kind === 'line') return;
  const m = boxFraction(page, shape, p);
  editPaths(doc, page, shape, paths =>
    redraw(paths, vertex, (a, b) => {
      const q = { x: (4 * m.x - a.x - b.x) / 2, y: (4 * m.y - a.y - b.y) / 2 };
      return cubic(lerpPoint(a, q, 2 / 3), lerpPoint(b, q, 2 / 3), b);
    }),
  );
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
      // What is drawn last can be reached.
      (best, inner) => (best && best.distance < inner.distance - 1e-9 ? best : inner),
      null,
    );
  if (!found) return null;
  const { path, seg, t } = found;
  const runs = runsAt(paths, found);
  for (const { segs, i, isBackward } of runs) {
    segs.splice(i, 1, ...splitSegment(segs[i]!, endOf(segs[i - 1])!, isBackward ? 1 - t : t));
  }
  replacePaths(doc, page, shape, paths);
  const isBefore = ({ segs, i }: Run) => segs === paths[path]!.segs && i < seg;
  return { path, seg: seg + runs.filter(isBefore).length };
}

/** Removes a corner wherever it is drawn; false when two points would not be left. */
export function deleteVertex(doc: Doc, page: Page, shape: Shape, { path, seg }: VertexRef): boolean {
  if (shape.kind === 'line') return deleteRoutePoint(shape, seg);
  return editPaths(doc, page, shape, paths => {
    const corner = endOf(paths[path]?.segs[seg]);
    if (!corner || !canLose(paths[path]!.segs, seg)) return false;
    for (const { segs } of paths) {
      for (let i = segs.length - 1; i >= 0; i--) {
        const { first, last, isClosed } = figureAt(segs, i);
        // The corner at which a figure closes is the one that it began with.
        const isCorner = isTogether(endOf(segs[i]), corner) && !(isClosed && i === last && i !== first);
        if (isCorner && (paths.length > 1 || i === seg) && canLose(segs, i)) removeCorner(segs, i);
      }
    }
    return true;
  });
}

function canLose(segs: Segments, seg: number): boolean {
  const { first, last, isClosed } = figureAt(segs, seg);
  return last - first + (isClosed ? 0 : 1) > 2;
}

function removeCorner(segs: Segments, seg: number): void {
  const { first, last, isClosed } = figureAt(segs, seg);
  if (seg !== first) {
    segs.splice(seg, 1);
    return;
  }
  const start = endOf(segs[first + 1])!;
  if (isClosed) {
    const end = segs[last]!;
    segs[last] = end[0] === 2 ? [2, end[1], end[2], end[3], end[4], start.x, start.y] : [1, start.x, start.y];
  }
  segs.splice(first, 2, [0, start.x, start.y]);
}

/** How far a new curve bows out, in parts of its chord. */
const BOW = 0.2;

/** Makes the segment that ends at a corner a curve or a line; false when it is one already. */
export function setSegmentKind(doc: Doc, page: Page, shape: Shape, vertex: VertexRef, toCurve: boolean): boolean {
  if (shape.kind === 'line') return false;
  return editPaths(doc, page, shape, paths => {
    if ((paths[vertex.path]?.segs[vertex.seg]?.[0] === 2) === toCurve) return false;
    return redraw(paths, vertex, (a, b) => {
      const bowed = (t: number): Point => {
        const { x, y } = lerpPoint(a, b, t);
        return { x: x - (b.y - a.y) * BOW, y: y + (b.x - a.x) * BOW };
      };
      return toCurve ? cubic(bowed(1 / 3), bowed(2 / 3), b) : [1, b.x, b.y];
    });
  });
}
