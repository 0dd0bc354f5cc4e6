import type { Point, Shape } from '../../types/index.ts';
import type { LineRouter } from '../line-router.ts';
import type { Way } from '../reading/legs.ts';
import { isSamePlace } from '../route/route.ts';

/** Inches that a way may be longer for each fault less. */
export const FAULT_LENGTH = 10;

/**
 * Counts the faults of a connector's ways: lines that it crosses or is taken for, and ends where another would seem to go on
 * as it. Passes ask for these, not for all prices, while the other lines have yet to find better ways: a side that costs much
 * now may soon be free, and lines would jump to and fro while something is dragged.
 */
export function faultsOf({ tracks, meetings }: LineRouter, line: Shape): (way: Way) => number {
  const others = meetings.othersOf(line);
  const taken = [others.begin, [...others.end, ...others.onward]] as const;
  const isTaken = (p: Point, places: readonly Point[]) => Number(places.some(q => isSamePlace(p, q)));
  return way =>
    tracks.faults(line, way) + tracks.crossed(line, way) + isTaken(way[0]!, taken[0]) + isTaken(way.at(-1)!, taken[1]);
}
