import { apply, invertMatrix } from '../geometry/matrix.ts';
import { dropRedundantPoints } from '../geometry/polyline.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { parentMatrix } from '../model/frame.ts';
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
import type { Conn, Point, Shape } from '../types/index.ts';
import { carriedRoutes } from './carried.ts';
import { partJoints } from './joints.ts';
import { crossingLines, releasedLines, returningLines, yieldingLines } from './lines-near.ts';
import { Meetings } from './meetings.ts';
import { isOnlyRedrawn } from './redrawn.ts';
import { noteRoutesLeft, routeLeft } from './routes-left.ts';
import { ShownLines } from './shown-lines.ts';
import { Tracks } from './tracks.ts';
import { uncross } from './uncross.ts';
import type { WorkPage } from './work-page.ts';

/** So much more a way may cost that meets no other connector. */
const MAX_DETOUR = 1.5;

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
  const yielding = yieldingLines(work, affected);
  for (const id of yielding) affected.add(id);
  const released = new Set(releasedLines(work, affected));
  const returning = returningLines(work, affected);
  const considered = [...affected, ...released, ...returning];
  if (affected.size + released.size + returning.length + shown.lingering(affected).length === 0) {
    shown.keep([]);
    return;
  }

  // Only lines are replaced from here on, and none is in another's way.
  const { page } = work;
  const edit = work.isSteady && before ? { page, before, changed } : undefined;
  routingBatch(() => {
    const carried = edit && carriedRoutes(work, edit.before);
    const tracks = new Tracks(work, [...affected, ...returning]);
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
          sumOf(tracks.misread(line, way)) + isTaken(way[0]!, others.begin) + isTaken(way.at(-1)!, others.end);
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
    const freed = new Set<string>();
    for (const id of returning) {
      const line = work.get(id)!;
      const now = pageRoutePoints(page, line);
      const way = pageRoutePoints(page, { ...line, route: routeLeft(page, line)! });
      const isFree =
        tracks.keepsClear(line, way) && sumOf(tracks.misread(line, way)) <= sumOf(tracks.misread(line, now));
      tracks.take(line, isFree ? way : now);
      if (!isFree) continue;
      put(line, laid(line, way));
      released.delete(id);
      freed.add(id);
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
    for (const id of released) {
      const line = work.get(id)!;
      const was = tracks.wayOf(line);
      const result = routed(line);
      if (!result || routeCost(result.route) >= routeCost(line.route!) - 1e-6) {
        tracks.take(line, was);
        continue;
      }
      work.put(id, result);
      freed.add(id);
    }
    partJoints(work, tracks, endsOf(work, [...affected, ...freed]), (line, way) => {
      tracks.take(line, way);
      put(line, laid(line, way));
    });
    noteRoutesLeft(work, new Set([...moved, ...freed, ...yielding]), line =>
      tracks.keepsClear(line, pageRoutePoints(page, line)),
    );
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

const sumOf = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0);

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
