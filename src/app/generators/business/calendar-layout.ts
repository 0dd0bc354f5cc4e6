import { clamp } from '../../core/geometry/rect.ts';
import { addDays, dayNumber, dayOf, dayParts, daysBetween, todayIso } from '../../lib/days.ts';
import { regionDates } from '../../lib/region.ts';
import { knownDay } from './date-format.ts';

/** What a calendar shape shows; without any of it the current month, week or day. */
export interface CalendarRecord {
  year?: number;
  /** 0 January to 11 December. */
  month?: number;
  /** The weekday that begins a week, 0 Sunday to 6 Saturday; Sunday when absent. */
  weekStart?: number;
  /** The day of a day calendar. */
  date?: string;
  /** The first and last day of a week calendar. */
  start?: string;
  end?: string;
  /** False leaves Saturdays and Sundays unshaded. */
  weekends?: boolean;
  /** False hides the title. */
  title?: boolean;
  /** In place of the title that names the period. */
  titleText?: string;
  /** Shows the phases of the moon in a month calendar. */
  moon?: boolean;
  /** The hours of a day calendar, 8 to 18 when absent. */
  hourFrom?: number;
  hourTo?: number;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    cal?: CalendarRecord;
    /** How many entries the days of a month have no room for. */
    unseen?: Record<string, number>;
  }
}

/** The month that a calendar shows, by its first day. */
export function shownMonth({ year, month }: CalendarRecord) {
  const now = dayParts(todayIso());
  const first = dayOf(
    clamp(Math.trunc(Number(year ?? now.year)) || now.year, 1, 9998),
    Number(month ?? now.month) || 0,
  );
  const parts = dayParts(first);
  const next = dayOf(parts.year, parts.month + 1);
  return { first, year: parts.year, month: parts.month, days: daysBetween(first, next) };
}

/** On which day a new calendar begins its weeks; nothing where that is Sunday. */
export function usualWeek(): Pick<CalendarRecord, 'weekStart'> {
  const weekStart = regionDates().firstWeekday;
  return weekStart ? { weekStart } : {};
}

/** How many days a weekday lies after the beginning of its week. */
export const dayInWeek = (day: string, weekStart = 0): number => (dayParts(day).weekday - weekStart + 7) % 7;

/** The grid of a month calendar of w by h inches; day d stands in the cell lead + d - 1, counted by rows. */
export function monthLayout(cal: CalendarRecord, w: number, h: number) {
  const { first, year, month, days } = shownMonth(cal);
  const { weekStart: ws = 0 } = cal;
  const titleH = cal.title === false ? 0 : Math.min(0.5, 0.1 * h);
  /** The row with the names of the weekdays. */
  const dayH = Math.min(0.3, 0.06 * h);
  const top = titleH + dayH;
  const lead = dayInWeek(first, ws);
  const rows = Math.ceil((lead + days) / 7);
  return { year, month, ws, titleH, dayH, first, days, lead, rows, cw: w / 7, rh: (h - top) / rows, top };
}

const MOST_DAYS = 14;

/** The columns of a week calendar, one for each of its n days. */
export function weekLayout(cal: CalendarRecord, w: number, h: number) {
  const today = todayIso();
  const isKnown = (day?: string): day is string => day !== undefined && !Number.isNaN(dayNumber(day));
  const start = isKnown(cal.start) ? knownDay(cal.start) : addDays(today, -dayInWeek(today, cal.weekStart));
  const n = isKnown(cal.end) ? clamp(daysBetween(start, cal.end) + 1, 1, MOST_DAYS) : 7;
  const titleH = cal.title === false ? 0 : Math.min(0.45, 0.12 * h);
  const dayH = Math.min(0.3, 0.08 * h);
  return { start, n, titleH, dayH, cw: w / n, top: titleH + dayH };
}

/** The hours of a day calendar below its band for the whole day. */
export function dayViewLayout(cal: CalendarRecord, w: number, h: number) {
  const from = clamp(Math.floor(Number(cal.hourFrom ?? 8)) || 0, 0, 23);
  const to = clamp(Math.floor(Number(cal.hourTo ?? 18)) || 0, from + 1, 24);
  const titleH = cal.title === false ? 0 : Math.min(0.45, 0.1 * h);
  const bandH = Math.min(0.3, 0.07 * h);
  const top = titleH + bandH;
  return {
    date: knownDay(cal.date),
    from,
    to,
    titleH,
    bandH,
    /** The column with the hours. */
    timeW: Math.min(0.75, 0.18 * w),
    top,
    hourH: (h - top) / (to - from),
  };
}
