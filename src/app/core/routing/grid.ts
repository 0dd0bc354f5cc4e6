import type { Point, Rect } from '../types/index.ts';

/** How deep inside an obstacle a line must run to be blocked: runs along its edge are free. */
const INSIDE = 1e-7;
/** A wider gap between two lines of the grid gets a line in its middle. */
const WIDE_GAP = 0.3;

const POINT = 1;
const STEP_RIGHT = 2;
const STEP_DOWN = 4;

/** The lines on which a route may run, and what obstacles block of them. */
export interface RouteGrid {
  xs: number[];
  ys: number[];
  /** Whether the neighbour of a grid point to the right, left, below or above can't be reached. */
  blocked: (ix: number, iy: number, heading: number) => boolean;
}

/** A grid through two points, the middle between them and the edges of the obstacles; null when it has too many points. */
export function makeGrid(a: Point, b: Point, obstacles: readonly Rect[], limit: number): RouteGrid | null {
  const xs = [a.x, b.x, (a.x + b.x) / 2];
  const ys = [a.y, b.y, (a.y + b.y) / 2];
  for (const { x, y, w, h } of obstacles) {
    xs.push(x, x + w);
    ys.push(y, y + h);
  }
  const isRefined = obstacles.length > 0;
  const columns = gridLines(xs, isRefined);
  const rows = gridLines(ys, isRefined);
  if (columns.length * rows.length > limit) return null;
  return { xs: columns, ys: rows, blocked: blocking(columns, rows, obstacles) };
}

function gridLines(values: number[], isRefined: boolean): number[] {
  values.sort((a, b) => a - b);
  const lines: number[] = [];
  for (const value of values) {
    const last = lines.at(-1);
    if (value === last) continue;
    if (isRefined && last !== undefined && value - last > WIDE_GAP) lines.push((last + value) / 2);
    lines.push(value);
  }
  return lines;
}

/** The first index whose value is not below the given one. */
export function lineIndex(lines: readonly number[], value: number): number {
  let lo = 0;
  let hi = lines.length;
  while (lo < hi) {
    const middle = (lo + hi) >> 1;
    if (lines[middle]! < value) lo = middle + 1;
    else hi = middle;
  }
  return lo;
}

function blocking(xs: readonly number[], ys: readonly number[], obstacles: readonly Rect[]): RouteGrid['blocked'] {
  const width = xs.length;
  const marks = new Uint8Array(width * ys.length);
  for (const { x, y, w, h } of obstacles) {
    // The lines that run inside; a step into or out of the obstacle is blocked too.
    const left = lineIndex(xs, x + INSIDE);
    const right = lineIndex(xs, x + w - INSIDE) - 1;
    const top = lineIndex(ys, y + INSIDE);
    const bottom = lineIndex(ys, y + h - INSIDE) - 1;
    for (let iy = top; iy <= bottom; iy++) {
      if (left > 0) marks[iy * width + left - 1]! |= STEP_RIGHT;
      for (let ix = left; ix <= right; ix++) marks[iy * width + ix]! |= POINT | STEP_RIGHT | STEP_DOWN;
    }
    if (top > 0) for (let ix = left; ix <= right; ix++) marks[(top - 1) * width + ix]! |= STEP_DOWN;
  }
  return (ix, iy, heading) => {
    const at = iy * width + ix;
    switch (heading) {
      case 0:
        return ix + 1 >= width || (marks[at]! & STEP_RIGHT) !== 0 || (marks[at + 1]! & POINT) !== 0;
      case 1:
        return ix === 0 || (marks[at - 1]! & (STEP_RIGHT | POINT)) !== 0;
      case 2:
        return iy + 1 >= ys.length || (marks[at]! & STEP_DOWN) !== 0 || (marks[at + width]! & POINT) !== 0;
      default:
        return iy === 0 || (marks[at - width]! & (STEP_DOWN | POINT)) !== 0;
    }
  };
}
