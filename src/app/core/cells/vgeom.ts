import { arcThroughPoints, arcToCubics } from '../geometry/curves.ts';
import { filledTogether } from '../geometry/even-odd.ts';
import { lerpPoint, pointDistance } from '../geometry/rect.ts';
import { shapeGeometry } from '../style/geometry.ts';
import type { Doc, Geom, PathSpec, Point, Segment, Segments, Shape, VgeomRow, VgeomSection } from '../types/index.ts';

/** The outline of one section in its own frame: inches from the left and bottom edge, y upwards. */
export function vgeomRowsToSegs(rows: readonly VgeomRow[], w: number, h: number): Segments {
  const segs: Segments = [];
  let at: Point = { x: 0, y: 0 };
  const cubic = (c1: Point, c2: Point, end: Point) => segs.push([2, c1.x, c1.y, c2.x, c2.y, end.x, end.y]);

  for (const row of rows) {
    const cell = (column: string) => (Number.isFinite(row.v[column]) ? row.v[column]! : 0);
    const [sx, sy] = row.t.startsWith('Rel') ? [w, h] : [1, 1];
    const point = (x: string, y: string): Point => ({ x: cell(x) * sx, y: cell(y) * sy });
    const end = point('X', 'Y');
    switch (row.t) {
      case 'MoveTo':
      case 'RelMoveTo':
        segs.push([0, end.x, end.y]);
        break;
      case 'LineTo':
      case 'RelLineTo':
        segs.push([1, end.x, end.y]);
        break;
      case 'ArcTo': {
        const bow = cell('A');
        const size = Math.abs(bow);
        if (size < 1e-9) {
          segs.push([1, end.x, end.y]);
          break;
        }
        const r = (4 * bow * bow + pointDistance(at, end) ** 2) / (8 * size);
        segs.push(...arcToCubics(at, r, r, 0, size > r, bow > 0, end));
        break;
      }
      case 'EllipticalArcTo':
      case 'RelEllipticalArcTo':
        segs.push(...arcThroughPoints(at, point('A', 'B'), end, cell('C'), cell('D') || 1));
        break;
      case 'RelCubBezTo':
        cubic(point('A', 'B'), point('C', 'D'), end);
        break;
      case 'RelQuadBezTo': {
        const q = point('A', 'B');
        cubic(lerpPoint(at, q, 2 / 3), lerpPoint(end, q, 2 / 3), end);
        break;
      }
      case 'Ellipse': {
        const u = { x: cell('A') - end.x, y: cell('B') - end.y };
        const v = { x: cell('C') - end.x, y: cell('D') - end.y };
        const on = (a: number, b: number): Point => ({ x: end.x + a * u.x + b * v.x, y: end.y + a * u.y + b * v.y });
        const k = 0.5523;
        const start = on(1, 0);
        segs.push([0, start.x, start.y]);
        cubic(on(1, k), on(k, 1), on(0, 1));
        cubic(on(-k, 1), on(-1, k), on(-1, 0));
        cubic(on(-1, -k), on(-k, -1), on(0, -1));
        cubic(on(k, -1), on(1, -k), start);
        segs.push([3]);
        at = start;
        continue;
      }
      default:
        continue;
    }
    at = end;
  }
  return closeLoops(segs);
}

/** Closes the subpaths that end where they began. */
function closeLoops(segs: Segments): Segments {
  const closed: Segments = [];
  let start: Point | undefined;
  let last: Point | undefined;
  const isLoop = () => start !== undefined && last !== undefined && pointDistance(start, last) <= 1e-7;

  for (const seg of segs) {
    if (seg[0] === 3) {
      start = last = undefined;
    } else if (seg[0] === 0) {
      if (isLoop()) closed.push([3]);
      start = { x: seg[1], y: seg[2] };
      last = undefined;
    } else {
      start ??= { x: 0, y: 0 };
      last = seg[0] === 1 ? { x: seg[1], y: seg[2] } : { x: seg[5], y: seg[6] };
    }
    closed.push(seg);
  }
  if (segs.length > 2 && isLoop()) closed.push([3]);
  return closed;
}

/** The sections as paths in fractions of the box, y downwards. */
export function vgeomToPaths(sections: readonly VgeomSection[], width: number, height: number): PathSpec[] {
  const w = Math.abs(width) || 1;
  const h = Math.abs(height) || 1;
  const paths: PathSpec[] = [];
  for (const section of sections) {
    if (section.noShow) continue;
    const segs = vgeomRowsToSegs(section.rows, w, h).map(seg =>
      mapSegment(
        seg,
        x => x / w,
        y => 1 - y / h,
      ),
    );
    if (segs.length) paths.push({ segs, fill: !section.noFill, stroke: !section.noLine });
  }
  return filledTogether(paths);
}

export function mapSegment(seg: Segment, fx: (x: number) => number, fy: (y: number) => number): Segment {
  if (seg[0] === 3) return [3];
  if (seg[0] !== 2) return [seg[0], fx(seg[1]), fy(seg[2])];
  return [2, fx(seg[1]), fy(seg[2]), fx(seg[3]), fy(seg[4]), fx(seg[5]), fy(seg[6])];
}

/** The outline as it is drawn, in fractions of the box: what a shape starts from that gets one of its own. */
export function drawnPaths(doc: Doc, shape: Shape): PathSpec[] {
  const w = shape.w || 1;
  const h = shape.h || 1;
  return shapeGeometry(doc, shape).paths.map(({ segs, ...look }) => ({
    ...look,
    segs: segs.map(seg =>
      mapSegment(
        seg,
        x => x / w,
        y => y / h,
      ),
    ),
  }));
}

/** Draws the outline of a shape with raw geometry sections anew; other shapes stay as they are. */
export function geomFromVgeom(shape: Shape): void {
  if (shape.vgeom) shape.geom = { t: 'path', paths: vgeomToPaths(shape.vgeom, shape.w, shape.h) };
}

/**
 * Gives a shape an outline of its own. Raw sections would draw the old one again at the next resize, so they go, and
 * with them the formulas of their rows.
 */
export function replaceOutline(shape: Shape, geom: Geom): void {
  shape.geom = geom;
  if (!shape.vgeom) return;
  delete shape.vgeom;
  if (!shape.fx) return;
  const kept = Object.entries(shape.fx).filter(([name]) => !/^geometry\d+\./i.test(name));
  if (kept.length) shape.fx = Object.fromEntries(kept);
  else delete shape.fx;
}
