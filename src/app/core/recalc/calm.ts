import { isSameRect, pointDistance } from '../geometry/rect.ts';
import { pageRoutePoints } from '../model/bounds.ts';
import { shapeBounds } from '../model/frame.ts';
import { routeCost } from '../routing/ortho.ts';
import { PRICES } from '../routing/prices.ts';
import { FAULT_LENGTH, faultsOf } from './faults.ts';
import type { Way } from './legs.ts';
import type { LineRouter } from './line-router.ts';

/** Inches that the legs of a line may move without its taking another way. */
const ASIDE = 0.25;

const isAside = (was: Way, now: Way): boolean =>
  was.length === now.length && was.every((p, i) => pointDistance(p, now[i]!) < ASIDE);

/**
 * Puts those of some lines back that an edit didn't touch and that run elsewhere now: each gives up its way only for one
 * that is clearly better, or where something has come into it. Others may have made it move and then gone elsewhere
 * themselves.
 */
export function calm(router: LineRouter, lines: Iterable<string>): void {
  const { work, tracks } = router;
  const { before } = work;
  if (!before) return;
  /** Nothing changed about a shape: another outline, or a point that was moved on it, also takes the line's end along. */
  const isAsBefore = (id: string | undefined) => {
    const [was, now] = [before.shapes[id ?? ''], work.get(id ?? '')];
    if (!was || !now) return was === now;
    const isSame = was === now && !work.changed.has(was.id) && !work.others.has(was.id);
    return isSame && isSameRect(shapeBounds(before, was), work.bounds(now), 1e-9);
  };
  for (const id of lines) {
    const [old, line] = [before.shapes[id], work.get(id)!];
    if (!old?.route || old.route === line.route || work.changed.has(id) || !line.conn?.dynamic) continue;
    if (!isAsBefore(line.conn.begin?.shape) || !isAsBefore(line.conn.end?.shape)) continue;
    const [was, now] = [pageRoutePoints(before, old), tracks.wayOf(line)];
    if (isAside(was, now) || !tracks.keepsClear(line, was)) continue;
    const faults = faultsOf(router, line);
    const fewer = faults(now) - faults(was);
    const most = routeCost(now) + PRICES.elsewhere;
    if (fewer < 0 || routeCost(was) >= most + FAULT_LENGTH * fewer) continue;
    tracks.take(line, was);
    work.leave(id);
  }
}
