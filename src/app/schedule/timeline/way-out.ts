import { TOLERANCE } from '../place-in.ts';
import { areInLine, BAR, type Marks, type Part } from './marker-parts.ts';

/** Markers go further from the bar of their timeline in such steps, in inches. */
export const STEP = 0.05;

/** What a marker takes up on its way from the bar: where that begins, and an inch further. */
export interface WayOut {
  first: readonly Part[];
  further: readonly Part[];
}

/** What it takes up after some steps: all parts move or grow evenly. */
export const partsAfter = ({ first, further }: WayOut, steps: number): Part[] =>
  first.map((part, i) => ({
    ...part,
    bottom: part.bottom + steps * STEP * (further[i]!.bottom - part.bottom),
    top: part.top + steps * STEP * (further[i]!.top - part.top),
  }));

/** The distances at which something that grows by so much an inch is less than some room. */
function within(growth: number, room: number): [from: number, to: number] {
  if (Math.abs(growth) < TOLERANCE) return room > 0 ? [-Infinity, Infinity] : [Infinity, Infinity];
  return growth > 0 ? [-Infinity, room / growth] : [room / growth, Infinity];
}

/**
 * How often lines cross what others have at each step of a way; infinite where texts or bars cover each other, or dates below the
 * timeline.
 */
export function crossingsAlong(
  { first, further }: WayOut,
  others: readonly Part[],
  marks: Marks,
  steps: number,
): Float64Array {
  const counts = new Float64Array(steps);
  for (const [i, part] of first.entries()) {
    const { is, from, to, bottom, top } = part;
    const [sinks, rises] = [bottom - further[i]!.bottom, further[i]!.top - top];
    const add = (other: Pick<Part, 'bottom' | 'top'>, count: number) => {
      const isBelowTop = within(-sinks, other.top - TOLERANCE - bottom);
      const isAboveBottom = within(-rises, top - TOLERANCE - other.bottom);
      const begin = Math.max(isBelowTop[0], isAboveBottom[0]) / STEP;
      const end = Math.min(isBelowTop[1], isAboveBottom[1]) / STEP;
      const last = Math.min(steps - 1, Math.ceil(end - TOLERANCE) - 1);
      for (let step = Math.max(0, Math.floor(begin + TOLERANCE) + 1); step <= last; step++) counts[step]! += count;
    };
    for (const other of others) {
      const areLines = is === 'line' && other.is === 'line';
      if (!areLines && areInLine(part, other)) add(other, is === 'line' || other.is === 'line' ? 1 : Infinity);
    }
    if (is === 'line' || is === 'air') continue;
    for (const mark of marks) if (from < mark.to && mark.from < to) add({ bottom: -mark.depth, top: -BAR }, Infinity);
  }
  return counts;
}
