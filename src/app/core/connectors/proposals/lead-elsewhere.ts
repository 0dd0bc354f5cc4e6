import { isEqual } from '../../equal.ts';
import { pointDistance } from '../../geometry/rect.ts';
import { pipes } from '../../registries/pair-lines.ts';
import type { Point, Shape } from '../../types/index.ts';
import { type LineRouter, runsBeside } from '../line-router.ts';
import { linesBeside } from '../lines-near.ts';
import { isLaid } from '../reading/akin.ts';
import { otherAnswers } from '../reading/answers.ts';
import { keepBest, pricesOf } from '../reading/judge.ts';
import type { Way } from '../reading/legs.ts';
import { routeCost } from '../route/ortho.ts';
import { axisDir } from '../route/port.ts';
import { PRICES } from '../route/prices.ts';

/** Inches that a line runs straight before it turns or ends, at least: there are arrowheads, and smaller steps look like slips. */
const LEAST_LEG = 0.15;

/** Whether a line takes another place at its begin, and at its end. */
const PLACES = [
  [false, false],
  [true, true],
  [true, false],
  [false, true],
] as const;
/** While something is dragged, there is no time to try each end by itself. */
const MAX_DRAGGED = 2;

/**
 * Leads those of some connectors again that cross others, are taken for them or leave where one arrives: the first ones were laid
 * when there was nothing in their way yet. They may also leave their shapes by other sides. What runs straight stays where it
 * only crosses others, and each answer of a decision keeps a side of its own. Those beside lines that have just `moved` may take
 * their places. Gives those that run elsewhere now.
 */
export function leadElsewhere(router: LineRouter, ids: readonly string[], moved: readonly string[] = []): string[] {
  const { work, tracks, meetings, shown } = router;
  const beside = new Set(linesBeside(work, new Set(moved), () => true));
  return [...ids, ...runningOver(router, ids)].filter(id => {
    const line = work.get(id)!;
    const way = tracks.wayOf(line);
    const isCrossing = () => tracks.crossed(line, way) > 0 || meetings.besides(id, way).length > 0;
    const isMistaken = tracks.faults(line, way) > 0;
    if (way.length < 3 || !(isMistaken || isCrossing())) {
      const mayImprove = isMistaken || (moved.length > 0 && runsBeside(line)) || (way.length > 2 && beside.has(id));
      return mayImprove && keepBest(router, [line], otherWays(router, line).slice(0, 1));
    }
    if (shown.isResting(id, 'elsewhere')) return false;
    if (keepBest(router, [line], otherWays(router, line)) || takeTurns(router, line, ids)) return true;
    shown.rest(id, 'elsewhere');
    return false;
  });
}

/** The other connectors that run over the arrowheads, crow's feet and the like of some lines, and can make way. */
function runningOver({ work, tracks, isThorough }: LineRouter, ids: readonly string[]): string[] {
  const over = new Set(isThorough ? ids.flatMap(id => tracks.runningOver(work.get(id)!)) : []);
  return [...over].filter(id => !ids.includes(id) && isLaid(work.get(id)!) && !work.staysPut(work.get(id)!));
}

/** Lets a line look for another way, from the same places and from others. */
function otherWays(router: LineRouter, line: Shape): (() => boolean)[] {
  const { work, tracks, meetings } = router;
  const way = tracks.wayOf(line);
  // Rather close by a valve than out of the end at which another one comes in.
  const isPipe = pipes.has(line.master ?? '');
  const price = pricesOf(router, line)(way);
  const answered = otherAnswers(work, line).length > 0 ? endsBeside(router, line) : [];
  const { begin, end } = meetings.opposite(line.id);
  const isWorth = (other: Way) => routeCost(other) + PRICES.crossing * tracks.crossed(line, other) < price;
  return PLACES.slice(0, work.isGoingOn ? MAX_DRAGGED : undefined).map(([atBegin, atEnd]) => () => {
    const taken = {
      begin: [...begin, ...answered.map(({ p }) => p), ...(atBegin ? [way[0]!] : [])],
      end: atEnd ? [...end, way.at(-1)!] : end,
    };
    if (!router.route(line, taken, isWorth)) return false;
    const found = tracks.wayOf(line);
    const hasRoom = isPipe || found.slice(1).every((p, i) => pointDistance(found[i]!, p) >= LEAST_LEG);
    return hasRoom && !answered.some(({ side }) => isEqual(side, sideOf(found)));
  });
}

/** The direction in which a way leaves. */
const sideOf = ([from, next]: Way): Point => axisDir({ x: next!.x - from!.x, y: next!.y - from!.y });

/** Where other lines leave or reach the shape at which a line begins. */
function endsBeside({ work, tracks }: LineRouter, line: Shape): { p: Point; side: Point }[] {
  const from = line.conn!.begin!.shape;
  return (work.index.glued.get(from) ?? []).flatMap(id => {
    const other = work.get(id);
    if (!other?.conn || id === line.id) return [];
    const way = tracks.wayOf(other);
    const ways = [other.conn.begin?.shape === from ? way : [], other.conn.end?.shape === from ? way.toReversed() : []];
    return ways.flatMap(way => (way.length > 1 ? { p: way[0]!, side: sideOf(way) } : []));
  });
}

/**
 * Where a line crosses another one at a shape of both, that one may have taken the better place there: this one is led first
 * then, if that is better for the two.
 */
function takeTurns(router: LineRouter, line: Shape, ids: readonly string[]): boolean {
  const { work, tracks } = router;
  if (work.isGoingOn) return false;
  const ends = ({ conn }: Shape) => [conn!.begin?.shape, conn!.end?.shape].flatMap(id => id ?? []);
  return [...tracks.crossedLines(line)].some(id => {
    const other = work.get(id)!;
    if (!ids.includes(id) || !isLaid(other) || !ends(other).some(shape => ends(line).includes(shape))) return false;
    const first = () => {
      tracks.release(other);
      return [line, other].every(each => router.route(each) !== null);
    };
    return keepBest(router, [line, other], [first]);
  });
}
