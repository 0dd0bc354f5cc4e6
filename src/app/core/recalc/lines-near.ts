import { inflateRect, isSameRect, pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { topAncestor } from '../model/tree.ts';
import { isOnLockedLayer } from '../pages/touch.ts';
import type { Point, Rect, Shape } from '../types/index.ts';
import { routeLeft } from './routes-left.ts';
import type { WorkPage } from './work-page.ts';

/** With more changed shapes than this, no other connector makes way for them. */
const MAX_CHANGED = 39;
/** So many connectors make way at most, the shortest first. */
const MAX_CROSSING = 60;
/** Inches between a shape and the connectors that make way for it, at most. */
const WAY = 0.25;
/** The same for those that are known to have made way. */
const FAR = 2;

/** The dynamic connectors that run through a shape that has moved. */
export function crossingLines(work: WorkPage, moved: readonly string[], affected: ReadonlySet<string>): string[] {
  const boxes = new Map<string, Rect>();
  for (const id of moved) {
    const shape = work.get(id);
    if (!shape || shape.kind === 'line' || shape.parent || shape.cont) continue;
    if (boxes.size === MAX_CHANGED) return [];
    boxes.set(id, inflateRect(work.bounds(shape), -0.02));
  }
  return shortest(work, [...boxes.values()], line => {
    if (affected.has(line.id)) return false;
    // The groups that its ends lie in are in no connector's way.
    const own = [line.conn!.begin, line.conn!.end].map(glue => glue && topAncestor(work.page, glue.shape));
    const points = pageRoutePoints(work.page, line);
    const legs = points.slice(1).map((p, i) => pointsBounds([points[i]!, p]));
    return [...boxes].some(([id, box]) => !own.includes(id) && legs.some(leg => rectsIntersect(leg, box)));
  });
}

/** The dynamic connectors that take a detour near places that shapes have left. */
export const releasedLines = (work: WorkPage, affected: ReadonlySet<string>): string[] =>
  shortest(work, placesLeft(work, WAY), ({ id, route }) => !affected.has(id) && isDetour(route!));

/** The connectors that once made way near such places. */
export const returningLines = (work: WorkPage, affected: ReadonlySet<string>): string[] =>
  shortest(work, placesLeft(work, FAR), line => !affected.has(line.id) && routeLeft(work.page, line) !== undefined);

/** Where changed and deleted shapes stood that are no longer there, with so much around. */
function placesLeft({ before, changed, others, page }: WorkPage, around: number): Rect[] {
  if (!before) return [];
  const boxes: Rect[] = [];
  for (const id of [...changed, ...others]) {
    const old = before.shapes[id];
    if (!old || old.kind === 'line' || old.parent || old.cont) continue;
    const box = shapeBounds(before, old);
    const now = page.shapes[id];
    // An ungrouped one leaves its members.
    if (!now && old.children?.some(member => page.shapes[member])) continue;
    if (now && isSameRect(shapeBounds(page, now), box, 1e-9)) continue;
    if (boxes.length === MAX_CHANGED) return [];
    boxes.push(inflateRect(box, around));
  }
  return boxes;
}

/** Whether a route goes back on its way, or around more corners than a free one needs. */
const isDetour = (route: readonly Point[]): boolean =>
  route.length > 4 || routeLength(route) > routeLength([route[0]!, route.at(-1)!]) + 0.01;

/** The shortest of the dynamic connectors around some boxes that meet a condition. */
function shortest(work: WorkPage, boxes: readonly Rect[], isMeant: (line: Shape) => boolean): string[] {
  if (boxes.length === 0) return [];
  const { lines, order } = work.index;
  const near = new Set(boxes.flatMap(box => lines.near(box).map(({ id }) => id)));
  const found: { id: string; order: number; length: number }[] = [];
  for (const id of near) {
    const line = work.get(id)!;
    const { dynamic, route, manual } = line.conn!;
    if (!dynamic || route === 'straight' || manual?.length || !line.route || !isMeant(line)) continue;
    if (isOnLockedLayer(work.page, line)) continue;
    found.push({ id, order: order.get(id)!, length: routeLength(pageRoutePoints(work.page, line)) });
  }
  return found
    .sort((a, b) => a.length - b.length || a.order - b.order)
    .slice(0, MAX_CROSSING)
    .map(({ id }) => id);
}

const routeLength = (points: readonly Point[]): number =>
  points.reduce((sum, p, i) => (i ? sum + Math.abs(p.x - points[i - 1]!.x) + Math.abs(p.y - points[i - 1]!.y) : 0), 0);
