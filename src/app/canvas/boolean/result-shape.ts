import { mapSegment } from '../../core/cells/vgeom.ts';
import { polylineToSegs } from '../../core/geometry/polyline.ts';
import { centerOf } from '../../core/geometry/rect.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { descendants } from '../../core/model/tree.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import { masterOf } from '../../core/style/geometry.ts';
import type { Doc, Page, PathSpec, Point, Rect, Segments, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { worldPaths } from './outline.ts';

/** Segments in page inches as fractions of a box; across a box without extent everything lies in the middle. */
export function inBounds(segs: Segments, { x, y, w, h }: Rect): Segments {
  return segs.map(seg =>
    mapSegment(
      seg,
      vx => (w ? (vx - x) / w : 0.5),
      vy => (h ? (vy - y) / h : 0.5),
    ),
  );
}

export const closedRings = (rings: readonly (readonly Point[])[]): Segments =>
  rings.flatMap(ring => polylineToSegs(ring, true));

const SMALLEST = 0.001;

/** The shape itself, or the first in a group that covers an area. */
function lookOf(doc: Doc, page: Page, shape: Shape): Shape {
  const covers = (one: Shape) => worldPaths(doc, page, { ...one, children: [] }).some(({ closed }) => closed);
  if (shape.kind !== 'group' || covers(shape)) return shape;
  return (
    descendants(page, shape.id)
      .flatMap(id => page.shapes[id] ?? [])
      .find(covers) ?? shape
  );
}

/**
 * Adds a shape with the outline, in fractions of the bounds, to a draft page but not yet to its order. It looks like the
 * source, or the first filled member of a group, has its text and lies on its layers.
 */
export function opResultShape(
  doc: Doc,
  page: Page,
  paths: PathSpec[],
  bounds: Rect,
  source: Shape,
  prefix: string,
): Shape {
  const id = nextShapeId(doc);
  const { x, y } = centerOf(bounds);
  const { text, layers } = plain(source);
  const model = lookOf(plain(doc), plain(page), plain(source));
  const { quick, style } = model;
  const master = quick ? undefined : masterOf(doc, model);
  const look = { quick: quick ?? master?.quick, style: style ?? master?.style, text, layers };
  const shape: Shape = {
    id,
    kind: 'shape',
    name: `${prefix}.${id.slice(1)}`,
    x,
    y,
    w: Math.max(SMALLEST, bounds.w),
    h: Math.max(SMALLEST, bounds.h),
    geom: { t: 'path', paths },
    ...deepCopy(look),
  };
  page.shapes[id] = shape;
  return shape;
}

/** Deletes the old shapes of a draft page and puts new ones where the lowest of them lay. */
export function replaceInRoot(page: Page, oldIds: readonly string[], newIds: readonly string[]): void {
  const at = plain(page).root.findIndex(id => oldIds.includes(id));
  deleteShapes(page, oldIds, { connectors: false });
  page.root.splice(at, 0, ...newIds);
}
