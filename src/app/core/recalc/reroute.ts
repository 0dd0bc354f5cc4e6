import { apply, invertMatrix } from '../geometry/matrix.ts';
import { dropRedundantPoints } from '../geometry/polyline.ts';
import { inflateRect, isSameRect, pointsBounds, rectsIntersect } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { parentMatrix, shapeBounds } from '../model/frame.ts';
import { topAncestor } from '../model/tree.ts';
import { isOnLockedLayer } from '../pages/touch.ts';
import { isConnector } from '../routing/glued-lines.ts';
import { routeCost } from '../routing/ortho.ts';
import {
  isSamePlace,
  makeRoute,
  type Others,
  type RouteResult,
  routeConnector,
  routingBatch,
} from '../routing/route.ts';
import type { Conn, Point, Rect, Shape } from '../types/index.ts';
import { carriedRoutes } from './carried.ts';
import { partJoints } from './joints.ts';
import { Meetings } from './meetings.ts';
import { isOnlyRedrawn } from './redrawn.ts';
import { ShownLines } from './shown-lines.ts';
import { Tracks } from './tracks.ts';
import { uncross } from './uncross.ts';
import type { WorkPage } from './work-page.ts';

/** With more changed shapes than this, no other connector makes way for them. */
const MAX_CHANGED = 39;
/** So many connectors make way at most, the shortest first. */
const MAX_CROSSING = 60;

/** So much more a way may cost that meets no other connector. */
const MAX_DETOUR = 1.5;

/** Inches between a shape and the connectors that make way for it, at most. */
const WAY = 0.25;

/**
 * Routes the connectors anew that changed, that are glued to changed shapes, or that these lie on; a new text or look is no
 * such change. Others may run straight again where a shape has left its place. What lies on a locked layer only follows its
 * shapes.
 */
export function rerouteConnectors(work: WorkPage): void {
  const { changed, before, index } = work;
  // Without connectors there is no need to look at each shape.
  if (index.order.size === 0) return;
  const shown = new ShownLines(work);
  const { still } = shown;
  if (still) {
    for (const { id, begin, end, route, x, y, w, h, conn } of still)
      work.put(id, { begin, end, route, x, y, w, h, conn });
    return;
  }
  const moved = [...changed].filter(id => !isOnlyRedrawn(work, id));
  const affected = new Set<string>();
  for (const id of moved) {
    for (const line of index.glued.get(id) ?? []) affected.add(line);
    const shape = work.get(id);
    if (shape && isConnector(shape)) affected.add(id);
  }
  for (const id of crossingLines(work, moved, affected)) affected.add(id);
  const released = new Set(releasedLines(work, affected));
  const considered = [...affected, ...released];
  if (affected.size + released.size + shown.lingering(affected).length === 0) {
    shown.keep([]);
    return;
  }

  // Only lines are replaced from here on, and none is in another's way.
  const { page } = work;
  const edit = work.isSteady && before ? { page, before, changed } : undefined;
  routingBatch(() => {
    const carried = edit && carriedRoutes(work, edit.before);
    const tracks = new Tracks(work, affected);
    const meetings = new Meetings(work, tracks.waiting);
    const routed = (known: Shape) => {
      let others: Others = {
        ...meetings.othersOf(known),
        crossed: (way: readonly Point[]) => tracks.crossed(known, way),
        shown: shown.of(known.id),
      };
      const wanted = routeConnector(work.doc, page, known, others);
      if (!wanted) return null;
      const toPage = parentMatrix(page, known);
      const onPage = ({ route }: RouteResult) => (known.parent ? route.map(p => apply(toPage, p)) : route);
      const held = shown.insteadOf(known.id, onPage(wanted));
      if (held) others = { ...others, shown: held };
      const result = held ? routeConnector(work.doc, page, known, others)! : wanted;
      // One that forgets what was shaped by hand joins or makes way for the others.
      const line = known.conn!.manual ? { ...known, conn: shapedAs(known, result) } : known;
      let way = tracks.beside(line, onPage(result));
      const misread = tracks.misread(line, way);
      if (misread.some(leg => leg > 0)) {
        const isTaken = (p: Point, places: readonly Point[]) => Number(places.some(q => isSamePlace(p, q)));
        const faults = (way: readonly Point[]) =>
          tracks.misread(line, way).reduce((sum, leg) => sum + leg, 0) +
          isTaken(way[0]!, others.begin) +
          isTaken(way.at(-1)!, others.end);
        const [isFirst, isLast] = [misread[0]! > 0, misread.at(-1)! > 0];
        const begin = isFirst || !isLast ? [...others.begin, way[0]!] : others.begin;
        const end = isLast || !isFirst ? [...others.end, way.at(-1)!] : others.end;
        // Better to cross a line than to be taken for it.
        const other = routeConnector(work.doc, page, line, { ...others, begin, end, crossed: () => 0 });
        const away = other && tracks.beside(line, onPage(other));
        if (away && faults(away) < faults(way) && routeCost(away) < routeCost(way) + MAX_DETOUR) way = away;
      }
      tracks.take(line, way);
      return way === result.route ? result : laid(line, way);
    };
    /** A way on the page as the line's own. */
    const laid = (line: Shape, way: readonly Point[]) => {
      const fromPage = invertMatrix(parentMatrix(page, line));
      const route = dropRedundantPoints(way);
      return makeRoute(line.parent ? route.map(p => apply(fromPage, p)) : route);
    };
    const put = (line: Shape, result: RouteResult | null) => {
      if (!result || isRouted(line, result)) return;
      work.put(line.id, line.conn!.manual ? { ...result, conn: shapedAs(line, result) } : result);
    };
    // On a page that moved as a whole no line makes way for another.
    if (carried?.isWhole && released.size === 0) {
      const lines = [...affected].map(id => ({ line: work.get(id)!, route: carried.route(work.get(id)!) }));
      if (lines.every(({ route }) => route)) {
        for (const { line, route } of lines) put(line, route);
        return;
      }
    }
    const laidAnew: string[] = [];
    const follow = (id: string) => {
      const line = work.get(id)!;
      const whole = carried?.route(line);
      if (whole) tracks.take(line, whole.route);
      else laidAnew.push(id);
      put(line, whole ?? routed(line));
    };
    meetings.inOrder(affected).forEach(follow);
    const met = meetings.met(affected);
    for (const id of [...met, ...shown.lingering(new Set([...affected, ...met]))]) {
      if (isOnLockedLayer(page, page.shapes[id])) continue;
      follow(id);
      released.delete(id);
    }
    uncross(work, tracks, laidAnew, routed, put);
    const freed: string[] = [];
    for (const id of released) {
      const line = work.get(id)!;
      const was = tracks.wayOf(line);
      const result = routed(line);
      if (!result || routeCost(result.route) >= routeCost(line.route!) - 1e-6) {
        tracks.take(line, was);
        continue;
      }
      work.put(id, result);
      freed.push(id);
    }
    partJoints(work, tracks, endsOf(work, [...affected, ...freed]), (line, way) => {
      tracks.take(line, way);
      put(line, laid(line, way));
    });
    shown.keep(considered);
  }, edit);
}

/** The shapes that some lines lead to now or led to before, those that were deleted included. */
function endsOf({ page, before, others }: WorkPage, lines: Iterable<string>): Set<string> {
  const all = [...lines, ...others].flatMap(id => [page.shapes[id], before?.shapes[id]]);
  return new Set(all.flatMap(line => line?.conn?.end?.shape ?? []).filter(id => page.shapes[id]));
}

/** What was shaped by hand goes along with a connector that moves as a whole, and is forgotten with its way. */
function shapedAs({ conn, route = [] }: Shape, result: RouteResult): Conn {
  const { manual, ...freed } = conn!;
  const way = { x: result.begin.x - (route[0]?.x ?? 0), y: result.begin.y - (route[0]?.y ?? 0) };
  const isMoved = route.every((p, i) => {
    const now = result.route[i];
    return now !== undefined && isSame(now.x - p.x, way.x) && isSame(now.y - p.y, way.y);
  });
  const isKept = !conn!.dynamic || (isMoved && route.length === result.route.length);
  return isKept ? { ...conn!, manual: manual!.map(p => ({ x: p.x + way.x, y: p.y + way.y })) } : freed;
}

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-9;

/** Whether a line runs as the result says already, but for rounding. */
export function isRouted(line: Shape, result: RouteResult): boolean {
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

/** The dynamic connectors that run through a shape that has moved. */
function crossingLines(work: WorkPage, moved: readonly string[], affected: ReadonlySet<string>): string[] {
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
function releasedLines(work: WorkPage, affected: ReadonlySet<string>): string[] {
  const { before } = work;
  if (!before) return [];
  const boxes: Rect[] = [];
  for (const id of [...work.changed, ...work.others]) {
    const old = before.shapes[id];
    if (!old || old.kind === 'line' || old.parent || old.cont) continue;
    const box = shapeBounds(before, old);
    const now = work.get(id);
    if (now && isSameRect(work.bounds(now), box, 1e-9)) continue;
    if (boxes.length === MAX_CHANGED) return [];
    boxes.push(inflateRect(box, WAY));
  }
  return shortest(work, boxes, ({ id, route }) => !affected.has(id) && isDetour(route!));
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
