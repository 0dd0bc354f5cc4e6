import { inflateRect, pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { routePoints } from '../model/frame.ts';
import { pageRoutePoints } from '../pages/bounds.ts';
import { type RouteResult, routeConnector, routingBatch } from '../routing/route.ts';
import type { Rect, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** With more changed shapes than this, no other connector makes way for them. */
const MAX_CHANGED = 39;
/** So many connectors make way at most, the shortest first. */
const MAX_CROSSING = 60;

/** Routes the connectors anew that changed, that are glued to changed shapes, or that these lie on. */
export function rerouteConnectors(work: WorkPage, lines: readonly string[]): void {
  const { changed } = work;
  const affected = new Set<string>();
  for (const id of lines) {
    const conn = work.get(id)!.conn!;
    if ((conn.begin && changed.has(conn.begin.shape)) || (conn.end && changed.has(conn.end.shape))) affected.add(id);
  }
  for (const id of changed) {
    const shape = work.get(id);
    if (shape?.kind === 'line' && shape.conn) affected.add(id);
  }
  for (const id of crossingLines(work, lines, affected)) affected.add(id);
  routingBatch(() => {
    // Only lines are replaced from here on, and none is in another's way.
    const { page } = work;
    for (const id of affected) {
      const line = work.get(id)!;
      const result = routeConnector(work.doc, page, line);
      if (result && !isRouted(line, result)) work.put(id, result);
    }
  });
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-9;

function isRouted(line: Shape, result: RouteResult): boolean {
  const { begin, end, route } = line;
  return (
    begin !== undefined &&
    end !== undefined &&
    route?.length === result.route.length &&
    route.every((p, i) => isSame(p.x, result.route[i]!.x) && isSame(p.y, result.route[i]!.y)) &&
    isSame(begin.x, result.begin.x) &&
    isSame(begin.y, result.begin.y) &&
    isSame(end.x, result.end.x) &&
    isSame(end.y, result.end.y) &&
    isSame(line.x, result.x) &&
    isSame(line.y, result.y) &&
    isSame(line.w, result.w) &&
    isSame(line.h, result.h)
  );
}

/** The dynamic connectors that run through a changed shape. */
function crossingLines(work: WorkPage, lines: readonly string[], affected: ReadonlySet<string>): string[] {
  const boxes: Rect[] = [];
  for (const id of work.changed) {
    const shape = work.get(id);
    if (!shape || shape.kind === 'line' || shape.parent || shape.cont) continue;
    if (boxes.length === MAX_CHANGED) return [];
    boxes.push(inflateRect(work.bounds(shape), -0.02));
  }
  if (boxes.length === 0) return [];
  const crossing: { id: string; length: number }[] = [];
  for (const id of lines) {
    const line = work.get(id)!;
    const conn = line.conn!;
    if (affected.has(id) || !conn.dynamic || conn.route === 'straight' || conn.manual?.length || !line.route) continue;
    if (!line.parent && !boxes.some(box => rectsIntersect(line, box))) continue;
    const points = line.parent ? pageRoutePoints(work.page, line) : routePoints(line);
    let length = 0;
    let isCrossing = false;
    for (let i = 1; i < points.length; i++) {
      const leg = pointsBounds([points[i - 1]!, points[i]!]);
      length += leg.w + leg.h;
      isCrossing ||= boxes.some(box => rectsIntersect(leg, box));
    }
    if (isCrossing) crossing.push({ id, length });
  }
  return crossing
    .sort((a, b) => a.length - b.length)
    .slice(0, MAX_CROSSING)
    .map(({ id }) => id);
}
