/*
 * Walks the page's shape tree from front to back for something that a line's end can glue to. For
 * each shape it tries the children first, then the nearest connection point, then the whole shape,
 * the last two only if the search asks for them. The first find ends the walk, so a shape in front
 * wins even over a closer point behind it.
 */
import { pointInPolygon } from '../geometry/polyline.ts';
import { pointDistance, pointInRect } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { connPoints, outlinePolylines } from '../style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../types/index.ts';

export interface GlueTarget {
  glue: ConnEnd;
  /** The place of the glued end on the page. */
  at: Point;
  shape: Shape;
}

export interface GlueSearch {
  /** Look for connection points. */
  points?: boolean;
  /** Look for whole shapes. */
  shapes?: boolean;
}

/** What an end at a page point glues to: the topmost shape that offers a connection point or itself. */
export function findGlueTarget(
  doc: Doc,
  page: Page,
  point: Point,
  radius: number,
  exclude: ReadonlySet<string>,
  search: GlueSearch,
): GlueTarget | null {
  return frontmost(page.root);

  function frontmost(ids: readonly string[]): GlueTarget | null {
    for (let i = ids.length - 1; i >= 0; i--) {
      const shape = page.shapes[ids[i]!];
      // A shape that is skipped here takes its children with it, since they are reached only
      // through it.
      if (!shape || exclude.has(shape.id) || shape.kind === 'line' || !takesPart(page, shape)) continue;
      const found =
        (shape.children && frontmost(shape.children)) ||
        (search.points && nearestPoint(shape)) ||
        (search.shapes && wholeShape(shape));
      if (found) return found;
    }
    return null;
  }

  function nearestPoint(shape: Shape): GlueTarget | null {
    let best: GlueTarget | null = null;
    // The radius is the first distance to beat, so a point exactly that far away is not taken.
    let distance = radius;
    for (const { p, idx } of connPoints(doc, page, shape)) {
      const d = pointDistance(p, point);
      if (d >= distance) continue;
      distance = d;
      best = { glue: { shape: shape.id, point: idx }, at: p, shape };
    }
    return best;
  }

  function wholeShape(shape: Shape): GlueTarget | null {
    if (shape.cont || (shape.sol && 'cff' in shape.sol)) return null;
    if (!pointInRect(shapeBounds(page, shape), point, radius)) return null;
    const isInside = outlinePolylines(doc, page, shape).some(outline => pointInPolygon(outline, point));
    // Without a point index in the glue, the end isn't tied to one connection point.
    return isInside ? { glue: { shape: shape.id }, at: point, shape } : null;
  }
}
