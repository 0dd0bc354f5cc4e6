import { PlaceIndex } from '../../core/geometry/place-index.ts';
import { distanceToPolyline } from '../../core/geometry/polyline.ts';
import { inflateRect, lerpPoint, pointDistance, pointsBounds, unitVector } from '../../core/geometry/rect.ts';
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

const placeOf = ({ x, y }: Point) => `${Math.round(x * 1e4)} ${Math.round(y * 1e4)}`;

/** One end of a stretch, and the way from there into it. */
interface End {
  run: number;
  atStart: boolean;
  into: Point;
}

/** The two ends that go on into each other most straightly. */
function straightest(ends: readonly End[]): [End, End] | undefined {
  let best: { pair: [End, End]; turn: number } | undefined;
  ends.forEach((a, i) => {
    for (const b of ends.slice(i + 1)) {
      const turn = a.into.x * b.into.x + a.into.y * b.into.y;
      if (a.run !== b.run && turn < (best?.turn ?? 1 - 1e-9)) best = { pair: [a, b], turn };
    }
  });
  return best?.pair;
}

/** For the start (even numbers) and the end (odd ones) of each stretch the one that goes on there. */
function continuations<T>(runs: readonly WallRun<T>[]): Map<number, End> {
  const meeting = new Map<string, End[]>();
  runs.forEach(({ pts, key }, run) => {
    for (const atStart of [true, false]) {
      const [end, inner] = atStart ? [pts[0]!, pts[1]!] : [pts.at(-1)!, pts.at(-2)!];
      const place = `${placeOf(end)} ${key}`;
      const ends = meeting.get(place) ?? [];
      meeting.set(place, ends);
      ends.push({ run, atStart, into: unitVector({ x: inner.x - end.x, y: inner.y - end.y }) });
    }
  });
  const next = new Map<number, End>();
  for (const ends of meeting.values()) {
    const [a, b] = straightest(ends) ?? [];
    if (!a || !b) continue;
    next.set(numberOf(a), b);
    next.set(numberOf(b), a);
  }
  return next;
}

const numberOf = ({ run, atStart }: Pick<End, 'run' | 'atStart'>) => 2 * run + (atStart ? 0 : 1);

/**
 * Walls that continue each other as one stretch, so that their corners are whole at every angle. Where more than two meet,
 * the straightest go on.
 */
export function joinRuns<T>(runs: readonly WallRun<T>[]): WallRun<T>[] {
  const open = runs.filter(({ closed }) => !closed);
  const next = continuations(open);
  const used = new Set<number>();
  /** Adds to a stretch all that goes on behind one end of it; tells whether that leads back to the first. */
  const extend = (pts: Point[], from: Pick<End, 'run' | 'atStart'>): boolean => {
    for (let end = next.get(numberOf(from)); end; end = next.get(numberOf({ ...end, atStart: !end.atStart }))) {
      if (used.has(end.run)) return true;
      used.add(end.run);
      const more = open[end.run]!.pts;
      pts.push(...(end.atStart ? more : more.toReversed()).slice(1));
    }
    return false;
  };
  const joined = open.flatMap((run, i) => {
    if (used.has(i)) return [];
    used.add(i);
    const pts = [...run.pts];
    if (extend(pts, { run: i, atStart: false })) return { ...run, pts: pts.slice(0, -1), closed: true };
    pts.reverse();
    extend(pts, { run: i, atStart: true });
    return { ...run, pts: pts.reverse() };
  });
  return [...runs.filter(({ closed }) => closed), ...joined];
}

/** Whether the first and the last point of each stretch lie within another one, so that its end can't be seen. */
export function hiddenEnds<T extends { thickness: number }>(runs: readonly WallRun<T>[]): [boolean, boolean][] {
  const bands = runs.map(({ pts, closed, look }, i) => {
    const half = look.thickness / 2;
    return { i, pts: closed ? [...pts, pts[0]!] : pts, closed, half, r: inflateRect(pointsBounds(pts), half) };
  });
  const places = new PlaceIndex(bands);
  const isHidden = (p: Point, own: number) =>
    places.near({ ...p, w: 0, h: 0 }).some(({ i, pts, closed, half }) => {
      // Where two ends meet, both have to fill the corner.
      const isAtEnd = !closed && [pts[0]!, pts.at(-1)!].some(end => pointDistance(p, end) < half);
      return i !== own && !isAtEnd && distanceToPolyline(p, pts) < half - 1e-6;
    });
  return runs.map(({ pts, closed }, i) => (closed ? [false, false] : [isHidden(pts[0]!, i), isHidden(pts.at(-1)!, i)]));
}

/** An open stretch with its hidden ends drawn back, by what a square end adds to them. */
export function drawnBack(pts: readonly Point[], [atStart, atEnd]: [boolean, boolean], by: number): Point[] {
  const back = (end: Point, inner: Point) => lerpPoint(end, inner, Math.min(0.5, by / pointDistance(end, inner)));
  const drawn = [...pts];
  if (atStart) drawn[0] = back(pts[0]!, pts[1]!);
  if (atEnd) drawn[drawn.length - 1] = back(pts.at(-1)!, pts.at(-2)!);
  return drawn;
}
