import { replacePaths } from '../../core/cells/new-outline.ts';
import { canTakePaths } from '../../core/cells/outline-text.ts';
import { flattenPath } from '../../core/geometry/path.ts';
import { polylineToSegs, smoothPolylineSegs } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, PathSpec, Point, Polyline, Segments, Shape } from '../../core/types/index.ts';
import { topSel } from '../../ui/selection.ts';

/** Points nearer to the one kept before them are left out, in parts of the box. */
const NEAR = 0.02;

function smooth({ pts, closed }: Polyline): Segments {
  const kept: Point[] = [];
  for (const [i, p] of pts.entries()) {
    const isEnd = i === pts.length - 1 && !closed;
    if (i === 0 || isEnd || pointDistance(p, kept.at(-1)!) > NEAR) kept.push(p);
  }
  if (closed && pointDistance(kept[0]!, kept.at(-1)!) <= NEAR) kept.pop();
  if (kept.length < 3) return polylineToSegs(pts, closed);
  if (!closed) return smoothPolylineSegs(kept);
  // Begun in the middle of a side, the curve is as smooth at the first point as at the others.
  const middle = lerpPoint(kept.at(-1)!, kept[0]!, 0.5);
  return [...smoothPolylineSegs([middle, ...kept, middle]), [3]];
}

function smoothPaths(doc: Doc, shape: Shape): PathSpec[] {
  const [w, h] = [shape.w || 1, shape.h || 1];
  return shapeGeometry(doc, shape).paths.flatMap(({ segs, ...look }) => {
    const lines = flattenPath(segs, 0.01);
    const inBox = lines.map(({ pts, closed }) => ({ pts: pts.map(({ x, y }) => ({ x: x / w, y: y / h })), closed }));
    return lines.length > 0 ? { ...look, segs: inBox.flatMap(smooth) } : [];
  });
}

/** Makes smooth curves of the outlines of the selected shapes, and curved connectors. */
export function fitCurves(): void {
  const { doc, docPage } = store;
  const ids = topSel().filter(id => docPage.shapes[id]!.kind === 'line' || canTakePaths(doc, docPage.shapes[id]!));
  if (ids.length === 0) {
    store.showToast('The outlines of tables, charts and other shapes that write their own text stay as they are.');
    return;
  }
  const curves = new Map(ids.map(id => [id, smoothPaths(doc, docPage.shapes[id]!)]));
  store.exec('Fit Curve', (draft, page) => {
    for (const [id, paths] of curves) {
      const shape = page.shapes[id]!;
      if (shape.kind === 'line') {
        if (shape.conn && shape.conn.route !== 'curved') shape.conn.route = 'curved';
      } else if (paths.length > 0) {
        replacePaths(draft, page, shape, paths);
      }
    }
  });
}
