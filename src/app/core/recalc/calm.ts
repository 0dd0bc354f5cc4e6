import { isEqual } from '../equal.ts';
import { isSameRect, pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { isOnlyMoved } from '../model/only-moved.ts';
import { shift } from '../pages/line-points.ts';
import { bentBetween } from '../routing/kept-bends.ts';
import { routeCost } from '../routing/ortho.ts';
import { PRICES } from '../routing/prices.ts';
import type { Point, Shape } from '../types/index.ts';
import { isPutInOrder } from './carried.ts';
import { FAULT_LENGTH, faultsOf } from './faults.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** Inches that the legs of a line may move without its taking another way. */
const ASIDE = 0.25;

const isAside = (was: Way, now: Way): boolean =>
  was.length === now.length && was.every((p, i) => pointDistance(p, now[i]!) < ASIDE);

/** Shapes that move less than this, in inches, are only put right. */
const NUDGE = 0.25;

/**
 * Puts those of some lines back that an edit didn't touch and that run elsewhere now: each gives up its way only for one
 * that is clearly better, or where something has come into it. Others may have made it move and then gone elsewhere
 * themselves. The ways of those whose shapes were nudged are stretched.
 */
export function calm(router: LineRouter, lines: Iterable<string>): void {
  const { work, tracks } = router;
  const { before } = work;
  if (!before) return;
  // While something is dragged, lines keep to the sides that they are shown at.
  const mayBeNudged = !work.isGoingOn && !isPutInOrder(work);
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
  for (const id of lines) {
    const [old, line] = [before.shapes[id], work.get(id)!];
    if (!old?.route || old.route === line.route || !line.conn?.dynamic) continue;
    const [from, to] = [nudgeOf(line.conn.begin?.shape), nudgeOf(line.conn.end?.shape)];
    const [then, now] = [pageRoutePoints(before, old), tracks.wayOf(line)];
    const was = from && to && stretched(then, from, to);
    if (!was || (work.changed.has(id) && (was === then || !isWayOf(work.asLeft(id)!, was)))) continue;
    if (isAside(was, now) || !tracks.keepsClear(line, was)) continue;
    if (was.length > now.length && now.length === 2) continue;
    const faults = faultsOf(router, line);
    const fewer = faults(now) - faults(was);
    const most = routeCost(now) + PRICES.elsewhere;
    if (fewer < 0 || routeCost(was) >= most + FAULT_LENGTH * fewer) continue;
    if (was !== then) {
      router.lay(line, was);
      continue;
    }
    tracks.take(line, was);
    work.leave(id);
  }
}

/** A way whose ends went along with their shapes, if it still leads there. */
function stretched(way: Way, from: Point, to: Point): Way | null {
  if (!from.x && !from.y && !to.x && !to.y) return way;
  const [begin, end] = [shift(from.x, from.y)(way[0]!), shift(to.x, to.y)(way.at(-1)!)];
  if (way.length > 2) return bentBetween(way, begin, end);
  const isStraight = (['x', 'y'] as const).some(key => Math.abs(begin[key] - end[key]) < 1e-9);
  return isStraight ? [begin, end] : null;
}
