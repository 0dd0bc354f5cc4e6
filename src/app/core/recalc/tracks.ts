import { dropRedundantPoints } from '../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { hasText } from '../model/rich-text.ts';
import { connectorObstacles } from '../routing/obstacles.ts';
import { routeHitsObstacle } from '../routing/ortho.ts';
import { makeRoute, type RouteResult } from '../routing/route.ts';
import type { ConnEnd, Point, Rect, Shape } from '../types/index.ts';
import type { WorkPage } from './work-page.ts';

/** Inches between two lines that run side by side. */
const TRACK = 0.1;
/** So many tracks away a free one is looked for, the nearest first. */
const TRACKS = [1, -1, 2, -2, 3, -3];
/** Lines that run together no longer than this may do so. */
const SHORT = 0.12;
const TOUCH = 0.01;
/** Lines that move aside keep this far from shapes. */
const CLEARANCE = 0.05;
/** What is left of the legs beside one that moves, at least. */
const LEAST_LEG = 0.1;

interface Leg {
  line: Shape;
  isLevel: boolean;
  /** Its place across, and its ends along itself. */
  at: number;
  from: number;
  to: number;
}

/**
 * Keeps connectors that have no shape in common from running on each other, which would read as one line. Whoever is
 * routed gives way to those that run already.
 */
export class Tracks {
  private readonly waiting: Set<string>;
  /** The legs of the lines routed so far, by their track. */
  private readonly routed = new Map<number, Leg[]>();
  private readonly done = new Map<string, readonly Point[]>();

  constructor(
    private readonly work: WorkPage,
    lines: Iterable<string>,
  ) {
    this.waiting = new Set(lines);
  }

  /** Where a connector would leave or reach its shapes on a line that has nothing to do with it; null when nowhere. */
  metAtEnds(line: Shape, route: readonly Point[]): { begin: Point[]; end: Point[] } | null {
    if (!isLaid(line) || route.length < 3) return null;
    const isApart = this.isFree(line, route, 0) && !this.hidesLabel(line, route) && !this.looksCrossed(line, route);
    const begin = isApart ? [] : [route[0]!];
    const end = this.isFree(line, route, route.length - 2) ? [] : [route.at(-1)!];
    return begin.length + end.length > 0 ? { begin, end } : null;
  }

  /** The way of a connector, with the legs between its first and its last in tracks of their own. */
  beside(line: Shape, result: RouteResult): RouteResult {
    const isMovable = isLaid(line);
    let route = isMovable ? this.branching(line, result.route) : result.route;
    for (let i = 1; isMovable && i < route.length - 2; i++) {
      const met = this.legsAt(line, route, i);
      const isApart = met.every(other => isAkin(line, other.line));
      const turns = this.turnsWithOther(line, route, i);
      // Lines that may share their way run exactly on each other, not a hair's breadth beside.
      const ways =
        isApart && !turns
          ? met.slice(0, 1).map(({ at }) => at - placeOf(route, i))
          : TRACKS.map(track => track * TRACK);
      const moved = this.aside(line, route, i, ways, met);
      const isOpen = (way: Point[]) => this.isFree(line, way, i) && this.isClear(line, way, i);
      const isClean = (way: Point[]) =>
        !this.turnsWithOther(line, way, i) && this.isFreeBeside(line, way, i) && isOpen(way);
      const clean = turns || !isApart ? moved.find(isClean) : undefined;
      route = clean ?? (turns && isApart ? null : moved.find(isOpen)) ?? route;
    }
    this.take(line, route);
    return route === result.route ? result : makeRoute(dropRedundantPoints(route));
  }

  /** A route with one leg moved, the nearest first; of two as near, the one that crosses less of what it gives way to. */
  private aside(line: Shape, route: readonly Point[], i: number, ways: readonly number[], met: readonly Leg[]) {
    const found = ways.flatMap(by => {
      const way = Math.abs(by) > 1e-6 && shifted(route, i, by);
      return way ? { way, far: Math.abs(by), crossed: this.crossings(line, way, met) } : [];
    });
    return found.sort((a, b) => a.far - b.far || a.crossed - b.crossed).map(({ way }) => way);
  }

  /** How often a way crosses the lines of some legs. */
  private crossings(line: Shape, way: readonly Point[], met: readonly Leg[]): number {
    const others = new Set(met.map(leg => leg.line));
    const legs = [...others].flatMap(other => legsOf(other, this.done.get(other.id) ?? other.route ?? []));
    const isWithin = (at: number, { from, to }: Leg) => at > from + 1e-6 && at < to - 1e-6;
    return legsOf(line, way).reduce(
      (sum, a) => sum + legs.filter(b => a.isLevel !== b.isLevel && isWithin(a.at, b) && isWithin(b.at, a)).length,
      0,
    );
  }

  /** Turns where others do that leave the same place or lead to it, if nothing stands there: they read as branches then. */
  private branching(line: Shape, route: readonly Point[]): readonly Point[] {
    for (const [end, i] of [['begin', 1] as const, ['end', route.length - 3] as const]) {
      const shape = line.conn![end]?.shape;
      if (shape === undefined || route.length < 4) continue;
      for (const id of this.work.index.glued.get(shape) ?? []) {
        const other = this.work.get(id)!;
        const way = other.route ?? [];
        if (id === line.id || this.waiting.has(id) || other.conn?.[end]?.shape !== shape || way.length < 4) continue;
        const k = end === 'begin' ? 1 : way.length - 3;
        const isOnePlace = pointDistance(way.at(end === 'begin' ? 0 : -1)!, route.at(end === 'begin' ? 0 : -1)!) < 1e-6;
        if (!isOnePlace || axisAcross(way, k) !== axisAcross(route, i)) continue;
        const by = placeOf(way, k) - placeOf(route, i);
        if (Math.abs(by) < 1e-6) return route;
        const moved = shifted(route, i, by);
        if (moved && this.isFree(line, moved, i) && this.isClear(line, moved, i)) return moved;
      }
    }
    return route;
  }

  /** Others give way to the line from now on. */
  take(line: Shape, route: readonly Point[]): void {
    this.waiting.delete(line.id);
    this.done.set(line.id, route);
    if (line.parent || !takesPart(this.work.page, line)) return;
    for (const leg of legsOf(line, route)) {
      const track = Math.round(leg.at / TRACK);
      const legs = this.routed.get(track);
      if (legs) legs.push(leg);
      else this.routed.set(track, [leg]);
    }
  }

  /** Whether a labelled line sets out on another one with a label, which would stand one over the other. */
  private hidesLabel(line: Shape, route: readonly Point[]): boolean {
    return hasText(line) && this.legsAt(line, route, 0).some(({ line: other }) => hasText(other));
  }

  /** Whether the only turn of a line lies on that of an unrelated one: the two would read as two straight lines that cross. */
  private looksCrossed(line: Shape, route: readonly Point[]): boolean {
    return route.length === 3 && this.isTurnTaken(line, route[1]!);
  }

  /** The same of the turns at both ends of a leg. */
  private turnsWithOther(line: Shape, route: readonly Point[], i: number): boolean {
    return this.isTurnTaken(line, route[i]!) || this.isTurnTaken(line, route[i + 1]!);
  }

  private isTurnTaken(line: Shape, turn: Point): boolean {
    const near = this.work.index.lines.near(pointsBounds([turn])).map(({ id }) => id);
    const legs = [-1, 0, 1].flatMap(by => this.routed.get(Math.round(turn.x / TRACK) + by) ?? []);
    return [...new Set([...near, ...legs.map(leg => leg.line.id)])].some(id => {
      const other = id === line.id || this.waiting.has(id) ? undefined : this.work.get(id);
      if (!other || isAkin(line, other)) return false;
      const way = this.done.get(id) ?? other.route ?? [];
      return way.slice(1, -1).some(p => pointDistance(p, turn) < TRACK / 2);
    });
  }

  /** Whether the legs before and after one meet no unrelated line, not even for a short way. */
  private isFreeBeside(line: Shape, route: readonly Point[], i: number): boolean {
    const isApart = (other: Leg) => isAkin(line, other.line);
    return (
      this.legsAt(line, route, i - 1, TOUCH).every(isApart) && this.legsAt(line, route, i + 1, TOUCH).every(isApart)
    );
  }

  private isFree(line: Shape, route: readonly Point[], i: number): boolean {
    return this.legsAt(line, route, i).every(other => isAkin(line, other.line));
  }

  /** The legs of other lines that run where one does. */
  private legsAt(line: Shape, route: readonly Point[], i: number, short = SHORT): Leg[] {
    const [leg] = legsOf(line, route.slice(i, i + 2));
    if (!leg) return [];
    const meets = (other: Leg) =>
      other.isLevel === leg.isLevel &&
      Math.abs(other.at - leg.at) < TRACK / 2 &&
      Math.min(other.to, leg.to) - Math.max(other.from, leg.from) > short;
    const found: Leg[] = [];
    const look = (legs: readonly Leg[]) => {
      for (const other of legs) if (meets(other)) found.push(other);
    };
    const track = Math.round(leg.at / TRACK);
    for (let near = track - 1; near <= track + 1; near++) look(this.routed.get(near) ?? []);
    for (const { id } of this.work.index.lines.near(pointsBounds([route[i]!, route[i + 1]!]))) {
      if (id === line.id || this.waiting.has(id) || this.done.has(id)) continue;
      const other = this.work.get(id);
      if (other?.route && !other.parent && takesPart(this.work.page, other)) look(legsOf(other, other.route));
    }
    return found;
  }

  /** Whether a leg and those beside it run clear of all shapes. */
  private isClear(line: Shape, route: readonly Point[], i: number): boolean {
    const { page } = this.work;
    const legs = route.slice(i - 1, i + 3);
    const meets = (way: readonly Point[], shapes: readonly Rect[]) =>
      routeHitsObstacle(
        way,
        shapes.map(r => inflateRect(r, CLEARANCE)),
      );
    if (meets(legs, connectorObstacles(page, line, inflateRect(pointsBounds(legs), CLEARANCE)))) return false;
    const own = [line.conn!.begin, line.conn!.end].flatMap((end): Rect[] => {
      const shape = end && page.shapes[end.shape];
      return shape ? [shapeBounds(page, shape)] : [];
    });
    return !meets(legs.slice(1, 3), own);
  }
}

/** Whether the program alone lays a connector's way. */
const isLaid = ({ conn, parent }: Shape): boolean =>
  Boolean(conn?.dynamic) && conn!.route === 'rightAngle' && !conn!.manual && !parent;

/** Lines that leave one shape, or lead to one, may share their way. */
const isAkin = ({ conn: a }: Shape, { conn: b }: Shape): boolean =>
  isOneEnd(a?.begin, b?.begin) || isOneEnd(a?.end, b?.end);

/** Whether two ends are at one shape, and not held at different places of it, such as the rows of a table. */
function isOneEnd(a: ConnEnd | undefined, b: ConnEnd | undefined): boolean {
  if (a === undefined || a.shape !== b?.shape) return false;
  const [p, q] = [a, b].map(({ point, rel }) => point ?? (rel && `${rel.x} ${rel.y}`));
  return p === undefined || q === undefined || p === q;
}

/** The place of a leg across. */
const placeOf = (route: readonly Point[], i: number): number => route[i]![axisAcross(route, i)];

const axisAcross = (route: readonly Point[], i: number): 'x' | 'y' =>
  Math.abs(route[i]!.y - route[i + 1]!.y) < 1e-6 ? 'y' : 'x';

function legsOf(line: Shape, route: readonly Point[]): Leg[] {
  return route.slice(1).flatMap((b, i): Leg[] => {
    const a = route[i]!;
    const isLevel = Math.abs(a.y - b.y) < 1e-6;
    if (!isLevel && Math.abs(a.x - b.x) > 1e-6) return [];
    const [p, q] = isLevel ? [a.x, b.x] : [a.y, b.y];
    return [{ line, isLevel, at: isLevel ? a.y : a.x, from: Math.min(p, q), to: Math.max(p, q) }];
  });
}

/** The route with one of its inner legs moved aside; null when a leg beside it would shrink to nothing or turn round. */
function shifted(route: readonly Point[], i: number, by: number): Point[] | null {
  const key = axisAcross(route, i);
  const way = route.map((p, k) => (k === i || k === i + 1 ? { ...p, [key]: p[key] + by } : p));
  const isKept = [i - 1, i + 1].every(k => {
    const was = route[k + 1]![key] - route[k]![key];
    const is = way[k + 1]![key] - way[k]![key];
    return is * Math.sign(was) >= Math.min(LEAST_LEG, Math.abs(was));
  });
  return isKept ? way : null;
}
