import { clamp } from '../../core/geometry/rect.ts';
import type { FillGradient } from '../../core/types/index.ts';

/** How far along a gradient a point of a box lies: 0 at the first stop, 1 at the last. */
export type Course = (x: number, y: number) => number;

type Focus = NonNullable<FillGradient['focus']>;

/** Where gradients of shapes can have their middle, in fractions of the box. */
const FOCUS: readonly (readonly [Focus, number, number])[] = [
  ['center', 0.5, 0.5],
  ['tl', 0, 0],
  ['tr', 1, 0],
  ['bl', 0, 1],
  ['br', 1, 1],
];
/** How far each kind reaches from the middle of the box, and from a corner. */
const REACH = [
  ['path', 0.52, 1.05],
  ['radial', 0.6, 1.15],
  ['rect', 0.75, 1.2],
] as const;

/** A straight course: its value in the middle of the box, and how much it grows from side to side. */
export interface Straight {
  middle: number;
  across: number;
  down: number;
}

export interface Round {
  kind: 'path' | 'radial' | 'rect';
  focus: Focus;
  /** Where a place on the old course lies on this one. */
  place: (at: number) => number;
}

const SIDE = 12;
const GRID = Array.from({ length: SIDE * SIDE }, (_, i) => ({
  x: ((i % SIDE) + 0.5) / SIDE,
  y: (Math.floor(i / SIDE) + 0.5) / SIDE,
}));

const mean = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length;

/** The mean of products of what two lists have more than their means. */
function shared(a: readonly number[], b: readonly number[]): number {
  const [meanA, meanB] = [mean(a), mean(b)];
  return mean(a.map((value, i) => (value - meanA) * (b[i]! - meanB)));
}

/** How much of its way each round gradient has gone at the places of the grid. */
const ROUND = FOCUS.flatMap(([focus, fx, fy]) =>
  REACH.map(([kind, centred, cornered]) => {
    const reach = focus === 'center' ? centred : cornered;
    return { focus, kind, gone: GRID.map(({ x, y }) => Math.min(1, Math.hypot(x - fx, y - fy) / reach)) };
  }),
);

/** Where the old gradient may end on the way of a new one that begins with it. */
const ENDS = Array.from({ length: 14 }, (_, i) => 0.1 * 1.25 ** i);

/** The gradient of shapes, straight or round, that looks most like a course; nothing where that shows one colour. */
export function nearestGradient(course: Course): Straight | Round | undefined {
  const all = GRID.map(({ x, y }) => course(x, y));
  const seen = [...all.keys()].filter(i => all[i]! >= 0 && all[i]! <= 1);
  if (seen.length < 3) return undefined;
  const values = seen.map(i => all[i]!);
  let best: Straight | Round | undefined;
  let least = Infinity;
  const offer = (is: Straight | Round, at: (i: number) => number, more = 0) => {
    const off = more + mean(all.map((value, i) => Math.abs(clamp(value, 0, 1) - clamp(at(i), 0, 1))));
    if (off < least) [best, least] = [is, off];
  };

  for (const { focus, kind, gone } of ROUND) {
    const places = seen.map(i => gone[i]!);
    const fitted = shared(places, values) / shared(places, places);
    const ways = [[mean(values) - fitted * mean(places), fitted], ...ENDS.map(end => [0, 1 / end])];
    for (const [start = 0, slope = 0] of ways) {
      if (!(slope > 0)) continue;
      const place = (at: number) => (at - start) / slope;
      // Of those that look the same the one is taken that ends where the old one does.
      offer({ kind, focus, place }, i => start + slope * gone[i]!, Math.abs(place(1) - 1) / 1000);
    }
  }

  const [xs, ys] = [seen.map(i => GRID[i]!.x), seen.map(i => GRID[i]!.y)];
  const [xx, yy, xy] = [shared(xs, xs), shared(ys, ys), shared(xs, ys)];
  const [xv, yv] = [shared(xs, values), shared(ys, values)];
  const size = xx * yy - xy * xy;
  const [across, down] = [(xv * yy - yv * xy) / size, (yv * xx - xv * xy) / size];
  const middle = mean(values) + across * (0.5 - mean(xs)) + down * (0.5 - mean(ys));
  if (size > 0) {
    offer({ middle, across, down }, i => middle + across * (GRID[i]!.x - 0.5) + down * (GRID[i]!.y - 0.5));
  }
  return best;
}
