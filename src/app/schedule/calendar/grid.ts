import { pointInRect } from '../../core/geometry/rect.ts';
import { intoBox } from '../../core/model/frame.ts';
import { takesPart } from '../../core/model/layers.ts';
import type { Page, Point, Rect, Shape } from '../../core/types/index.ts';
import {
  type CalendarRecord,
  dayViewLayout,
  monthLayout,
  weekLayout,
} from '../../generators/business/calendar-layout.ts';
import { addDays, daysBetween } from '../../lib/days.ts';
import { clockText } from './clock.ts';
import { type CalendarKind, calendarOf, calendarParts, calKind, takesEntries } from './record.ts';

/** The days that a calendar shows one by one. */
export function calendarDates(cal: CalendarRecord, kind: CalendarKind, w: number, h: number): string[] {
  const daysFrom = (first: string, count: number) => Array.from({ length: count }, (_, i) => addDays(first, i));
  switch (kind) {
    case 'month': {
      const { first, days } = monthLayout(cal, w, h);
      return daysFrom(first, days);
    }
    case 'week': {
      const { start, n } = weekLayout(cal, w, h);
      return daysFrom(start, n);
    }
    case 'day':
      return [dayViewLayout(cal, w, h).date];
    default:
      return [];
  }
}

/** The cell of a day in a month calendar; null in another month. */
export function monthCell(
  cal: CalendarRecord,
  w: number,
  h: number,
  date: string,
): (Rect & { row: number; col: number }) | null {
  const { first, days, lead, cw, rh, top } = monthLayout(cal, w, h);
  const day = daysBetween(first, date);
  if (!(day >= 0 && day < days)) return null;
  const [row, col] = [Math.floor((lead + day) / 7), (lead + day) % 7];
  return { x: col * cw, y: top + row * rh, w: cw, h: rh, row, col };
}

/** A day and, where a calendar has hours, a time. */
export interface CalendarPlace {
  date: string;
  from?: string;
}

/** Appointments begin at quarters of an hour. */
const STEP = 15;

/** What a calendar has at a point of its own box. */
export function calendarPointDate(
  cal: CalendarRecord,
  kind: CalendarKind,
  w: number,
  h: number,
  { x, y }: Point,
): CalendarPlace | undefined {
  if (kind === 'month') {
    const { first, days, lead, rows, cw, rh, top } = monthLayout(cal, w, h);
    const [col, row] = [Math.floor(x / cw), Math.floor((y - top) / rh)];
    const day = row * 7 + col - lead;
    if (col < 0 || col > 6 || row < 0 || row >= rows || day < 0 || day >= days) return undefined;
    return { date: addDays(first, day) };
  }
  if (kind === 'week') {
    const { start, n, cw, titleH } = weekLayout(cal, w, h);
    const col = Math.floor(x / cw);
    return col < 0 || col >= n || y < titleH ? undefined : { date: addDays(start, col) };
  }
  if (kind !== 'day') return undefined;
  const { date, from, to, top, hourH } = dayViewLayout(cal, w, h);
  if (y < top) return { date };
  const minute = from * 60 + Math.round((((y - top) / hourH) * 60) / STEP) * STEP;
  return { date, from: clockText(Math.min(Math.max(minute, from * 60), to * 60 - STEP)) };
}

/** How wide a day is in a calendar. */
export function dayWidth(calendar: Shape): number {
  const { w, h } = calendar;
  const kind = calKind(calendar);
  if (kind === 'month') return monthLayout(calendarOf(calendar), w, h).cw;
  return kind === 'week' ? weekLayout(calendarOf(calendar), w, h).cw : w;
}

/** The quarter of an hour nearest to a height in the box of a day calendar, in minutes since midnight. */
export function minuteAt({ sol, w, h }: Shape, y: number): number {
  const { from, top, hourH } = dayViewLayout(sol?.cal ?? {}, w, h);
  return from * 60 + Math.round((((y - top) / hourH) * 60) / STEP) * STEP;
}

/** What a calendar of a page has at a page point. */
export function placeInCalendar(page: Page, calendar: Shape, point: Point): CalendarPlace | undefined {
  const { w, h } = calendar;
  return calendarPointDate(calendarOf(calendar), calKind(calendar)!, w, h, intoBox(page, calendar, point));
}

/** The frontmost day, week or month calendar at a point of a plain page. */
export function calendarAt(page: Page, point: Point, skip?: string): Shape | undefined {
  const id = calendarParts(page).findLast(id => {
    const shape = page.shapes[id]!;
    if (id === skip || !takesEntries(shape) || !takesPart(page, shape)) return false;
    return pointInRect({ x: 0, y: 0, w: shape.w, h: shape.h }, intoBox(page, shape, point));
  });
  return id === undefined ? undefined : page.shapes[id];
}
