import { flattenPath } from '../../core/geometry/path.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { lerpPoint, pointDistance } from '../../core/geometry/rect.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Point, Shape } from '../../core/types/index.ts';

/** How a symbol can be mirrored; both ways are half a turn. */
export interface Mirrors {
  flipX?: boolean;
  flipY?: boolean;
}

const WAYS: readonly Mirrors[] = [{ flipX: true }, { flipY: true }, { flipX: true, flipY: true }];

/** Parts of a symbol by which two lines may be apart that look like one. */
const SAME = 0.02;

/** Places along a line by which it is told from another one that only meets it. */
const ALONG = [0, 0.3, 0.5, 0.7];

/** The ways to mirror a symbol in which nobody sees a difference, such as half a turn of a lamp. */
export function unseenMirrors(doc: Doc, shape: Shape): Mirrors[] {
  const { paths } = shapeGeometry(doc, shape);
  const lines = paths
    .flatMap(({ segs }) => flattenPath(segs, 1e-3))
    .map(({ pts, closed }) => (closed ? [...pts, pts[0]!] : pts))
    .filter(pts => pts.length > 1);
  const reach = SAME * Math.min(shape.w, shape.h);
  const isDrawn = (p: Point) => lines.some(pts => distanceToPolyline(p, pts) < reach);
  return WAYS.filter(({ flipX, flipY }) => {
    const mirrored = ({ x, y }: Point) => ({ x: flipX ? shape.w - x : x, y: flipY ? shape.h - y : y });
    const isKept = (a: Point, b: Point) =>
      ALONG.every(t => isDrawn(mirrored(lerpPoint(a, b, t)))) || pointDistance(a, b) < reach;
    return lines.every(pts => pts.every((p, i) => isKept(p, pts[i + 1] ?? p)));
  });
}
