import type { Point } from '../../core/types/index.ts';

/** A stretch of wall with one thickness and colour throughout. */
export interface WallRun<T> {
  pts: Point[];
  closed: boolean;
  /** What it is drawn with. */
  look: T;
  /** Equal for looks that may be drawn in one stroke. */
  key: string;
}

const placeOf = ({ x, y }: Point, key: string) => `${Math.round(x * 1e4)} ${Math.round(y * 1e4)} ${key}`;

/**
 * Walls that continue each other as one stretch, so that their corners are whole at every angle. Where more than two meet,
 * they stay apart.
 */
export function joinRuns<T>(runs: readonly WallRun<T>[]): WallRun<T>[] {
  const open = runs.filter(({ closed }) => !closed);
  const meeting = new Map<string, WallRun<T>[]>();
  for (const run of open) {
    for (const end of [run.pts[0]!, run.pts.at(-1)!]) {
      const place = placeOf(end, run.key);
      meeting.set(place, [...(meeting.get(place) ?? []), run]);
    }
  }
  const used = new Set<WallRun<T>>();
  /** Adds to the end of a stretch all that goes on there. */
  const extend = (pts: Point[], key: string) => {
    for (;;) {
      const place = placeOf(pts.at(-1)!, key);
      const there = meeting.get(place)!;
      const next = there.length === 2 ? there.find(run => !used.has(run)) : undefined;
      if (!next) return;
      used.add(next);
      const isForward = placeOf(next.pts[0]!, key) === place;
      pts.push(...(isForward ? next.pts : next.pts.toReversed()).slice(1));
    }
  };
  const joined = open.flatMap(run => {
    if (used.has(run)) return [];
    used.add(run);
    const pts = [...run.pts];
    extend(pts, run.key);
    pts.reverse();
    extend(pts, run.key);
    pts.reverse();
    const isRound =
      pts.length > 3 &&
      placeOf(pts[0]!, run.key) === placeOf(pts.at(-1)!, run.key) &&
      meeting.get(placeOf(pts[0]!, run.key))!.length === 2;
    return { ...run, pts: isRound ? pts.slice(0, -1) : pts, closed: isRound };
  });
  return [...runs.filter(({ closed }) => closed), ...joined];
}
