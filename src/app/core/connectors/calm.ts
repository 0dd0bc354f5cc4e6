import { isEqual } from '../equal.ts';
import { isSameRect, pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { shift } from '../model/line-points.ts';
import { isOnlyMoved } from '../model/only-moved.ts';
import type { Point, Shape } from '../types/index.ts';
import { isPutInOrder, meetsNothingNew } from './carried.ts';
import type { LineRouter } from './line-router.ts';
import { isLaid } from './reading/akin.ts';
import { pricesOf, throughCost } from './reading/judge.ts';
import type { Way } from './reading/legs.ts';
import { bentBetween } from './route/kept-bends.ts';
import { routeCost } from './route/ortho.ts';
import { PRICES } from './route/prices.ts';

/** Inches that the legs of a line may move without its taking another way, and what that has to bring. */
const [ASIDE, LEAST_GAIN] = [0.25, 0.05];

/** So much of what another way saves in length is no reason to take it. */
const SLACK = 0.5;

const isAside = (was: Way, now: Way): boolean =>
  was.length === now.length && was.every((p, i) => pointDistance(p, now[i]!) < ASIDE);

/** Shapes that move less than this, in inches, are only put right. */
const NUDGE = 0.25;
/** Where one is put back another one may be, too. */
const MAX_TURNS = 3;
/** So many lines that the edit touched look for another way at most, to let one stay. */
const MAX_YIELDING = 3;

/**
 * The ways that lines have left which nobody touched, by the routes that they took: once what was in their way has gone, as
 * when others make room for a new step, they come back.
 */
const waysLeft = new WeakMap<readonly Point[], Way>();

interface Cost {
  /** By the list of prices, what it is to others included. */
  price: number;
  crossed: number;
  /** So many shapes it seems to join though nobody did, with lines that go on as it and else. */
  isFalse: number;
  length: number;
}

/** A line that runs elsewhere than before an edit that didn't touch it. */
interface Strayed {
  line: Shape;
  was: Way;
  now: Way;
  /** Lets the line run as before, or as now. */
  run(asBefore: boolean): void;
  isBack: boolean;
  /** So much cheaper another way has to be, and so much of what it is shorter doesn't count: a way round isn't wrong. */
  hold: number;
  slack: number;
  /** What it costs where it runs. */
  cost(): Cost;
}

/**
 * What an edit didn't touch stays. Each of some lines that run elsewhere now gives up its way only where something has come
 * into it, or for one that is clearly better for all of them: others may have made it move and then gone elsewhere
 * themselves, and those that were touched rather look for another way. The ways of lines whose shapes were nudged are
 * stretched.
 */
export function calm(router: LineRouter, lines: Iterable<string>, touched: ReadonlySet<string>): void {
  const { isGoingOn } = router.work;
  const strayed = strayedLines(router, lines);
  const run = (asBefore: boolean) => {
    for (const each of strayed) each.run(asBefore);
  };
  const costs = () => strayed.map(each => each.cost());
  if (strayed.length > 1 && !isGoingOn) {
    // Each may only stand in another's way because that one stands in its own.
    const now = costs();
    run(true);
    const gains = costs().map((was, i) => gainOf(strayed[i]!, was, now[i]!));
    if (gains.reduce((sum, gain) => sum + gain, 0) >= 0) run(false);
  }
  const turns = isGoingOn ? 1 : MAX_TURNS;
  for (let isMoved = true, turn = 0; isMoved && turn < turns; turn++) {
    isMoved = false;
    for (const each of strayed) {
      const { isBack } = each;
      each.run(false);
      const now = each.cost();
      each.run(true);
      if (gainOf(each, each.cost(), now) >= 0 && (isGoingOn || !yieldTo(router, each, touched))) each.run(false);
      if (isBack !== each.isBack) isMoved = true;
    }
  }
  for (const { line, was, isBack } of strayed) {
    const { route } = router.work.get(line.id)!;
    if (!isBack && route) waysLeft.set(route, was);
  }
}

/** How much is won when a line runs elsewhere than before; below 0 it stays. It never stays where it says something false. */
function gainOf({ hold, slack }: Strayed, was: Cost, now: Cost): number {
  if (was.isFalse > now.isFalse) return Infinity;
  const more = PRICES.crossingMore * Math.max(0, now.crossed - was.crossed);
  return was.price - now.price - hold - more - slack * Math.max(0, was.length - now.length);
}

/** Lets lines that an edit touched make way for one that it didn't, if that costs less than another way of this one. */
function yieldTo(router: LineRouter, each: Strayed, touched: ReadonlySet<string>): boolean {
  const { work, tracks, meetings } = router;
  const { line, was } = each;
  const met = new Set([
    ...tracks.mistakenFor(line),
    ...tracks.runningOver(line),
    ...tracks.strikingAt(line),
    ...meetings.besides(line.id, was),
    ...tracks.falseJoins(line, was).flatMap(join => join.lines.map(course => course.line.id)),
  ]);
  const others = [...met].filter(id => touched.has(id) && isLaid(work.get(id)!) && !work.staysPut(work.get(id)!));
  if (others.length === 0 || others.length > MAX_YIELDING) return false;
  const all = others.map(id => {
    const other = work.get(id)!;
    return { other, way: tracks.wayOf(other), cost: costOf(router, other) };
  });
  const sum = () => all.reduce((sum, { cost }) => sum + cost().price, 0);
  each.run(false);
  const [now, theirs] = [each.cost(), sum()];
  each.run(true);
  for (const { other } of all) {
    const { begin, end } = meetings.opposite(other.id);
    router.put(other, router.route(other, { begin, end }));
  }
  if (gainOf(each, each.cost(), now) + sum() - theirs < 0) return true;
  for (const { other, way } of all) {
    tracks.take(other, way);
    work.put(other.id, other);
  }
  return false;
}

/** What a connector costs a reader where it runs, others and the places that its ends have left included. */
function costOf(router: LineRouter, line: Shape): () => Cost {
  const { tracks, meetings } = router;
  const price = pricesOf(router, line);
  return () => {
    const way = tracks.wayOf(line);
    const joins = tracks.falseJoins(line, way).filter(({ isVague }) => !isVague);
    return {
      price: price(way) + PRICES.mistaken * tracks.runningOver(line).length,
      crossed: tracks.crossed(line, way),
      isFalse: joins.length + meetings.besides(line.id, way).length + Number(tracks.liesOnOthers(line, way)),
      length: routeCost(way) - PRICES.bend * (way.length - 2),
    };
  };
}

function strayedLines(router: LineRouter, lines: Iterable<string>): Strayed[] {
  const { work, tracks, meetings } = router;
  const { before } = work;
  if (!before || isPutInOrder(work)) return [];
  // While something is dragged, lines keep to the sides that they are shown at.
  const mayBeNudged = !work.isGoingOn;
  /** How far a shape was nudged. Another outline, or a point that was moved on it, also takes the line's end along. */
  const nudgeOf = (id: string | undefined): Point | undefined => {
    const [was, now] = [before.shapes[id ?? ''], work.get(id ?? '')];
    if (!was || !now) return was === now ? { x: 0, y: 0 } : undefined;
    const [from, to] = [shapeBounds(before, was), work.bounds(now)];
    const isSame = was === now && !work.changed.has(was.id) && !work.others.has(was.id);
    if (isSame && isSameRect(from, to, 1e-9)) return { x: 0, y: 0 };
    const by = { x: to.x - from.x, y: to.y - from.y };
    return mayBeNudged && isOnlyMoved(was, now) && Math.hypot(by.x, by.y) < NUDGE ? by : undefined;
  };
  /** The same edit ends alike where its lines run already as they are to. */
  const isWayOf = (line: Shape, way: Way) => isEqual(pageRoutePoints(work.page, line), way, 1e-6);
  const strayed: Strayed[] = [];
  for (const id of lines) {
    const [old, line] = [before.shapes[id], work.get(id)!];
    if (!old?.route || old.route === line.route || !line.conn?.dynamic || work.carried.has(id)) continue;
    const [from, to] = [nudgeOf(line.conn.begin?.shape), nudgeOf(line.conn.end?.shape)];
    const [then, now] = [pageRoutePoints(before, old), tracks.wayOf(line)];
    const kept = from && to && stretched(then, from, to);
    const isOpen = kept && tracks.keepsClear(line, kept);
    const mayStay = isOpen || (kept === then && meetsNothingNew(work, line, then));
    // One in whose way something stands now runs beside that, and else as before.
    const was = kept && (mayStay ? kept : tracks.besideWhatStands(line, kept));
    if (!was || (work.changed.has(id) && (was === then || !isWayOf(work.asLeft(id)!, was)))) continue;
    const isStill = was === then;
    // One that went elsewhere and came back is the same as before.
    if (isStill && isEqual(was, now, 1e-9) && !work.changed.has(id)) work.leave(id);
    if (isEqual(was, now, 1e-6) || (was.length > now.length && now.length === 2)) continue;
    const { spread } = meetings.othersOf(line);
    if (spread && comesFrom(was, spread) && !comesFrom(now, spread)) continue;
    const cost = costOf(router, line);
    const comesBack = isEqual(waysLeft.get(old.route), now, 1e-6);
    const each: Strayed = {
      line,
      was,
      now,
      isBack: false,
      hold: comesBack || isAside(was, now) ? LEAST_GAIN : PRICES.untouched,
      slack: comesBack ? 0 : isAside(was, now) ? 1 : SLACK,
      run(asBefore) {
        tracks.take(line, asBefore ? was : now);
        if (!asBefore) work.put(id, line);
        else if (isStill) work.leave(id);
        else router.lay(line, was);
        each.isBack = asBefore;
      },
      cost() {
        const now = cost();
        return each.isBack && was === kept && !isOpen
          ? { ...now, price: now.price - throughCost(router, line, was) }
          : now;
      },
    };
    strayed.push(each);
  }
  return strayed;
}

/** Whether a way reaches its shape along an axis. */
const comesFrom = (way: Way, axis: 'x' | 'y'): boolean => Math.abs(way.at(-1)![axis] - way.at(-2)![axis]) > 1e-6;

/** A way whose ends went along with their shapes, if it still leads there. */
function stretched(way: Way, from: Point, to: Point): Way | null {
  if (!from.x && !from.y && !to.x && !to.y) return way;
  const [begin, end] = [shift(from.x, from.y)(way[0]!), shift(to.x, to.y)(way.at(-1)!)];
  if (way.length > 2) return bentBetween(way, begin, end);
  const isStraight = (['x', 'y'] as const).some(key => Math.abs(begin[key] - end[key]) < 1e-9);
  return isStraight ? [begin, end] : null;
}
