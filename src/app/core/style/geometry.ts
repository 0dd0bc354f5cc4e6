/*
 * Turns the geometry of shapes into page coordinates: covered bounds, connection points, outlines
 * and vertices. The functions take local paths or points from `shapeGeometry` and carry them over
 * with `worldMatrix`, so turned or nested shapes need no case of their own. Lines go another way,
 * by their route, and have no connection points.
 */
import { apply, applyToVector } from '../geometry/matrix.ts';
import { flattenPath, pathBounds, transformSegs } from '../geometry/path.ts';
import { inflateRect, pointDistance, unionRect, unitVector } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { cornerPoints, routeSegs, shapeBounds, worldMatrix } from '../model/frame.ts';
import { hasText } from '../model/rich-text.ts';
import type { ConnPoint, Doc, Page, Point, Rect, Shape } from '../types/index.ts';
import { hidesText } from './hides-text.ts';
import { shapeGeometry } from './shape-geometry.ts';

export { adjustsOf, geomOf, masterOf } from './master.ts';
export { shapeGeometry };

/** What a line reaches beyond its route, in inches. */
const LINE_REACH = 0.05;

/** Everything that the shape covers on the page. */
export function visualBounds(doc: Doc, page: Page, shape: Shape): Rect {
  if (shape.kind === 'line') {
    const bounds = pathBounds(routeSegs(shape), worldMatrix(page, shape));
    return bounds ? inflateRect(bounds, LINE_REACH) : shapeBounds(page, shape);
  }
  // Ids without a shape on the page are skipped.
  const members = (shape.children ?? []).flatMap(id => page.shapes[id] ?? []);
  const around = members.reduce<Rect | null>(
    (all, member) => (member.hidden ? all : unionRect(all, visualBounds(doc, page, member))),
    null,
  );
  // A group that shows nothing itself is as large as its visible members, whatever its own box
  // says. Without visible members it falls through to that box.
  if (around && !showsItself(doc, shape)) return around;
  const M = worldMatrix(page, shape);
  const { paths } = shapeGeometry(doc, shape);
  return paths.reduce(
    (all, { segs }) => unionRect(all, pathBounds(segs, M)),
    unionRect(shapeBounds(page, shape), around),
  );
}

/** Whether a group shows more than its members; most are only a box around them. */
const showsItself = (doc: Doc, group: Shape): boolean =>
  group.beh?.groupData !== 'hide' &&
  ((hasText(group) && !hidesText(doc, group)) ||
    group.image !== undefined ||
    shapeGeometry(doc, group).paths.length > 0);

export interface PagePoint {
  p: Point;
  /** Unit vector in page coordinates. */
  dir: Point | null;
  /**
   * The place in the geometry's `cxn` list, which is unfiltered, so it can be used to look the
   * point up there.
   */
  idx: number;
  kind?: ConnPoint['kind'];
  name?: ConnPoint['name'];
}

/** Connection points in page coordinates. */
export function connPoints(doc: Doc, page: Page, shape: Shape): PagePoint[] {
  if (shape.kind === 'line' || shape.kind === 'guide') return [];
  const { w, h } = shape;
  const M = worldMatrix(page, shape);
  return shapeGeometry(doc, shape).cxn.map(({ x, y, dir, kind, name }, idx) => {
    // Points are shares of the size: x 0.5 on a width of 2 is 1 before the matrix. The direction
    // goes through as a vector, so that the shape's position doesn't shift it, and is brought back
    // to length 1.
    const point: PagePoint = {
      p: apply(M, { x: x * w, y: y * h }),
      dir: dir ? unitVector(applyToVector(M, dir)) : null,
      idx,
    };
    if (kind) point.kind = kind;
    if (name) point.name = name;
    return point;
  });
}

/** The outline in page coordinates, curves flattened. */
export function outlinePolylines(doc: Doc, page: Page, shape: Shape): Point[][] {
  if (shape.kind === 'line') return [pageRoutePoints(page, shape)];
  const M = worldMatrix(page, shape);
  const outlines = shapeGeometry(doc, shape).paths.flatMap(({ segs }) =>
    flattenPath(segs, 0.02).map(({ pts }) => pts.map(p => apply(M, p))),
  );
  // A shape that draws nothing, such as a plain group, still gets an outline: its corners.
  return outlines.length ? outlines : [cornerPoints(page, shape)];
}

/** The ends of the outline's segments in page coordinates. */
export function vertexPolylines(doc: Doc, page: Page, shape: Shape): { pts: Point[]; closed: boolean }[] {
  if (shape.kind === 'line') return [{ pts: pageRoutePoints(page, shape), closed: false }];
  const M = worldMatrix(page, shape);
  return shapeGeometry(doc, shape).paths.flatMap(({ segs }) => {
    const pts: Point[] = [];
    let closed = false;
    // A segment of kind 3 closes the path and adds no point; kind 2 has its end in places 5 and 6,
    // after the control points, and the others in 1 and 2.
    for (const seg of transformSegs(segs, M)) {
      if (seg[0] === 3) closed = true;
      else if (seg[0] === 2) pts.push({ x: seg[5], y: seg[6] });
      else pts.push({ x: seg[1], y: seg[2] });
    }
    const [first, last] = [pts[0], pts.at(-1)];
    // A path that returns to its start counts as closed even without a closing segment. The
    // repeated end is dropped: a square drawn with 5 points gives 4.
    if (pts.length > 2 && first && last && pointDistance(first, last) < 1e-6) {
      closed = true;
      pts.pop();
    }
    // A single point has no segment, so such a path gives nothing.
    return pts.length > 1 ? [{ pts, closed }] : [];
  });
}
