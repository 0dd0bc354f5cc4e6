import { projectOnSegment } from '../../core/geometry/polyline.ts';
import { centerOf, pointDistance } from '../../core/geometry/rect.ts';
import { boxFraction, shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { boxHandles } from './candidates.ts';
import { edgeChords, shapeSegments } from './edges.ts';
import { findGlueTarget, type GlueSearch, type GlueTarget } from './glue-target.ts';
import { snapTargets, type Target } from './targets.ts';

/** Whether an end stays at one place of its shape, in place of any side that suits the route. */
export const fixedGlue = (glue: ConnEnd | undefined): boolean =>
  glue !== undefined && (glue.point !== undefined || glue.rel !== undefined);

/** What the end of a line at a page point glues to. */
export function findGlue(
  doc: Doc,
  page: Page,
  q: Point,
  radius: number,
  exclude: ReadonlySet<string>,
  { points, ...search }: GlueSearch,
): GlueTarget | null {
  const { glueTo } = store.view;
  const fixed = fixedPlace(doc, page, q, radius, exclude);
  const find = (points: boolean) => findGlueTarget(doc, page, q, radius, exclude, { points, ...search });
  const nearest = find((points ?? false) && glueTo.connPoints !== false);
  const whole = search.shapes && nearest && meansWhole(doc, page, nearest, q) ? find(false) : null;
  const found = whole?.shape === nearest?.shape ? whole : nearest;
  const isOnPoint = found?.glue.point !== undefined;
  if (isOnPoint && (!fixed || pointDistance(found.at, q) <= pointDistance(fixed.at, q) + 1e-9)) return found;
  return fixed ?? found;
}

/** So many connection points lie around a shape, at its sides and corners; with more, some are places of their own. */
const AROUND = 8;

/**
 * Whether a connection point was only found because the shape is small on the screen, where the points of its sides lie
 * within reach of its middle.
 */
const meansWhole = (doc: Doc, page: Page, { glue, shape, at }: GlueTarget, q: Point): boolean =>
  glue.point !== undefined &&
  pointDistance(centerOf(shapeBounds(page, shape)), q) < pointDistance(at, q) &&
  connPoints(doc, page, shape).length <= AROUND;

/** Glue to the place in a shape's box where a page point lies. */
const glueToPlace = (page: Page, shape: Shape, at: Point): ConnEnd => ({
  shape: shape.id,
  rel: boxFraction(page, shape, at),
});

/** The glue of an end that is to stay at the page point where it is now, whatever side would suit its route better. */
export function heldGlue(doc: Doc, page: Page, glue: ConnEnd, at: Point): ConnEnd {
  const shape = page.shapes[glue.shape];
  if (!shape || fixedGlue(glue)) return glue;
  const point = connPoints(doc, page, shape).find(({ p }) => pointDistance(p, at) < 1e-6);
  return { ...(point ? { shape: shape.id, point: point.idx } : glueToPlace(page, shape, at)), held: true };
}

/** The nearest corner, handle or, without one, edge that the settings let ends be glued to. */
function fixedPlace(doc: Doc, page: Page, q: Point, radius: number, exclude: ReadonlySet<string>): GlueTarget | null {
  const { vertices, handles, geometry } = store.view.glueTo;
  if (!vertices && !handles && !geometry) return null;
  const area = { x: q.x - radius, y: q.y - radius, w: 2 * radius, h: 2 * radius };
  const targets = snapTargets(page, area, exclude, 'glue').filter(
    ({ shape }) => shape.kind !== 'line' && shape.kind !== 'group' && !shape.cont && !isWall(shape) && !isSpace(shape),
  );
  const nearest = (placesOf: (target: Target) => Point[]): GlueTarget | null => {
    let best: { at: Point; target: Target } | null = null;
    let distance = radius;
    for (const target of targets) {
      for (const at of placesOf(target)) {
        const d = pointDistance(at, q);
        if (d >= distance) continue;
        distance = d;
        best = { at, target };
      }
    }
    if (!best) return null;
    const { at, target } = best;
    return { glue: glueToPlace(page, target.shape, at), at, shape: target.shape };
  };
  const marks = nearest(({ shape }) => [
    ...(vertices ? shapeSegments(doc, page, shape).flatMap(({ a, b }) => [a, b]) : []),
    ...(handles ? boxHandles(page, shape) : []),
  ]);
  if (marks || !geometry) return marks;
  return nearest(({ shape }) =>
    shapeSegments(doc, page, shape)
      .flatMap(edgeChords)
      .map(([a, b]) => projectOnSegment(q, a, b).p),
  );
}
