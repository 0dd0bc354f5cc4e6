import { pageRoutePoints } from '../../model/bounds.ts';
import { shapeBounds } from '../../model/frame.ts';
import { isOnlyMoved } from '../../model/only-moved.ts';
import type { ConnEnd, Point, Rect, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isFree } from '../reading/akin.ts';
import { axisAcross, placeOf, type Way } from '../reading/legs.ts';
import { hasSameFigure } from '../redrawn.ts';
import { bentBetween } from '../route/kept-bends.ts';
import { routeCost } from '../route/ortho.ts';
import { axisDir } from '../route/port.ts';
import { faultsOf } from './faults.ts';

/**
 * Lets those of some connectors keep their bends whose shapes moved a little, where they would cross more lines else, or
 * would only turn elsewhere on their way. Gives those that do.
 */
export function keepClear(router: LineRouter, ids: readonly string[]): string[] {
  const { work, tracks } = router;
  return ids.filter(id => {
    const line = work.get(id)!;
    const now = tracks.wayOf(line);
    const bent = bentAsBefore(router, line);
    if (!bent || !tracks.keepsClear(line, bent) || (tracks.hugsOwn(line, bent) && !tracks.hugsOwn(line, now)))
      return false;
    const faults = faultsOf(router, line);
    const fewer = faults(now) - faults(bent);
    const isAsGood = now.length === 4 && bent.length === 4 && Math.abs(routeCost(bent) - routeCost(now)) < 1e-6;
    const kept = fewer > 0 || (fewer === 0 && isAsGood) ? bent : turnedAs(router, line, bent);
    const isKept = kept !== null && faults(kept) <= faults(now);
    if (isKept) router.lay(line, kept);
    return isKept;
  });
}

/** The way of a connector whose ends have gone elsewhere on their sides, which turns where another one does. */
function turnedAs({ tracks }: LineRouter, line: Shape, bent: Way): Way | null {
  const now = tracks.wayOf(line);
  const isAlike = now.length === 4 && bent.length === 4 && axisAcross(now, 1) === axisAcross(bent, 1);
  return isAlike ? tracks.freely(line, now, 1, placeOf(bent, 1) - placeOf(now, 1)) : null;
}

/** The way that a connector had before an edit, between the places where its ends are now. */
function bentAsBefore({ work, tracks }: LineRouter, line: Shape): Way | null {
  const { before } = work;
  const old = before?.shapes[line.id];
  if (!old?.route || old.conn !== line.conn || line.conn!.route !== 'rightAngle') return null;
  const way = pageRoutePoints(before!, old);
  const now = tracks.wayOf(line);
  /** Where a shape was turned or sized, its lines leave it by another way. A pin may also have moved on its own. */
  const placeOf = (glue: ConnEnd | undefined, at: 0 | -1): Point | null => {
    const [place, here] = [way.at(at)!, now.at(at)!];
    const [was, is] = [before!.shapes[glue?.shape ?? ''], work.get(glue?.shape ?? '')];
    if (!was || !is) return here;
    const [from, to] = [shapeBounds(before!, was), work.bounds(is)];
    if (!isSameSize(from, to) || !isSameStance(was, is)) return null;
    if (!isFree(glue)) return looksAs(way, now, at) ? here : null;
    // Another outline is met elsewhere.
    const isAlike = isOnlyMoved(was, is) || hasSameFigure(work.doc, was, is);
    return isAlike ? { x: place.x + to.x - from.x, y: place.y + to.y - from.y } : null;
  };
  const [begin, end] = [placeOf(line.conn!.begin, 0), placeOf(line.conn!.end, -1)];
  return begin && end && bentBetween(way, begin, end);
}

/** Whether two ways leave, or reach, their shapes in the same direction. */
function looksAs(a: Way, b: Way, at: 0 | -1): boolean {
  const [one, other] = [a, b].map(way => {
    const [end, next] = at === 0 ? [way[0]!, way[1]!] : [way.at(-1)!, way.at(-2)!];
    return axisDir({ x: next.x - end.x, y: next.y - end.y });
  });
  return one!.x === other!.x && one!.y === other!.y;
}

const isSameSize = (a: Rect, b: Rect): boolean => Math.abs(a.w - b.w) < 1e-6 && Math.abs(a.h - b.h) < 1e-6;

const isSameStance = (a: Shape, b: Shape): boolean =>
  (a.angle ?? 0) === (b.angle ?? 0) && !a.flipX === !b.flipX && !a.flipY === !b.flipY;
