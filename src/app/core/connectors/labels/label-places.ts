import { pointAtFraction, polylineLength } from '../../geometry/polyline.ts';
import { clamp, pointDistance } from '../../geometry/rect.ts';
import type { Point, Rect, Shape } from '../../types/index.ts';

/** Inches between the places on a line that are tried, and how many there are at most. */
const STEP = 0.1;
const MAX_STEPS = 30;
/** Inches between a line and a text that stands beside it. */
const BESIDE = 0.06;
/** Inches that a text leaves free at the ends of its line, and on the line before the end, where the arrowhead is. */
export const [END, HEAD] = [0.05, 0.15];
/** One in the middle of a short line may come closer to the arrowhead. */
export const MIDDLE_HEAD = 0.1;
const HAIR = 0.001;
/** The sine of the angle from which on a line is slanted. */
const SLANTED = 0.05;

/** Where a text stands: its middle lies on a fraction of its line, or beside it. */
export interface Place {
  at: number;
  offset?: Point | undefined;
}

export const placeOf = ({ conn }: Shape): Place => ({ at: conn!.textPos ?? 0.5, offset: conn!.textOffset });

export function boxAt(way: readonly Point[], { at, offset = { x: 0, y: 0 } }: Place, extent: Rect): Rect {
  const { p } = pointAtFraction(way, at);
  return { ...extent, x: extent.x + p.x + offset.x, y: extent.y + p.y + offset.y };
}

/** The places to the right and left of a line that runs down there, or above and below it. */
export function besideLine(way: readonly Point[], at: number, { x, y, w, h }: Rect): Place[] {
  const { dir } = pointAtFraction(way, at);
  const isLevel = Math.abs(dir.x) > Math.abs(dir.y);
  if (Math.min(Math.abs(dir.x), Math.abs(dir.y)) > SLANTED * Math.hypot(dir.x, dir.y)) {
    // A corner of the text is next to a slanted line.
    const length = Math.hypot(dir.x, dir.y);
    const up = { x: dir.y / length, y: -dir.x / length };
    const way = BESIDE + (Math.abs(up.x) * w + Math.abs(up.y) * h) / 2;
    const sides = up.y < 0 ? [way, -way] : [-way, way];
    return sides.map(by => ({ at, offset: { x: by * up.x - x - w / 2, y: by * up.y - y - h / 2 } }));
  }
  const offsets = isLevel
    ? [
        { x: 0, y: -BESIDE - y - h },
        { x: 0, y: BESIDE - y },
      ]
    : [
        { x: BESIDE - x, y: 0 },
        { x: -BESIDE - x - w, y: 0 },
      ];
  return offsets.map(offset => ({ at, offset }));
}

/**
 * Fractions of a line: its middle, then those of its legs and places between, the nearest to the middle first, and
 * those where a text of some extent stands right beside the ends of the line.
 */
export function placesOn(way: readonly Point[], extent: Rect): number[] {
  const length = polylineLength(way);
  if (!(length > 0)) return [0.5];
  const fromMiddle = (a: number, b: number) => Math.abs(a - 0.5) - Math.abs(b - 0.5);
  let passed = 0;
  const legs = way.slice(1).map((p, i) => {
    const leg = pointDistance(way[i]!, p);
    passed += leg;
    return (passed - leg / 2) / length;
  });
  const steps = clamp(Math.round(length / STEP), 4, MAX_STEPS);
  const between = Array.from({ length: steps - 1 }, (_, i) => (i + 1) / steps);
  const room = (at: 0 | 1) => {
    const { dir } = pointAtFraction(way, at);
    return Math.min(extent.w / Math.abs(dir.x || 1e-9), extent.h / Math.abs(dir.y || 1e-9)) / 2;
  };
  const [first, last] = [(room(0) + END + HAIR) / length, 1 - (room(1) + HEAD + HAIR) / length];
  if (first < 0.5) between.push(first);
  if (last > 0.5) between.push(last);
  return [0.5, ...(way.length > 2 && way.length < 8 ? legs.sort(fromMiddle) : []), ...between.sort(fromMiddle)];
}
