import { dropRedundantPoints } from '../../geometry/polyline.ts';
import { inflateRect, pointDistance, pointsBounds, rectsIntersect } from '../../geometry/rect.ts';
import { shapeBounds } from '../../model/frame.ts';
import type { ConnEnd, Point, Shape } from '../../types/index.ts';
import { TRACK } from '../route/grid.ts';
import { connectorObstacles } from '../route/obstacles.ts';
import { OBSTACLE_MARGIN, routeCost, routeHitsObstacle, searchRoute } from '../route/ortho.ts';
import { maySlide, slideEnd } from '../route/slide-end.ts';
import { nameBeside } from '../route/texts-in-way.ts';
import { isFree, isLaid } from './akin.ts';
import { axisAcross, placeOf, type Way } from './legs.ts';
import { CLEARANCE } from './lines-around.ts';
import { roomForHeads } from './marks.ts';
import { Readings } from './readings.ts';

/** So many tracks away a free one is looked for. */
const MAX_TRACKS = 20;
/** So many tracks further away is as good as one crossing less. */
const CROSSING = 3;
/** What is left of the legs beside one that moves, at least. */
const LEAST_LEG = 0.1;
/** The same where so small a step is taken out again. */
const LEAST_STEP = 0.02;
/** A leg may shrink to nothing, but for rounding. */
const GONE = -1e-6;
/** So far around a way another one is looked for that runs on no other line. */
const AROUND = 1;
/** So much longer a way may be that turns where others do, in inches. */
const MAX_ASIDE = 0.5;
/** What a leg that goes round something keeps from it, beyond the least. */
const ROOM = OBSTACLE_MARGIN - CLEARANCE;
/** A step to the side that is no longer looks like a slip. */
const SLIP = 0.16;

/**
 * Keeps connectors that have no shape in common from running on each other, which would read as one line. Whoever is
 * routed gives way to those that run already: its legs move aside, the first and the last along the sides of its shapes.
 * All ways are the page's.
 */
export class Tracks extends Readings {
  /** The way of a connector with its legs in tracks of their own. */
  beside(line: Shape, way: Way): Way {
    if (!isLaid(line)) return way;
    const straight = this.branching(line, this.evened(line, way));
    let route = straight;
    const last = route.length - 2;
    // The ends first: where they lie decides what the others meet.
    for (const i of new Set([0, last, ...route.slice(2).keys()])) route = this.aside(line, route, i);
    // One may have moved only to make the next leg shorter, which has moved itself since.
    for (const [i, next] of last > 1 ? [[0, 1] as const, [last, last - 1] as const] : []) {
      if (Math.abs(placeOf(route, next) - placeOf(straight, next)) < 1e-6) continue;
      route = this.freely(line, route, i, placeOf(straight, i) - placeOf(route, i)) ?? route;
    }
    return this.evened(line, route);
  }

  /** A way between the same places that runs on no other line, however much it winds; null when there is none. */
  apart(line: Shape, way: Way): Way | null {
    const port = (p: Point, next: Point) => ({ p, dir: { x: next.x - p.x, y: next.y - p.y } });
    const area = inflateRect(pointsBounds(way), AROUND);
    const taken = this.unrelated(line, area);
    const ends = [line.conn!.begin, line.conn!.end].flatMap(end => (end && this.page.shapes[end.shape]) ?? []);
    const own = ends.map(shape => shapeBounds(this.page, shape));
    const names = ends.flatMap(shape => nameBeside(this.work.doc, this.page, shape) ?? []);
    const obstacles = [...connectorObstacles(this.page, line, area), ...own];
    const [from, to] = [port(way[0]!, way[1]!), port(way.at(-1)!, way.at(-2)!)];
    let best: Way | null = null;
    for (const around of names.length > 0 ? [[...obstacles, ...names], obstacles] : [obstacles]) {
      for (const isStrict of [false, true]) {
        const found = searchRoute(from, to, around, { taken, isStrict });
        if (!found || !this.keepsClear(line, found)) continue;
        // Along the edge of its own shape it would seem to end at the other pins there.
        if (!this.hugsOwn(line, found) && !this.strikesOwn(line, found)) return found;
        best ??= found;
      }
    }
    return best;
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
    /** Gives whether the leg can move so far at all. */
    const tryAside = (by: number): boolean => {
      const moved = this.shifted(line, way, i, by * TRACK, room);
      if (!moved) return false;
      const confusion = this.confusionAround(line, moved, i);
      if (confusion > least || !this.isClear(line, moved, i)) return true;
      const cost = Math.abs(by) + CROSSING * this.crossings(line, moved, met);
      if (confusion < least || cost < price) [best, least, price] = [moved, confusion, cost];
      return true;
    };
    // Beside the edge of a lane there is often less room than for a whole track.
    const edges = this.legsAt(line, way, i).filter(other => !other.line.conn);
    for (const { at } of edges) for (const side of [-1, 1]) tryAside((at - placeOf(way, i)) / TRACK + side);
    // An end moves rather to the side from which its line comes: others find room beyond it.
    const isBack = (side: number) => {
      const moved = i === way.length - 2 && this.shifted(line, way, i, side * TRACK, room);
      return moved && routeCost(moved) < routeCost(way) - 1e-6;
    };
    let sides = isBack(-1) ? [-1, 1] : [1, -1];
    for (let track = 1; track <= MAX_TRACKS && (least > 0 || track < price); track++)
      sides = sides.filter(side => tryAside(side * track));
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
        if (moved && routeCost(moved) < routeCost(way) + MAX_ASIDE) return moved;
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

  /** How far a leg would have to move to run in the middle of each gap between shapes, as far as it needn't turn back then. */
  gapsFor(line: Shape, way: Way, i: number): number[] {
    const key = axisAcross(way, i);
    const [before, from, to, after] = way.slice(i - 1, i + 3) as [Point, Point, Point, Point];
    const [least, most] = [Math.min(before[key], after[key]), Math.max(before[key], after[key])];
    const area = pointsBounds([from, to, { ...from, [key]: least }, { ...to, [key]: most }]);
    const size = key === 'x' ? 'w' : 'h';
    const taken = this.around(line)
      .shapes.near(area)
      .filter(r => rectsIntersect(r, area))
      .sort((a, b) => a[key] - b[key]);
    const middles: number[] = [];
    let free = least;
    for (const r of taken) {
      if (r[key] > free) middles.push((free + r[key]) / 2 - from[key]);
      free = Math.max(free, r[key] + r[size]);
    }
    if (most > free) middles.push((free + most) / 2 - from[key]);
    return middles;
  }

  /** A way with each leg on which something stands moved beside that; null where there is no room. */
  besideWhatStands(line: Shape, way: Way): Way | null {
    if (!isLaid(line)) return null;
    const { shapes } = this.around(line);
    const standingOn = (leg: Way) => shapes.near(pointsBounds(leg)).filter(r => routeHitsObstacle(leg, [r]));
    let route = way;
    for (let i = 0; i < way.length - 1; i++) {
      const met = standingOn(route.slice(i, i + 2));
      if (met.length === 0) continue;
      const [key, size] = axisAcross(route, i) === 'x' ? (['x', 'w'] as const) : (['y', 'h'] as const);
      const before = Math.min(...met.map(r => r[key])) - ROOM - placeOf(route, i);
      const behind = Math.max(...met.map(r => r[key] + r[size])) + ROOM - placeOf(route, i);
      const moved = (-before < behind ? [before, behind] : [behind, before])
        .map(by => this.shifted(line, route, i, by))
        .find(moved => moved && standingOn(moved.slice(i, i + 2)).length === 0);
      if (!moved) return null;
      route = moved;
    }
    const apart = this.beside(line, route);
    return this.isSpoilt(line, apart) ? null : apart;
  }

  /** The way with one leg moved, the same if by nothing; null where it would be misread or meet a shape. */
  freely(line: Shape, way: Way, i: number, by: number): Way | null {
    if (Math.abs(by) < 1e-6) return way;
    const moved = this.shifted(line, way, i, by);
    return moved && this.confusionAround(line, moved, i) === 0 && this.isClear(line, moved, i) ? moved : null;
  }

  /**
   * The way with one of its legs moved aside; null when a leg beside it would shrink to less than `least` or than the
   * arrowhead on it, or turn round, or when an end can't go along.
   */
  private shifted(line: Shape, way: Way, i: number, by: number, least = LEAST_LEG): Way | null {
    const key = axisAcross(way, i);
    const aside = ({ x, y }: Point) => (key === 'x' ? { x: x + by, y } : { x, y: y + by });
    const moved = way.map((p, k) => (k === i || k === i + 1 ? aside(p) : p));
    const last = way.length - 1;
    const [first, final] = roomForHeads(this.work.doc, this.page, line);
    for (const k of [i - 1, i + 1]) {
      if (k < 0 || k >= last) continue;
      const room = Math.max(least, k === 0 ? first : 0, k === last - 1 ? final : 0);
      const was = way[k + 1]![key] - way[k]![key];
      const is = moved[k + 1]![key] - moved[k]![key];
      if (is * Math.sign(was) < Math.min(room, Math.abs(was))) return null;
    }
    const slide = (glue: ConnEnd | undefined, end: Point, ahead: Point) => {
      const shape = isFree(glue) && this.work.get(glue.shape);
      if (!shape || !maySlide(this.work.doc, this.page, line, shape, end, ahead, key === 'x')) return null;
      return slideEnd(this.work.doc, this.page, shape, end, ahead, key === 'x');
    };
    const { begin, end } = line.conn!;
    const from = i > 0 ? moved[0]! : slide(begin, way[0]!, moved[1]!);
    const to = i < last - 1 ? moved[last]! : slide(end, way[last]!, moved[last - 1]!);
    return from && to && [from, ...moved.slice(1, -1), to];
  }
}
