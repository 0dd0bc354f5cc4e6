import { distanceToPolyline, projectOnSegment } from '../../core/geometry/polyline.ts';
import { unitVector } from '../../core/geometry/rect.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import { isRelation } from '../../core/model/glued-lines.ts';
import { isOnLockedLayer } from '../../core/model/locked-layers.ts';
import { hasText } from '../../core/model/rich-text.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { allTargets } from '../snap/targets.ts';
import { type Leg, legAt } from './onto-connector.ts';

/** Inches between lines that are one to the eye. */
const ONE = 0.01;

/** A connector that shares its way with another one, and the end that they have in common. */
interface Along {
  id: string;
  end: 'begin' | 'end';
}

/**
 * The connectors of a plain page that run along another one at a place because they lead to the same shape, or come from it:
 * what is put there is in the way of all. Those that say something answer a question before it.
 */
export function linesAlong(page: Page, line: Shape, at: Point): Along[] {
  const wayOf = ([a, b]: Leg) => unitVector({ x: b.x - a.x, y: b.y - a.y });
  const leg = legAt(page, line, at);
  const way = wayOf(leg);
  const on = projectOnSegment(at, ...leg).p;
  const { begin, end } = line.conn!;
  return allTargets(page).flatMap(({ shape }): Along[] => {
    const { id, conn, parent } = shape;
    if (id === line.id || !conn?.dynamic || parent !== line.parent) return [];
    const isFrom = conn.begin !== undefined && conn.begin.shape === begin?.shape;
    const isTo = conn.end !== undefined && conn.end.shape === end?.shape;
    if (isFrom === isTo || (isFrom && (hasText(shape) || hasText(line)))) return [];
    if (isRelation(shape) || isOnLockedLayer(page, shape)) return [];
    if (distanceToPolyline(on, pageRoutePoints(page, shape)) > ONE) return [];
    const other = wayOf(legAt(page, shape, on));
    return way.x * other.x + way.y * other.y > 1 - ONE ? [{ id, end: isTo ? 'end' : 'begin' }] : [];
  });
}
