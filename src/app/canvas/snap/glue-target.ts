import { pointDistance, pointInRect } from '../../core/geometry/rect.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { glueRules, mayEnd } from '../../core/registries/rules.ts';
import { connPoints } from '../../core/style/geometry.ts';
import type { ConnEnd, Doc, Page, Point, Shape } from '../../core/types/index.ts';
import { isSpace } from '../../render/plan/rooms.ts';
import { isWall } from '../../render/plan/walls.tsx';
import { shapeAt } from './shape-at.ts';
import { allTargets, layerAllows } from './targets.ts';
import { touchOf } from './touch.ts';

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
  from?: Point | undefined;
  /** The line without the end that is looked for; it need not be on the page yet. */
  line?: Shape | undefined;
}

/** Nobody knows yet what will end there. */
const ANY_LINE: Shape = { id: '', kind: 'line', name: '', x: 0, y: 0, w: 0, h: 0 };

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
  { points, shapes, from, line = ANY_LINE }: GlueSearch,
): GlueTarget | null {
  const takes = (shape: Shape) => {
    // Ways through a building are drawn across its rooms.
    if (isWall(shape) || isSpace(shape)) return false;
    for (let up: Shape | undefined = shape; up; up = page.shapes[up.parent ?? '']) {
      if (exclude.has(up.id) || up.kind === 'line' || !layerAllows(page, up, 'glue')) return false;
    }
    return true;
  };
  const meant = shapes ? shapeAt(doc, page, point, { takes }) : undefined;
  const targets = allTargets(page);
  let frame: GlueTarget | null = null;
  for (let i = targets.length - 1; i >= 0; i--) {
    const { shape, bounds } = targets[i]!;
    if (shape !== meant && !pointInRect(bounds, point, radius + OUTLYING)) continue;
    if (!takes(shape)) continue;
    for (const rule of shapes ? glueRules : []) {
      const place = rule(page, shape, point, radius, from);
      const { point: pin } = place?.glue ?? {};
      if (place && (pin === undefined || mayEnd(page, line, shape, pin))) return { ...place, shape };
    }
    if (frame) continue;
    // The ports of a group lie on the edge of its members, which are in front of it.
    const shown = shape === meant ? withGroups(page, shape) : [shape];
    const near = points && nearestPoint(doc, page, shown, point, radius, line);
    if (near) return near;
    if (shape !== meant) continue;
    const whole = isPaper(page, shape, from) ? null : { glue: { shape: shape.id }, at: point, shape };
    // Behind a frame round their messages, lifelines still take them a little beside their lines.
    if (!whole || touchOf(doc, page, shape, point) !== 'open') return whole;
    frame = whole;
  }
  return frame;
}

/** The masters of partitions: lanes that are no part of a chart. */
const PARTITION = /\.partition$/;

/**
 * Lanes are the paper of their steps, and so is a container for a connector from within: it begins and ends on them as it
 * does beside them. What only holds parts of itself takes connectors at these.
 */
function isPaper(page: Page, shape: Shape, from: Point | undefined): boolean {
  const { cont, master = '' } = shape;
  if (cont?.kind === 'swimlane' || isChartPart(shape) || PARTITION.test(master)) return true;
  if (!cont) return false;
  const holdsParts = cont.heading === 'none' && !cont.margin;
  return holdsParts || (from !== undefined && pointInRect(shapeBounds(page, shape), from));
}

const withGroups = (page: Page, shape: Shape | undefined): Shape[] =>
  shape ? [shape, ...withGroups(page, page.shapes[shape.parent ?? ''])] : [];

function nearestPoint(
  doc: Doc,
  page: Page,
  shapes: readonly Shape[],
  to: Point,
  radius: number,
  line: Shape,
): GlueTarget | null {
  let best: GlueTarget | null = null;
  let distance = radius;
  for (const shape of shapes) {
    for (const { p, idx } of connPoints(doc, page, shape)) {
      const d = pointDistance(p, to);
      if (d >= distance || !mayEnd(page, line, shape, idx)) continue;
      distance = d;
      best = { glue: { shape: shape.id, point: idx }, at: p, shape };
    }
  }
  return best;
}
