import { parsePath, pathBounds } from '../core/geometry/path.ts';
import { clamp } from '../core/geometry/rect.ts';
import type { Point, Rect, Segments } from '../core/types/index.ts';
import type { PatternTile } from './pattern-tiles.ts';
import { round5 } from './round.ts';

/** Lines of one width, in tile units. */
export interface HatchLines {
  d: string;
  w: number;
  /** Lengths of the dashes and of the gaps between them. */
  dashes?: [number, number];
}

/** Lines of one kind over an area at most, for areas of senseless size. */
const MOST = 20_000;

interface Stroke {
  from: Point;
  to: Point;
  w: number;
}

/**
 * What the repeated tile shows over an area, as lines from side to side. Browsers print a pattern as a coarse picture, but
 * lines as lines.
 */
export function hatchLines({ size, body }: PatternTile, area: Rect): HatchLines[] {
  const found = new Map<string, HatchLines>();
  for (const { d, w = 1, fill } of body) {
    const segs = parsePath(d);
    for (const stroke of fill ? boxes(segs) : strokes(segs, w)) {
      const lines = linesAlong(stroke, size, area);
      found.set(JSON.stringify(lines), lines);
    }
  }
  return [...found.values()].filter(lines => lines.d);
}

const strokes = (segs: Segments, w: number): Stroke[] =>
  segs.flatMap((seg, i) => {
    const before = segs[i - 1];
    if (seg[0] !== 1 || !before || before[0] > 1) return [];
    return [{ from: { x: before[1]!, y: before[2]! }, to: { x: seg[1], y: seg[2] }, w }];
  });

/** Filled boxes as strokes along their middle. */
function boxes(segs: Segments): Stroke[] {
  const starts = segs.flatMap((seg, i) => (seg[0] === 0 ? [i] : []));
  return starts.flatMap((start, i) => {
    const box = pathBounds(segs.slice(start, starts[i + 1]));
    if (!box) return [];
    const y = box.y + box.h / 2;
    return [{ from: { x: box.x, y }, to: { x: box.x + box.w, y }, w: box.h }];
  });
}

/** The lines on which a stroke lies in all tiles: across, down, or at half a right angle. */
function linesAlong({ from, to, w }: Stroke, size: number, { x, y, w: across, h: down }: Rect): HatchLines {
  const [right, bottom] = [x + across, y + down];
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  /** Every place that repeats `at` from one place to another. */
  const repeated = (at: number, first: number, last: number): number[] => {
    const start = Math.ceil((first - w - at) / size);
    return Array.from(
      { length: clamp(Math.floor((last + w - at) / size) - start + 1, 0, MOST) },
      (_, i) => at + (start + i) * size,
    );
  };
  const length = Math.max(Math.abs(dx), Math.abs(dy));
  const dashes: HatchLines['dashes'] = length < size && !(dx && dy) ? [length, size - length] : undefined;
  /** Where a dashed line has to begin for its dashes to be in their places. */
  const begin = (dash: number, side: number) => dash + Math.floor((side - dash) / size) * size;
  const line = (...points: number[]) =>
    `M${points.slice(0, 2).map(round5).join(' ')}L${points.slice(2).map(round5).join(' ')}`;
  let d: string[];
  if (dy === 0) d = repeated(from.y, y, bottom).map(at => line(begin(Math.min(from.x, to.x), x), at, right, at));
  else if (dx === 0) d = repeated(from.x, x, right).map(at => line(at, begin(Math.min(from.y, to.y), y), at, bottom));
  else if (dx * dy < 0)
    d = repeated(from.x + from.y, x + y, right + bottom).map(sum => {
      const [start, end] = [Math.max(x, sum - bottom) - w, Math.min(right, sum - y) + w];
      return line(start, sum - start, end, sum - end);
    });
  else
    d = repeated(from.x - from.y, x - bottom, right - y).map(gap => {
      const [start, end] = [Math.max(x, gap + y) - w, Math.min(right, gap + bottom) + w];
      return line(start, start - gap, end, end - gap);
    });
  return { d: d.join(''), w, ...(dashes && { dashes }) };
}
