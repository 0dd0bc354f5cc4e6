import { pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { shapeAt } from './shape-at.ts';
import { allTargets, layerAllows } from './targets.ts';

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
  /** Where the other end of the line is. */
  from?: Point;
}

/**
 * A diagram type whose shapes take connectors anywhere along a line of theirs names the place next to a page point, if it
 * lies within the radius; such places count before connection points. `from` is the other end of the connector.
 */
export type GlueRule = (
  page: Page,
  shape: Shape,
  point: Point,
  radius: number,
  from: Point | undefined,
) => Omit<GlueTarget, 'shape'> | undefined;
export const glueRules: GlueRule[] = [];

/** How far outside its shape a connection point is still looked for, in inches. */
export const OUTLYING = 1;

/**
 * What an end at a page point glues to: the frontmost shape that offers a connection point there, or the one that a click
 * would select.
 */
export function findGlueTarget(
  doc: Doc,
  page: Page,
  point: Point,
  radius: number,
  exclude: ReadonlySet<string>,
  { points, shapes, from }: GlueSearch,
): GlueTarget | null {
  const takes = (shape: Shape) => {
    for (let up: Shape | undefined = shape; up; up = page.shapes[up.parent ?? '']) {
      if (exclude.has(up.id) || up.kind === 'line' || !layerAllows(page, up, 'glue')) return false;
    }
    return true;
  };
  const meant = shapes ? shapeAt(doc, page, point, { takes }) : undefined;
  const targets = allTargets(page);
  for (let i = targets.length - 1; i >= 0; i--) {
    const { shape, bounds } = targets[i]!;
    if (shape !== meant && !pointInRect(bounds, point, radius + OUTLYING)) continue;
    if (!takes(shape)) continue;
    for (const rule of shapes ? glueRules : []) {
      const place = rule(page, shape, point, radius, from);
      if (place) return { ...place, shape };
    }
    const near = points && nearestPoint(doc, page, shape, point, radius);
    if (near) return near;
    if (shape === meant) return isPaper(shape) ? null : { glue: { shape: shape.id }, at: point, shape };
  }
  return null;
}

/** Containers and lanes are the paper of their steps: connectors begin and end on them as they do beside them. */
const isPaper = ({ cont, sol }: Shape): boolean => Boolean(cont || (sol && 'cff' in sol));

function nearestPoint(doc: Doc, page: Page, shape: Shape, to: Point, radius: number): GlueTarget | null {
  let best: GlueTarget | null = null;
  let distance = radius;
  for (const { p, idx } of connPoints(doc, page, shape)) {
    const d = pointDistance(p, to);
    if (d >= distance) continue;
    distance = d;
    best = { glue: { shape: shape.id, point: idx }, at: p, shape };
  }
  return best;
}
