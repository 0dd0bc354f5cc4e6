import { distanceToPolyline } from '../../geometry/polyline.ts';
import { pointsBounds } from '../../geometry/rect.ts';
import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import { isHeld, isLaid } from '../reading/akin.ts';
import { keepBest } from '../reading/judge.ts';
import { areCrossing, legAt, legsOf, ON_LINE, placeOf, sharedBy, type Way } from '../reading/legs.ts';
import { areJoined } from '../reading/seems-joined.ts';
import { keepOffCorners, withLegAt } from './off-corners.ts';

/** Inches between two legs that may change places, and how far apart they may run along. */
const [NEXT, APART] = [0.6, 0.3];
/** So many pairs of legs are tried in all combinations, and so many lines are looked at. */
const [MAX_PAIRS, MAX_LINES] = [4, 60];
const MAX_ROUNDS = 4;
const TURNED_ON = 10;

/** A leg of one line and one of another that run beside each other. */
type Pair = readonly [i: number, j: number];

const isSwappable = (line: Shape): boolean =>
  isLaid(line) && isHeld(line) && line.conn!.begin !== undefined && line.conn!.end !== undefined;

/** How often two ways cross. One that turns on the other would seem to be joined to it, which is worse. */
const crossings = (a: Shape, way: Way, b: Shape, theirs: Way): number => {
  const others = legsOf(b, theirs);
  const crossed = legsOf(a, way).reduce((sum, leg) => sum + others.filter(other => areCrossing(leg, other)).length, 0);
  const turnsOn = (corners: Way, on: Way) => corners.some(p => distanceToPolyline(p, on) < ON_LINE);
  return crossed + (turnsOn(way, theirs) || turnsOn(theirs, way) ? TURNED_ON : 0);
};

/** The legs between the ends of two ways that lie next to each other, each once. */
function pairsOf(a: Shape, way: Way, b: Shape, theirs: Way): Pair[] {
  const taken = new Set<number>();
  const pairs: Pair[] = [];
  for (let i = 1; i < way.length - 2; i++) {
    for (let j = 1; j < theirs.length - 2; j++) {
      const [one, other] = [legAt(a, way, i), legAt(b, theirs, j)];
      if (taken.has(j) || !one || !other || one.isLevel !== other.isLevel) continue;
      if (Math.abs(one.at - other.at) > NEXT || sharedBy(one, other) < -APART) continue;
      taken.add(j);
      pairs.push([i, j]);
      break;
    }
  }
  return pairs.slice(0, MAX_PAIRS);
}

/**
 * Wires between pins that run beside each other and cross change places where they needn't: of a row of pins each was led
 * round the ones before it, whichever way these went on.
 */
export function swapTracks(router: LineRouter, ids: readonly string[]): void {
  const { work, tracks } = router;
  if (!router.isThorough || ids.length > MAX_LINES) return;
  /** Whether a new way turns on a further line, which isn't joined to it. */
  const turnsOnOthers = (line: Shape, way: Way, partner: Shape): boolean =>
    tracks.othersIn(line, pointsBounds(way)).some(other => {
      if (other.id === partner.id) return false;
      const theirs = tracks.wayOf(other);
      if (areJoined(line, way, other, theirs)) return false;
      const isTouched = (p: Point) => distanceToPolyline(p, theirs) < ON_LINE;
      return way.slice(1, -1).some(isTouched) || theirs.slice(1, -1).some(p => distanceToPolyline(p, way) < ON_LINE);
    });

  const swap = (line: Shape, other: Shape): boolean => {
    const [way, theirs] = [tracks.wayOf(line), tracks.wayOf(other)];
    if (crossings(line, way, other, theirs) === 0) return false;
    const pairs = pairsOf(line, way, other, theirs);
    const tries = Array.from({ length: (1 << pairs.length) - 1 }, (_, mask) => () => {
      let ways: readonly [Way | undefined, Way | undefined] = [way, theirs];
      for (const [bit, [i, j]] of pairs.entries()) {
        if (!((mask + 1) & (1 << bit))) continue;
        ways = [
          ways[0] && withLegAt(ways[0], i, placeOf(theirs, j)),
          ways[1] && withLegAt(ways[1], j, placeOf(way, i)),
        ];
      }
      const [a, b] = ways;
      if (!a || !b || crossings(line, a, other, b) >= crossings(line, way, other, theirs)) return false;
      if (turnsOnOthers(line, a, other) || turnsOnOthers(other, b, line)) return false;
      tracks.take(line, a);
      tracks.take(other, b);
      return true;
    });
    return keepBest(router, [line, other], tries);
  };

  // Of several wires each may have to change places with each.
  for (let round = 0, isBetter = true; isBetter && round < MAX_ROUNDS; round++) {
    isBetter = false;
    for (const id of ids) {
      if (!isSwappable(work.get(id)!)) continue;
      const around = tracks.othersIn(work.get(id)!, pointsBounds(tracks.wayOf(work.get(id)!)));
      for (const other of new Set([...around.map(near => near.id), ...ids])) {
        const [line, next] = [work.get(id)!, work.get(other)!];
        if (other === id || !isSwappable(next) || work.staysPut(next)) continue;
        if (swap(line, next)) isBetter = true;
      }
    }
  }
  keepOffCorners(router, ids);
}
