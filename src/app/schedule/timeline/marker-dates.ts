import { clamp } from '../../core/geometry/rect.ts';
import type { Rect, Shape } from '../../core/types/index.ts';
import type { Period } from '../../generators/business/timeline-scale.ts';
import { addDays, daysBetween, earlierDay, isDay, laterDay } from '../../lib/days.ts';
import { isSame } from '../place-in.ts';
import { timelineDateAt } from './marker-place.ts';
import { type MarkerDates, markerKind, recordOf } from './record.ts';

/** By how many days a period may be moved until it leaves the timeline; one that lies outside may only come back. */
export const daysWithin = ({ start, end }: Period, from: string, to: string, days: number): number =>
  clamp(days, Math.min(0, daysBetween(from, start)), Math.max(0, daysBetween(to, end)));

/**
 * The dates of a marker that was moved or stretched along its timeline; `was` and `now` are its boxes in that of the timeline.
 * What was moved keeps its length, and of what was stretched only the pulled end changes. Nothing when its dates stay.
 */
export function datesFromPlace(timeline: Shape, marker: Shape, was: Rect, now: Rect): MarkerDates | undefined {
  const record = recordOf(timeline);
  const length = timeline.w || 1;
  const dayAt = (x: number) => timelineDateAt(record, x / length);
  const isLeftMoved = !isSame(was.x, now.x);
  const isRightMoved = !isSame(was.x + was.w, now.x + now.w);
  const isMoved = isSame(was.w, now.w) && isLeftMoved;
  /** By how many days it was moved; one from beyond the ends begins where it was put on the timeline. */
  const daysMoved = (from: string, to: string, x: number) => {
    const isBrought = (to < record.start || from > record.end) && x >= 0 && x <= length;
    const span = daysBetween(record.start, record.end);
    const days = isBrought ? daysBetween(from, dayAt(x)) : Math.round(((now.x - was.x) / length) * span);
    return daysWithin(record, from, to, days);
  };
  const { date, start, end } = marker.sol ?? {};
  switch (markerKind(marker)) {
    case 'milestone': {
      if (!isMoved) return undefined;
      const x = now.x + now.w / 2;
      return { date: isDay(date) ? addDays(date, daysMoved(date, date, x)) : dayAt(x) };
    }
    case 'interval': {
      const [from, to] = [dayAt(now.x), dayAt(now.x + now.w)];
      if (!isDay(start) || !isDay(end)) return { start: from, end: to };
      if (isMoved) {
        const by = daysMoved(start, end, now.x);
        return { start: addDays(start, by), end: addDays(end, by) };
      }
      // A short interval is drawn longer than it is: an end that is pulled inwards never moves outwards.
      const first = now.x > was.x ? laterDay(from, start) : from;
      const last = now.x + now.w < was.x + was.w ? earlierDay(to, end) : to;
      if (isLeftMoved && isRightMoved) return { start: from, end: to };
      if (isLeftMoved) return { start: earlierDay(first, end), end };
      return isRightMoved ? { start, end: laterDay(last, start) } : undefined;
    }
    case 'elapsed':
      return isRightMoved && !isMoved ? { date: dayAt(now.x + now.w) } : undefined;
    default:
      return undefined;
  }
}

/** The dates of a marker that was put on a timeline. */
export function datesOnto(timeline: Shape, marker: Shape, { x, w }: Rect): MarkerDates {
  const record = recordOf(timeline);
  const dayAt = (at: number) => timelineDateAt(record, at / (timeline.w || 1));
  switch (markerKind(marker)) {
    case 'milestone':
      return { date: dayAt(x + w / 2) };
    case 'interval':
      return { start: dayAt(x), end: dayAt(x + w) };
    default:
      return {};
  }
}
