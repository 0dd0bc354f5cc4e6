import { dropRedundantPoints } from '../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { takesPart } from '../model/layers.ts';
import { hasText } from '../model/rich-text.ts';
import { headingInsets } from '../model/tree.ts';
import { meantEndRules } from '../registries/rules.ts';
import { CLOSE, TRACK } from '../routing/grid.ts';
import { connectorObstacles, isLane, isPhase } from '../routing/obstacles.ts';
import { routeHitsObstacle, searchRoute } from '../routing/ortho.ts';
import { slideEnd } from '../routing/slide-end.ts';
import { dataBeside, strikesOwnName, textsInWay } from '../routing/texts-in-way.ts';
import type { ConnEnd, Page, Point, Rect, Shape } from '../types/index.ts';
import { goesOnAs, isAkin, isFree, isHeld, isLaid } from './akin.ts';
import {
  areCrossing,
  axisAcross,
  branchesFrom,
  cellsIn,
  cellsOf,
  type Leg,
  legAt,
  legsOf,
  placeOf,
  sharedBy,
  type Way,
} from './legs.ts';
import { type Neighbours, struckTexts } from './struck-texts.ts';
import { Surroundings } from './surroundings.ts';
import type { WorkPage } from './work-page.ts';

/** Inches between two lines where there is no room for a whole track. */
export const LEAST_TRACK = 0.05;
/** Lines closer than this run on each other to the eye, and where there is no more room. */
const [BESIDE, LEAST_BESIDE] = [TRACK * CLOSE, LEAST_TRACK * CLOSE];
/** So many tracks away a free one is looked for. */
const MAX_TRACKS = 20;
/** So many tracks further away is as good as one crossing less. */
const CROSSING = 3;
/** Lines that run together no longer than this only touch. */
const TOUCH = 0.01;
/** Where an unrelated line begins this close behind the end of a leg, one seems to go on as the other. */
const GAP = 0.06;
/** Lines that move aside keep this far from shapes. */
const CLEARANCE = 0.05;
/** What is left of the legs beside one that moves, at least. */
const LEAST_LEG = 0.1;
/** The same where so small a step is taken out again. */
const LEAST_STEP = 0.02;
/** A leg may shrink to nothing, but for rounding. */
const GONE = -1e-6;
/** At a shape with more lines nobody follows a single one. */
const MAX_BRIDGES = 8;
/** So far around a way another one is looked for that runs on no other line. */
const AROUND = 1;
/** A step to the side that is no longer looks like a slip. */
const SLIP = 0.16;

/** Whether a free end of a line lies on another one, which then has to stay there. */
function branchesOff({ conn }: Shape, way: Way, trunk: Shape, theirs: Way): boolean {
  const free = [...(conn!.begin ? [] : way.slice(0, 1)), ...(conn!.end ? [] : way.slice(-1))];
  return free.some(p => branchesFrom(trunk, theirs, p).length > 0);
}

/** What lies around a line. */
interface Around {
  id: string;
  /** The legs of others. */
  legs: Surroundings<Leg>;
  /** The boxes of shapes, with the distance that lines keep from them. */
  shapes: Surroundings<Rect>;
  /** What the legs of its ways meet. */
  met: WeakMap<Way, Leg[][]>;
}

/**
 * Keeps connectors that have no shape in common from running on each other, which would read as one line. Whoever is
 * routed gives way to those that run already: its legs move aside, the first and the last along the sides of its shapes.
 * All ways are the page's.
 */
export class Tracks {
  /** The lines that are still to be routed. */
  readonly waiting: Set<string>;
  /** The legs of the lines routed so far, by the cells of the page. */
  private readonly routed = new Map<number, Leg[]>();
  private readonly done = new Map<string, Way>();
  /** The legs of lines that nobody routes. */
  private readonly still = new Map<string, Leg[]>();
  /** There are no such lines. */
  private readonly isAboutAll: boolean;
  private edges: readonly Leg[] | undefined;
  /** What is known until another line is routed. */
  private surroundings: Around | undefined;
  /** The page before the lines change, for which the obstacles are known. */
  private readonly page: Page;

  constructor(
    private readonly work: WorkPage,
    lines: Iterable<string>,
  ) {
    this.waiting = new Set(lines);
    this.isAboutAll = this.waiting.size === work.index.order.size;
    this.page = work.page;
  }

  /** The way of a connector with its legs in tracks of their own. */
  beside(line: Shape, way: Way): Way {
    if (!isLaid(line)) return way;
    const straight = this.branching(line, this.fromRow(line, this.evened(line, way)));
    let route = straight;
    const last = route.length - 2;
    // The ends first: where they lie decides what the others meet.
    for (const i of new Set([0, last, ...route.slice(2).keys()])) route = this.aside(line, route, i);
    // One may have moved only to make the next leg shorter, which has moved itself since.
    for (const [i, next] of last > 1 ? [[0, 1] as const, [last, last - 1] as const] : []) {
      if (Math.abs(placeOf(route, next) - placeOf(straight, next)) < 1e-6) continue;
      route = this.freely(line, route, i, placeOf(straight, i) - placeOf(route, i)) ?? route;
    }
    return this.woven(line, this.evened(line, this.unbridged(line, route)));
  }

  /** A way that would bridge two shapes turns earlier. */
  private unbridged(line: Shape, way: Way): Way {
    if (!this.isBridge(line, way)) return way;
    const key = axisAcross(way, 1);
    return this.freely(line, way, 1, Math.sign(way[0]![key] - way[1]![key]) * TRACK) ?? way;
  }

  /**
   * Whether a line sets out towards another one to the same shape and turns where that does: the two would read as one
   * between the shapes that they come from.
   */
  private isBridge(line: Shape, [from, turn, on]: Way): boolean {
    const shape = line.conn!.end?.shape;
    const lines = (shape !== undefined && this.work.index.glued.get(shape)) || [];
    if (!on || lines.length > MAX_BRIDGES) return false;
    const key = Math.abs(from!.y - turn!.y) < 1e-6 ? 'x' : 'y';
    return lines.some(id => {
      const other = this.work.get(id)!;
      if (id === line.id || this.waiting.has(id) || other.conn?.end?.shape !== shape) return false;
      const [start, corner, next] = this.wayOf(other);
      return (
        next && pointDistance(corner!, turn!) < BESIDE && (start![key] - turn![key]) * (from![key] - turn![key]) < 0
      );
    });
  }

  /**
   * A way between rows of tables turns halfway between two that face each other, else close to each: what leaves a row on
   * the other side of the gap at the same height has the rest of that.
   */
  private fromRow(line: Shape, way: Way): Way {
    const { begin, end } = line.conn!;
    const isMeant = (glue: ConnEnd | undefined) => glue && meantEndRules.some(rule => rule(this.page, glue));
    if (way.length < 4 || !isMeant(begin) || !isMeant(end)) return way;
    const last = way.length - 1;
    const key = axisAcross(way, 1);
    const [from, to] = [way[0]![key], way[last]![key]];
    if (way.length === 4) {
      const isBetween = (way[1]![key] - from) * (to - way[2]![key]) > 0;
      return (isBetween && this.freely(line, way, 1, (from + to) / 2 - placeOf(way, 1))) || way;
    }
    let route = way;
    for (const [i, at] of [[1, 0] as const, [last - 2, last] as const]) {
      const start = route[at]![axisAcross(route, i)];
      const now = placeOf(route, i) - start;
      for (let off = 2 * TRACK; off < Math.abs(now) - TRACK; off += TRACK) {
        const moved = this.shifted(line, route, i, Math.sign(now) * off - now);
        if (!moved || !this.isClear(line, moved, i) || this.confusion(line, moved, i) > 0) continue;
        if (this.confusionAround(line, moved, i) > this.confusionAround(line, route, i)) continue;
        route = moved;
        break;
      }
    }
    return route;
  }

  /** How much of each leg of a way would be taken for another line. */
  misread(line: Shape, way: Way): number[] {
    if (!isLaid(line)) return [];
    const legs = way.slice(1).map((_, i) => this.confusion(line, way, i));
    if (this.hidesLabel(line, way) || this.isBridge(line, way)) legs[0]!++;
    return legs;
  }

  /** How much of a way would be taken for other lines. */
  faults(line: Shape, way: Way): number {
    return this.misread(line, way).reduce((sum, leg) => sum + leg, 0);
  }

  /** The other connectors that a line would be taken for. */
  mistakenFor(line: Shape): string[] {
    const way = this.wayOf(line);
    const legs = way.slice(1).flatMap((_, i) => this.sharing(line, way, i));
    return legs.flatMap(({ line: other }) =>
      other.conn && !isAkin(line, other) && !branchesOff(line, way, other, this.wayOf(other)) ? other.id : [],
    );
  }

  /** How much of a way lies on unrelated lines, however close it may run beside them. */
  shared(line: Shape, way: Way): number {
    return way.slice(1).reduce((sum, _, i) => sum + this.lying(line, way, i, { closest: LEAST_BESIDE }), 0);
  }

  /** The legs near a place that a line would be taken for. */
  unrelated(line: Shape, area: Rect): Leg[] {
    return [...this.around(line).legs.near(area), ...this.frames()].filter(leg => !isAkin(line, leg.line));
  }

  /** A way between the same places that runs on no other line, however much it winds; null when there is none. */
  apart(line: Shape, way: Way): Way | null {
    const port = (p: Point, next: Point) => ({ p, dir: { x: next.x - p.x, y: next.y - p.y } });
    const area = inflateRect(pointsBounds(way), AROUND);
    const taken = this.unrelated(line, area);
    const own = [line.conn!.begin, line.conn!.end].flatMap(end => {
      const shape = end && this.page.shapes[end.shape];
      return shape ? [shapeBounds(this.page, shape)] : [];
    });
    const obstacles = [...connectorObstacles(this.page, line, area), ...own];
    const [from, to] = [port(way[0]!, way[1]!), port(way.at(-1)!, way.at(-2)!)];
    const found = searchRoute(from, to, obstacles, { taken });
    return found && this.keepsClear(line, found) ? found : null;
  }

  /** Whether a way leads round all shapes. */
  keepsClear(line: Shape, way: Way): boolean {
    return !routeHitsObstacle(way, this.around(line).shapes.near(pointsBounds(way)));
  }

  /** Whether a way lies on unrelated lines, or on a shape or a text, what its own shapes show included. */
  isSpoilt(line: Shape, way: Way): boolean {
    if (!isLaid(line)) return false;
    return this.shared(line, way) > 0 || !this.keepsClear(line, way) || routeHitsObstacle(way, this.ownData(line));
  }

  /** How often a way crosses the lines that run already. */
  crossed(line: Shape, way: Way): number {
    let count = 0;
    for (const [i, end] of way.slice(1).entries()) {
      const leg = legAt(line, way, i);
      if (!leg) continue;
      for (const other of this.around(line).legs.near(pointsBounds([way[i]!, end]))) {
        if (areCrossing(leg, other)) count++;
      }
    }
    return count;
  }

  /** Others give way to the line from now on. */
  take(line: Shape, way: Way): void {
    this.waiting.delete(line.id);
    if (this.surroundings?.id !== line.id) this.surroundings = undefined;
    for (const key of legsOf(line, this.done.get(line.id) ?? []).flatMap(cellsOf)) {
      const others = this.routed.get(key)?.filter(other => other.line.id !== line.id);
      if (others) this.routed.set(key, others);
    }
    this.done.set(line.id, way);
    if (!takesPart(this.page, line)) return;
    for (const leg of legsOf(line, way)) {
      for (const key of cellsOf(leg)) {
        const legs = this.routed.get(key);
        if (legs) legs.push(leg);
        else this.routed.set(key, [leg]);
      }
    }
  }

  /** A way with one leg moved to where it is misread least: the nearest such place, or one near by where it crosses less. */
  private aside(line: Shape, way: Way, i: number): Way {
    let least = this.confusionAround(line, way, i);
    if (least === 0) return this.onAkin(line, way, i);
    const met = [i - 1, i, i + 1].flatMap(k => this.legsAt(line, way, k));
    // A small step beside the leg at one end is taken out again; at the other end there would be no room for the arrowhead.
    const room = way.length > 3 && (i === 0 || i === way.length - 2) ? LEAST_STEP : LEAST_LEG;
    let best = way;
    let price = 0;
    const tryAside = (by: number) => {
      const moved = this.shifted(line, way, i, by * TRACK, room);
      const confusion = moved ? this.confusionAround(line, moved, i) : Infinity;
      if (!moved || confusion > least || !this.isClear(line, moved, i)) return;
      const cost = Math.abs(by) + CROSSING * this.crossings(line, moved, met);
      if (confusion === least && cost >= price) return;
      [best, least, price] = [moved, confusion, cost];
    };
    // Beside the edge of a lane there is often less room than for a whole track.
    const edges = this.legsAt(line, way, i).filter(other => !other.line.conn);
    for (const { at } of edges) for (const side of [-1, 1]) tryAside((at - placeOf(way, i)) / TRACK + side);
    for (let track = 1; track <= MAX_TRACKS && (least > 0 || track < price); track++) {
      for (const by of [track, -track]) tryAside(by);
    }
    return best;
  }

  /** Lines that may share their way run exactly on each other, not a hair's breadth beside. */
  private onAkin(line: Shape, way: Way, i: number): Way {
    const [akin] = i > 0 && i < way.length - 2 ? this.sharing(line, way, i) : [];
    return (akin && this.freely(line, way, i, akin.at - placeOf(way, i))) ?? way;
  }

  /** Turns where others do that leave the same place or lead to it, if nothing stands there: they read as branches then. */
  private branching(line: Shape, way: Way): Way {
    for (const [end, at, i] of [['begin', 0, 1] as const, ['end', -1, way.length - 3] as const]) {
      const shape = line.conn![end]?.shape;
      if (shape === undefined || way.length < 4) continue;
      for (const id of this.work.index.glued.get(shape) ?? []) {
        const other = this.work.get(id)!;
        if (id === line.id || this.waiting.has(id) || other.conn?.[end]?.shape !== shape) continue;
        const theirs = this.wayOf(other);
        const k = at ? theirs.length - 3 : 1;
        if (theirs.length < 4 || pointDistance(theirs.at(at)!, way.at(at)!) > 1e-6) continue;
        if (axisAcross(theirs, k) !== axisAcross(way, i)) continue;
        const moved = this.freely(line, way, i, placeOf(theirs, k) - placeOf(way, i));
        if (moved) return moved;
      }
    }
    return way;
  }

  /** A way without a step so small that it looks like a slip: the leg after it or before it runs straight on. */
  private evened(line: Shape, way: Way): Way {
    for (let i = 1; i < way.length - 2; i++) {
      const [before, from, to, after] = way.slice(i - 1, i + 3) as [Point, Point, Point, Point];
      const [across, along] = axisAcross(way, i - 1) === 'x' ? (['x', 'y'] as const) : (['y', 'x'] as const);
      const step = to[across] - from[across];
      const isTurning = (from[along] - before[along]) * (after[along] - to[along]) < 0;
      if (isTurning || Math.abs(step) > SLIP || Math.abs(step) < 1e-6) continue;
      for (const [leg, by] of [[i + 1, -step] as const, [i - 1, step] as const]) {
        const moved = this.shifted(line, way, leg, by, GONE);
        if (!moved || !this.isClear(line, moved, leg)) continue;
        if (this.confusionAround(line, moved, leg) > this.confusionAround(line, way, leg)) continue;
        const even = dropRedundantPoints(moved);
        const isEven = even.every((p, k) => k === 0 || pointDistance(even[k - 1]!, p) > LEAST_LEG);
        if (isEven) return even;
      }
    }
    return way;
  }

  /**
   * Two lines between pins that change places would run on each other wherever they turn: one crosses the other halfway
   * then.
   */
  private woven(line: Shape, way: Way): Way {
    const [from, turn, cross, to] = way;
    if (!from || !turn || !cross || !to || way.length > 4 || !isHeld(line)) return way;
    if (this.faults(line, way) === 0) return way;
    const [across, along] = axisAcross(way, 0) === 'x' ? (['x', 'y'] as const) : (['y', 'x'] as const);
    // Where both ends are on one side of their shapes, the way between them leads through one of these.
    if ((turn[along] - from[along]) * (to[along] - cross[along]) <= 0) return way;
    const step = TRACK * Math.sign(to[along] - from[along]);
    const middle = { [across]: (from[across] + to[across]) / 2 };
    const others = new Set([...this.legsAt(line, way, 0), ...this.legsAt(line, way, 2)].map(leg => leg.line));
    for (const { at, isLevel } of [...others].flatMap(other => legsOf(other, this.wayOf(other)))) {
      if (isLevel === (across === 'y')) continue;
      const [before, after] = [at - step, at + step].map(place => ({ ...from, [along]: place })) as [Point, Point];
      const woven = [
        from,
        before,
        { ...before, ...middle },
        { ...after, ...middle },
        { ...after, [across]: to[across] },
        to,
      ];
      const isForth = woven.every((p, i) => i === 0 || (p[along] - woven[i - 1]![along]) * step >= 0);
      if (isForth && this.faults(line, woven) === 0 && this.keepsClear(line, woven)) return woven;
    }
    return way;
  }

  /** The way with one leg moved, the same if by nothing; null where it would be misread or meet a shape. */
  freely(line: Shape, way: Way, i: number, by: number): Way | null {
    if (Math.abs(by) < 1e-6) return way;
    const moved = this.shifted(line, way, i, by);
    return moved && this.confusionAround(line, moved, i) === 0 && this.isClear(line, moved, i) ? moved : null;
  }

  /**
   * The way with one of its legs moved aside; null when a leg beside it would shrink to less than `least` or turn round, or
   * when an end can't go along.
   */
  private shifted(line: Shape, way: Way, i: number, by: number, least = LEAST_LEG): Way | null {
    const key = axisAcross(way, i);
    const moved = way.map((p, k) => (k === i || k === i + 1 ? { ...p, [key]: p[key] + by } : p));
    for (const k of [i - 1, i + 1]) {
      if (k < 0 || k > way.length - 2) continue;
      const was = way[k + 1]![key] - way[k]![key];
      const is = moved[k + 1]![key] - moved[k]![key];
      if (is * Math.sign(was) < Math.min(least, Math.abs(was))) return null;
    }
    const slide = (glue: ConnEnd | undefined, end: Point, ahead: Point) => {
      const shape = isFree(glue) && this.work.get(glue.shape);
      return shape ? slideEnd(this.work.doc, this.page, shape, end, ahead, key === 'x') : null;
    };
    const { begin, end } = line.conn!;
    const last = way.length - 1;
    const from = i > 0 ? moved[0]! : slide(begin, way[0]!, moved[1]!);
    const to = i < last - 1 ? moved[last]! : slide(end, way[last]!, moved[last - 1]!);
    return from && to && [from, ...moved.slice(1, -1), to];
  }

  /** Whether a leg and those beside it run clear of all shapes. */
  private isClear(line: Shape, way: Way, i: number): boolean {
    const { page } = this;
    const legs = way.slice(Math.max(0, i - 1), i + 3);
    if (routeHitsObstacle(legs, this.around(line).shapes.near(pointsBounds(legs)))) return false;
    if (routeHitsObstacle(legs, this.ownData(line)) || strikesOwnName(this.work.doc, page, line, way)) return false;
    if (i === 0 || i === way.length - 2) return true;
    const own = [line.conn!.begin, line.conn!.end].flatMap((end): Rect[] => {
      const shape = end && page.shapes[end.shape];
      return shape ? [inflateRect(shapeBounds(page, shape), CLEARANCE)] : [];
    });
    return !routeHitsObstacle(way.slice(i, i + 2), own);
  }

  /** What the shapes at the ends of a line show beside themselves. */
  private ownData(line: Shape): Rect[] {
    return [line.conn!.begin, line.conn!.end].flatMap(end => {
      const shape = end && this.page.shapes[end.shape];
      return (shape && dataBeside(this.work.doc, this.page, shape)) ?? [];
    });
  }

  /** The same of a leg and those beside it. */
  private confusionAround(line: Shape, way: Way, i: number): number {
    // Between pins a line runs on the next one until its other legs have moved too, however much of them that is.
    const perInch = isHeld(line) ? 0 : 1;
    return [i - 1, i + 1].reduce((sum, k) => sum + this.confusion(line, way, k, perInch), this.confusion(line, way, i));
  }

  /** How much of a leg lies on unrelated lines, or seems to go on as one of them. */
  private confusion(line: Shape, way: Way, i: number, perInch = 1): number {
    const struck = this.work.index.of('namedEnds').length > 0 ? struckTexts(line, way, i, this.neighbours(line)) : 0;
    return struck + this.lying(line, way, i, { perInch });
  }

  /** The same but for texts, of the legs that are closer than `closest`. */
  private lying(line: Shape, way: Way, i: number, { perInch = 1, closest = BESIDE }): number {
    const leg = legAt(line, way, i);
    return this.legsAt(line, way, i).reduce((sum, other) => {
      if (isAkin(line, other.line) || Math.abs(other.at - leg!.at) > closest) return sum;
      const shared = sharedBy(leg!, other);
      if (shared > TOUCH) return sum + 1 + perInch * shared;
      const isOne = goesOnAs(line, other.line) || goesOnAs(other.line, line) || this.areJoined(line, way, other.line);
      return isOne ? sum : sum + 0.5;
    }, 0);
  }

  /** Whether a line with a way branches off another one, or that one off it. */
  private areJoined(line: Shape, way: Way, other: Shape): boolean {
    if (!other.conn) return false;
    const theirs = this.wayOf(other);
    return branchesOff(line, way, other, theirs) || branchesOff(other, theirs, line, way);
  }

  private neighbours(line: Shape): Neighbours {
    const { legs, shapes } = this.around(line);
    return {
      shapes: area => shapes.near(area),
      lines: area => {
        const others = new Set(legs.near(area).flatMap(leg => (leg.line.conn ? leg.line : [])));
        return [...others].map(other => ({ line: other, way: this.wayOf(other) }));
      },
    };
  }

  /** Whether a labelled line sets out on another one with a label, which would stand one over the other. */
  private hidesLabel(line: Shape, way: Way): boolean {
    return hasText(line) && this.sharing(line, way, 0).some(({ line: other }) => hasText(other));
  }

  /** How often a way crosses the lines of some legs. */
  private crossings(line: Shape, way: Way, met: readonly Leg[]): number {
    const others = new Set(met.map(leg => leg.line));
    const legs = [...others].flatMap(other => legsOf(other, this.wayOf(other)));
    return legsOf(line, way).reduce((sum, leg) => sum + legs.filter(other => areCrossing(leg, other)).length, 0);
  }

  /** The legs of other lines that run where one does, or begin right behind its end. */
  private legsAt(line: Shape, way: Way, i: number): readonly Leg[] {
    if (i < 0 || i > way.length - 2) return [];
    const { met } = this.around(line);
    let known = met.get(way);
    if (!known) {
      known = [];
      met.set(way, known);
    }
    known[i] ??= this.meeting(line, way, i);
    return known[i];
  }

  /** The legs of other lines on which one runs. */
  private sharing(line: Shape, way: Way, i: number): Leg[] {
    const leg = legAt(line, way, i);
    return leg ? this.legsAt(line, way, i).filter(other => sharedBy(leg, other) > TOUCH) : [];
  }

  private meeting(line: Shape, way: Way, i: number): Leg[] {
    const leg = legAt(line, way, i);
    if (!leg) return [];
    const area = inflateRect(pointsBounds([way[i]!, way[i + 1]!]), BESIDE);
    const isMet = (other: Leg) =>
      other.isLevel === leg.isLevel && Math.abs(other.at - leg.at) < BESIDE && sharedBy(leg, other) > -GAP;
    return [...this.around(line).legs.near(area).filter(isMet), ...this.frames().filter(isMet)];
  }

  /** What lies around the line that is being routed. */
  private around(line: Shape): Around {
    if (this.surroundings?.id !== line.id) {
      const legs = new Surroundings(area => [...this.routedNear(line, area), ...this.stillNear(line, area)]);
      const shapes = new Surroundings(area => [
        ...connectorObstacles(this.page, line, area).map(r => inflateRect(r, CLEARANCE)),
        ...textsInWay(this.work.doc, this.page, line, area),
      ]);
      this.surroundings = { id: line.id, legs, shapes, met: new WeakMap() };
    }
    return this.surroundings;
  }

  /** The legs of the lines near a place that were routed. */
  private routedNear({ id: own }: Shape, area: Rect): Leg[] {
    const found = new Set<Leg>();
    if (this.routed.size === 0) return [];
    for (const cell of cellsIn(area)) {
      for (const leg of this.routed.get(cell) ?? []) if (leg.line.id !== own) found.add(leg);
    }
    return [...found];
  }

  /** The edges of containers and the lines between lanes and phases, on which a connector could not be seen. */
  private frames(): readonly Leg[] {
    const { index } = this.work;
    this.edges ??= [...index.of('containers'), ...index.of('phases')].flatMap(id => {
      const frame = this.work.get(id);
      if (!frame || frame.hidden || frame.angle) return [];
      const { x, y, w, h } = shapeBounds(this.page, frame);
      // The name of a container is divided from what it holds by one more line.
      const { l, t, r, b } = isLane(frame) ? { l: 0, t: 0, r: 0, b: 0 } : headingInsets(frame.cont);
      const [rows, columns] = [new Set([y, y + t, y + h - b, y + h]), new Set([x, x + l, x + w - r, x + w])];
      const level = [...rows].map(at => ({ line: frame, isLevel: true, at, from: x, to: x + w }));
      const upright = [...columns].map(at => ({ line: frame, isLevel: false, at, from: y, to: y + h }));
      if (isPhase(frame)) return frame.sol?.dir === 'v' ? level : upright;
      if (!isLane(frame)) return [...level, ...upright];
      return frame.sol?.dir === 'v' ? upright : level;
    });
    return this.edges;
  }

  /** The legs of the lines near a place that nobody routes. */
  private stillNear({ id: own }: Shape, area: Rect): Leg[] {
    if (this.isAboutAll) return [];
    return this.work.index.lines.near(area).flatMap(({ id }) => {
      if (id === own || this.waiting.has(id) || this.done.has(id)) return [];
      let legs = this.still.get(id);
      if (!legs) {
        const line = this.work.get(id);
        legs = line && takesPart(this.page, line) ? legsOf(line, this.wayOf(line)) : [];
        this.still.set(id, legs);
      }
      return legs;
    });
  }

  /** How a line runs now. */
  wayOf(line: Shape): Way {
    return this.done.get(line.id) ?? (line.parent ? pageRoutePoints(this.page, line) : (line.route ?? []));
  }
}
