/**
 * Calendar days, each written as "yyyy-mm-dd". A day has no time zone and no clock: counting days never meets a change
 * to summer time, and the texts sort as the days do.
 */

export const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

export const DAY_NAMES = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'] as const;

/** The first three letters of a month's or weekday's name. */
export const shortName = (name: string): string => name.slice(0, 3);

const MS_PER_DAY = 86_400_000;

const pad = (value: number, length: number) => String(value).padStart(length, '0');

/** The day of a year, a month from 0 and a day from 1; what is out of range rolls over. */
export function dayOf(year: number, month: number, date = 1): string {
  const utc = new Date(0);
  utc.setUTCFullYear(year, month, date);
  return isoDay(utc.getTime() / MS_PER_DAY);
}

/** Whether a text is exactly a day that the calendar has. */
export const isDay = (text: unknown): text is string =>
  typeof text === 'string' && /^\d{4}-\d\d-\d\d$/.test(text) && isoDay(dayNumber(text)) === text;

/** Days since 1970-01-01 of the day that a text begins with; not a number when it begins with none. */
export function dayNumber(text: string): number {
  const [, year, month, date] = /^(\d{4})-(\d\d?)-(\d\d?)(?!\d)/.exec(text) ?? [];
  return year ? new Date(0).setUTCFullYear(+year, +month! - 1, +date!) / MS_PER_DAY : Number.NaN;
}

/** The day that is so many days after 1970-01-01. */
export function isoDay(number: number): string {
  const utc = new Date(Math.round(number) * MS_PER_DAY);
  return `${pad(utc.getUTCFullYear(), 4)}-${pad(utc.getUTCMonth() + 1, 2)}-${pad(utc.getUTCDate(), 2)}`;
}

export const addDays = (day: string, days: number): string => isoDay(dayNumber(day) + days);

export const daysBetween = (from: string, to: string): number => dayNumber(to) - dayNumber(from);

export const earlierDay = (a: string, b: string): string => (a < b ? a : b);
export const laterDay = (a: string, b: string): string => (a > b ? a : b);

export interface DayParts {
  year: number;
  /** 0 January to 11 December. */
  month: number;
  /** 1 to 31. */
  date: number;
  /** 0 Sunday to 6 Saturday. */
  weekday: number;
}

export function dayParts(day: string): DayParts {
  const utc = new Date(dayNumber(day) * MS_PER_DAY);
  return {
    year: utc.getUTCFullYear(),
    month: utc.getUTCMonth(),
    date: utc.getUTCDate(),
    weekday: utc.getUTCDay(),
  };
}

/** The day that the local calendar shows at a moment. */
export const localDay = (moment: Date): string => dayOf(moment.getFullYear(), moment.getMonth(), moment.getDate());

/** The moment at which a day begins here. */
export function dayStart(day: string): Date {
  const { year, month, date } = dayParts(day);
  const moment = new Date(2000, 0, 1);
  moment.setFullYear(year, month, date);
  return moment;
}

let known = { from: 0, until: 0, day: '' };

/** Today on the local calendar. Cheap enough to be asked for every shape. */
export function todayIso(): string {
  const now = Date.now();
  if (now < known.from || now >= known.until) {
    const day = localDay(new Date(now));
    known = { from: now, until: dayStart(addDays(day, 1)).getTime(), day };
  }
  return known.day;
}
