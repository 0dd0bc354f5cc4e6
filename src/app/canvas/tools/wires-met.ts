import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { allTargets } from '../snap/targets.ts';

/** Inches from a junction to the wires that it lies on to the eye. */
const REACH = 0.1;

/** A wire that a junction lies on, and which end of it does if it is a free one. */
export interface MetWire {
  line: Shape;
  end?: 'begin' | 'end';
}

/** The wires that meet at a place of a plain page, but for those that are glued to something there. */
export function wiresMet(page: Page, at: Point): MetWire[] {
  return allTargets(page).flatMap(({ shape: line }): MetWire[] => {
    if (!line.conn?.dynamic || isOnLockedLayer(page, line)) return [];
    const route = pageRoutePoints(page, line);
    if (distanceToPolyline(at, route) > REACH) return [];
    const ends = [['begin', route[0]!] as const, ['end', route.at(-1)!] as const];
    const end = ends.find(([, p]) => pointDistance(p, at) < REACH)?.[0];
    return end && line.conn[end] ? [] : [{ line, ...(end && { end }) }];
  });
}
