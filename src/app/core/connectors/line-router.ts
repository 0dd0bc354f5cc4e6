import { apply, invertMatrix } from '../geometry/matrix.ts';
import { dropRedundantPoints } from '../geometry/polyline.ts';
import { inflateRect } from '../geometry/rect.ts';
import { withoutBends } from '../model/bends.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { parentMatrix } from '../model/frame.ts';
import type { WorkPage } from '../model/work-page.ts';
import { connPoints } from '../style/geometry.ts';
import type { Conn, Page, Point, Shape } from '../types/index.ts';
import { isHeld, isLaid } from './reading/akin.ts';
import { branchesFrom, ON_LINE, SIDES, type Way } from './reading/legs.ts';
import { Meetings } from './reading/meetings.ts';
import { Tracks } from './reading/tracks.ts';
import { keepsBends } from './route/kept-bends.ts';
import { routeCost } from './route/ortho.ts';
import { axisDir } from './route/port.ts';
import { isSamePlace, makeRoute, type Others, type RouteResult, routeConnector } from './route/route.ts';
import type { ShownLines } from './shown-lines.ts';

/** So much more a way may cost that meets no other connector, and one that leads round the text of another. */
const [MAX_DETOUR, MAX_ROUND] = [1.5, 2.5];

/** With more lines than this none looks for a winding way while something is dragged. */
const MAX_DRAGGED = 3;

/** Legs that were moved to and fro are where they were. */
const exact = (inches: number): number => Math.round(inches * 1e9) / 1e9;

/** The routes that were laid beside other connectors. */
const beside = new WeakSet<readonly Point[]>();

/** Whether a connector would run elsewhere if there were no others. */
export const runsBeside = ({ route }: Shape): boolean => route !== undefined && beside.has(route);

/** Routes the connectors of a page one by one, each among those that run already. All ways are the page's. */
export class LineRouter {
  readonly tracks: Tracks;
  readonly meetings: Meetings;
  /** Whether there is time to look for ways apart from other lines, however long that takes. */
  readonly isThorough: boolean;
  /** The page before the lines change, for which the obstacles are known. */
  private readonly page: Page;
  /** The routes that were found, by their ways on the page. */
  private readonly found = new WeakMap<Way, RouteResult>();

  /** `waiting` are the lines that will be routed: where they run now is in nobody's way. */
  constructor(
    readonly work: WorkPage,
    readonly shown: ShownLines,
    waiting: Iterable<string>,
  ) {
    this.page = work.page;
    this.tracks = new Tracks(work, waiting);
    this.isThorough = !work.isGoingOn || this.tracks.waiting.size <= MAX_DRAGGED;
    this.meetings = new Meetings(work, this.tracks.waiting);
  }

  /**
   * The route of a connector, to which others give way from now on; null leaves it as it is. `taken` are further places
   * where it had better not begin or end. With `isWorth`, a way for which that is false is not led round other lines, but
   * dropped: this takes longest.
   */
  route(
    known: Shape,
    taken: Pick<Others, 'begin' | 'end'> = { begin: [], end: [] },
    isWorth: (way: Way) => boolean = () => true,
  ): RouteResult | null {
    const { tracks, shown } = this;
    const met = this.meetings.othersOf(known);
    let others: Others = {
      ...met,
      begin: [...met.begin, ...taken.begin],
      end: [...met.end, ...taken.end],
      branches: { begin: this.branchesAt(known, 'begin'), end: this.branchesAt(known, 'end') },
      crossed: way => tracks.crossed(known, way),
      page: this.work.page,
      shown: shown.of(known.id),
    };
    const wanted = this.among(known, others);
    if (!wanted) {
      // The others have to see it all the same.
      tracks.take(known, tracks.wayOf(known));
      return null;
    }
    const held = shown.insteadOf(known.id, this.onPage(known, wanted));
    if (held) others = { ...others, shown: held };
    const result = held ? this.among(known, others)! : wanted;
    // One that forgets what was shaped by hand joins or makes way for the others, and so does a straight one that goes round.
    const line = known.conn!.manual ? { ...known, conn: shapedAs(known, result) } : bentAs(known, result);
    const alone = this.onPage(line, result);
    if (!isWorth(alone)) return null;
    const way = this.told(line, tracks.beside(line, alone), others);
    tracks.take(line, way);
    const laid = way === result.route ? result : this.laid(line, way);
    if (way !== alone) beside.add(laid.route);
    this.found.set(way, laid);
    return laid;
  }

  /**
   * How a free end that lies on another connector leads away from that: square, not along it. From a junction each line leads
   * by a way of its own, or they would seem to meet beside the dot.
   */
  private branchesAt(line: Shape, end: 'begin' | 'end'): Point[] {
    const own = line[end];
    const junction = isLaid(line) ? this.work.get(line.conn![end]?.shape ?? '') : undefined;
    if (junction) return isJunction(this.work, junction) ? this.waysOutOf(junction, line) : [];
    if (line.conn![end] || !own || !isLaid(line)) return [];
    const p = line.parent ? apply(parentMatrix(this.page, line), own) : own;
    for (const { id } of this.work.index.lines.near(inflateRect({ ...p, w: 0, h: 0 }, ON_LINE))) {
      const other = id === line.id ? undefined : this.work.get(id);
      const dirs = other ? branchesFrom(other, pageRoutePoints(this.page, other), p) : [];
      if (dirs.length > 0) return dirs;
    }
    return [];
  }

  /** The directions in which no other line leaves a junction. */
  private waysOutOf(junction: Shape, line: Shape): Point[] {
    const taken = (this.work.index.glued.get(junction.id) ?? []).flatMap(id => {
      const { conn } = this.work.get(id)!;
      if (id === line.id || this.tracks.waiting.has(id)) return [];
      const way = this.tracks.wayOf(this.work.get(id)!);
      const [from, to] = conn!.begin?.shape === junction.id ? way : way.toReversed();
      return from && to ? axisDir({ x: to.x - from.x, y: to.y - from.y }) : [];
    });
    return SIDES.filter(({ x, y }) => !taken.some(dir => dir.x === x && dir.y === y));
  }

  /** Lets a connector run along a way. */
  lay(line: Shape, way: Way): void {
    this.tracks.take(line, way);
    this.put(line, this.found.get(way) ?? this.laid(line, way));
  }

  /** Gives a connector its route on the page, if it has another one there. */
  put(line: Shape, result: RouteResult | null): void {
    if (!result || isRouted(line, result)) return;
    this.work.put(line.id, line.conn!.manual ? { ...result, conn: shapedAs(line, result) } : result);
  }

  private among(line: Shape, others: Others): RouteResult | null {
    return routeConnector(this.work.doc, this.page, line, others);
  }

  /** The way itself, or one from or to other places where it would be taken for another line: better to cross that one. */
  private told(line: Shape, way: Way, others: Others): Way {
    const { tracks } = this;
    const misread = tracks.misread(line, way);
    if (!misread.some(leg => leg > 0)) return way;
    // Those between pins or rows have no other places.
    if (isHeld(line)) return this.apart(line, way);
    const isTaken = (p: Point, places: readonly Point[]) => Number(places.some(q => isSamePlace(p, q)));
    const faults = (way: Way) =>
      tracks.faults(line, way) + isTaken(way[0]!, others.begin) + isTaken(way.at(-1)!, others.end);
    const [isFirst, isLast] = [misread[0]! > 0, misread.at(-1)! > 0];
    const begin = isFirst || !isLast ? [...others.begin, way[0]!] : others.begin;
    const end = isLast || !isFirst ? [...others.end, way.at(-1)!] : others.end;
    const better = (best: Way, result: RouteResult | null, more: number): Way => {
      const other = result && tracks.beside(line, this.onPage(line, result));
      return other && faults(other) < faults(best) && routeCost(other) < routeCost(best) + more ? other : best;
    };
    const away = better(way, this.among(line, { ...others, begin, end, crossed: () => 0 }), MAX_DETOUR);
    const texts = tracks.textsCrossed(line, away);
    return texts.length > 0 ? better(away, this.among(line, { ...others, texts }), MAX_ROUND) : away;
  }

  /** The way itself, or a winding one between its ends that is not taken for another line. */
  private apart(line: Shape, way: Way): Way {
    const apart = this.tracks.apart(line, way);
    return apart && this.tracks.faults(line, apart) < this.tracks.faults(line, way) ? apart : way;
  }

  private onPage(line: Shape, { route }: RouteResult): Way {
    if (!line.parent) return route;
    const toPage = parentMatrix(this.page, line);
    return route.map(p => apply(toPage, p));
  }

  /** A way as the line's own route. */
  private laid(line: Shape, way: Way): RouteResult {
    const route = dropRedundantPoints(way).map(({ x, y }) => ({ x: exact(x), y: exact(y) }));
    if (!line.parent) return makeRoute(route);
    const fromPage = invertMatrix(parentMatrix(this.page, line));
    return makeRoute(route.map(p => apply(fromPage, p)));
  }
}

/** What was shaped by hand goes along with a connector that moves as a whole, and is forgotten with its way. */
function shapedAs({ conn, route = [] }: Shape, result: RouteResult): Conn {
  const { manual } = conn!;
  if (keepsBends(result.route)) {
    // Some hold all points, others the bends alone.
    const bends = manual!.length === route.length ? result.route : result.route.slice(1, -1);
    return { ...conn!, manual: bends.map(p => ({ ...p })) };
  }
  const way = { x: result.begin.x - (route[0]?.x ?? 0), y: result.begin.y - (route[0]?.y ?? 0) };
  const isMoved = route.every((p, i) => {
    const now = result.route[i];
    return now !== undefined && isSame(now.x - p.x, way.x) && isSame(now.y - p.y, way.y);
  });
  const isKept = !conn!.dynamic || (isMoved && route.length === result.route.length);
  return isKept ? { ...conn!, manual: manual!.map(p => ({ x: p.x + way.x, y: p.y + way.y })) } : withoutBends(conn!);
}

/** A connector that should be straight, as one with bends while it goes round the shapes between its ends. */
function bentAs(line: Shape, { route }: RouteResult): Shape {
  const { dynamic, route: style, begin, end } = line.conn!;
  const isRound = dynamic && style === 'straight' && route.length > 2 && begin?.shape !== end?.shape;
  return isRound ? { ...line, conn: { ...line.conn!, route: 'rightAngle' } } : line;
}

/** Whether lines meet in a shape and go on from there in any direction. */
function isJunction({ doc, page }: WorkPage, shape: Shape): boolean {
  const points = connPoints(doc, page, shape);
  return points.length === 1 && points[0]!.dir === null;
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
