import type { Point, Rect } from '../../types/index.ts';

/** How deep inside an obstacle a line must run to be blocked: runs along its edge are free. */
const INSIDE = 1e-7;
/** A wider gap between two lines of the grid gets a line in its middle. */
const WIDE_GAP = 0.3;

/** The lines on which a route may run. */
export interface RouteGrid {
  xs: number[];
  ys: number[];
  /**
   * For each point, row by row, a bit for every heading that is closed there: 1 right, 2 left, 4 down, 8 up. The next four
   * bits tell the same of headings close beside what is taken.
   */
  closed: Uint8Array;
}

/** A part of another line on which no route may run; it may cross it. */
export interface Taken {
  isLevel: boolean;
  /** Its place across, and its ends along itself. */
  at: number;
  from: number;
  to: number;
}

/** Inches between two lines that run side by side. */
export const TRACK = 0.1;
/** Lines closer than this part of that distance run on each other to the eye. */
export const CLOSE = 0.9;
/** So many of them away a line no longer runs close beside another one. */
const NEAR = 2;
/** Where the bits begin that tell of lines close beside. */
export const BESIDE = 4;
/** So far beyond the ends of what is taken a route doesn't go on as the other line. */
const BEHIND = 0.06;

/** A grid through two points, the middle between them and the edges of the obstacles; null when it has too many points. */
export function makeGrid(
  a: Point,
  b: Point,
  obstacles: readonly Rect[],
  limit: number,
  taken: readonly Taken[] = [],
  track = TRACK,
): RouteGrid | null {
  const xs = [a.x, b.x, (a.x + b.x) / 2];
  const ys = [a.y, b.y, (a.y + b.y) / 2];
  for (const { x, y, w, h } of obstacles) {
    xs.push(x, x + w);
    ys.push(y, y + h);
  }
  for (const { isLevel, at } of taken) (isLevel ? ys : xs).push(at - track, at + track);
  const isRefined = obstacles.length > 0;
  const columns = gridLines(xs, isRefined);
  const rows = gridLines(ys, isRefined);
  if (columns.length * rows.length > limit) return null;
  const closed = closedHeadings(columns, rows, obstacles);
  for (const part of taken) {
    markAlong(part, track * CLOSE, 0, columns, rows, closed);
    markAlong(part, track * NEAR, BESIDE, columns, rows, closed);
  }
  return { xs: columns, ys: rows, closed };
}

function markAlong(
  { isLevel, at, from, to }: Taken,
  reach: number,
  shift: number,
  xs: readonly number[],
  ys: readonly number[],
  closed: Uint8Array,
) {
  const [along, across, forth, back] = isLevel ? [xs, ys, 1 << shift, 2 << shift] : [ys, xs, 4 << shift, 8 << shift];
  const first = Math.max(0, lineIndex(along, from - BEHIND) - 1);
  const last = Math.min(along.length - 1, lineIndex(along, to + BEHIND));
  for (let k = lineIndex(across, at - reach + 1e-6); k < across.length && across[k]! < at + reach - 1e-6; k++) {
    const point = (i: number) => (isLevel ? k * xs.length + i : i * xs.length + k);
    for (let i = first; i < last; i++) {
      closed[point(i)]! |= forth;
      closed[point(i + 1)]! |= back;
    }
  }
}

/** What `gridLines` sorts into: each search takes two. */
let sorted = new Float64Array(256);

/** Some values in order, each once, and the middles of wide gaps between them. */
function gridLines(values: readonly number[], isRefined: boolean): number[] {
  if (sorted.length < values.length) sorted = new Float64Array(2 * values.length);
  let count = 0;
  // Shapes stand in rows, so that few values differ: putting each in its place is several times faster than sorting all.
  for (const value of values) {
    const at = lineIndex(sorted, value, count);
    if (at < count && sorted[at] === value) continue;
    sorted.copyWithin(at + 1, at, count);
    sorted[at] = value;
    count++;
  }
  const lines: number[] = [];
  for (let i = 0; i < count; i++) {
    const value = sorted[i]!;
    if (isRefined && i > 0 && value - sorted[i - 1]! > WIDE_GAP) lines.push((sorted[i - 1]! + value) / 2);
    lines.push(value);
  }
  return lines;
}

/** The first index whose value is not below the given one. */
export function lineIndex(lines: ArrayLike<number>, value: number, count = lines.length): number {
  let lo = 0;
  let hi = count;
  while (lo < hi) {
    const middle = (lo + hi) >> 1;
    if (lines[middle]! < value) lo = middle + 1;
    else hi = middle;
  }
  return lo;
}

function closedHeadings(xs: readonly number[], ys: readonly number[], obstacles: readonly Rect[]): Uint8Array {
  const width = xs.length;
  const height = ys.length;
  const closed = new Uint8Array(width * height);
  const close = (ix: number, iy: number, headings: number) => {
    if (ix >= 0 && iy >= 0 && ix < width && iy < height) closed[iy * width + ix]! |= headings;
  };
  for (let iy = 0; iy < height; iy++) {
    close(0, iy, 2);
    close(width - 1, iy, 1);
  }
  for (let ix = 0; ix < width; ix++) {
    close(ix, 0, 8);
    close(ix, height - 1, 4);
  }
  for (const { x, y, w, h } of obstacles) {
    // The lines that run inside. Where there is none, the steps across the obstacle are closed all the same.
    const left = lineIndex(xs, x + INSIDE);
    const right = lineIndex(xs, x + w - INSIDE) - 1;
    const top = lineIndex(ys, y + INSIDE);
    const bottom = lineIndex(ys, y + h - INSIDE) - 1;
    for (let iy = top; iy <= bottom; iy++) {
      close(left - 1, iy, 1);
      for (let ix = left; ix <= right; ix++) closed[iy * width + ix] = 15;
      close(right + 1, iy, 2);
    }
    for (let ix = left; ix <= right; ix++) {
      close(ix, top - 1, 4);
      close(ix, bottom + 1, 8);
    }
  }
  return closed;
}
