import { DAY_NAMES, MONTH_NAMES } from '../../lib/days.ts';

/**
 * Date serials: days since 1899-12-30 00:00, the fraction being the time of day. They stand for what a clock on the
 * wall shows, without a time zone, so the arithmetic below works in UTC and never meets a daylight saving gap.
 */

const DAY = 86_400_000;
const EPOCH = Date.UTC(1899, 11, 30);

/** The serial of a date-time's local calendar fields; milliseconds are dropped. */
export function dateSerial(date: Date): number {
  return serialOf(
    date.getFullYear(),
    date.getMonth(),
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
  );
}

/** The date-time whose local calendar fields the serial stands for. */
export function serialDate(serial: number): Date {
  const utc = serialUtc(serial);
  const local = new Date(2000, 0, 1, utc.getUTCHours(), utc.getUTCMinutes(), utc.getUTCSeconds());
  local.setFullYear(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate());
  local.setMilliseconds(utc.getUTCMilliseconds());
  return local;
}

/** The serial's calendar fields as the UTC fields of a date-time, exact whatever the local time zone. */
export function serialUtc(serial: number): Date {
  return new Date(EPOCH + Math.round(serial * DAY));
}

function serialOf(year: number, month: number, day: number, hours = 0, minutes = 0, seconds = 0): number {
  const utc = new Date(Date.UTC(2000, 0, 1, hours, minutes, seconds));
  utc.setUTCFullYear(year, month, day);
  return (utc.getTime() - EPOCH) / DAY;
}

/** The serial of a calendar date; months from 1, and what is out of range rolls over. */
export function calendarSerial(year: number, month: number, day: number): number {
  const y = Math.trunc(year);
  return serialOf(y >= 0 && y <= 99 ? 1900 + y : y, Math.trunc(month) - 1, Math.trunc(day));
}

const CLOCK = String.raw`(\d{1,2}):(\d{2})(?::(\d{2})(?:\.\d+)?)?(?:\s*([ap])\.?m\.?)?`;
const YEAR_FIRST = new RegExp(String.raw`^(\d{4})([-/])(\d{1,2})\2(\d{1,2})(?:(?:\s+|T)${CLOCK})?$`, 'i');
const MONTH_FIRST = new RegExp(String.raw`^(\d{1,2})([-/])(\d{1,2})\2(\d{2}|\d{4})(?:,?\s+${CLOCK})?$`, 'i');
const TIME_ONLY = new RegExp(`^${CLOCK}$`, 'i');
const MONTH_WORD = new RegExp(
  `(?:^|[^a-z])(?:${MONTH_NAMES.map(name => `${name}|${name.slice(0, 3)}`).join('|')}|sept)(?:[^a-z]|$)`,
  'i',
);

/**
 * The serial of a written date, date-time or time of day; nothing when the text is none. Dates of numbers stand year
 * first or month first; dates with the month's name and times with a zone go through the platform's parser.
 */
export function parseDateText(text: string): number | undefined {
  const body = text.trim();
  let found = YEAR_FIRST.exec(body);
  if (found) return written(+found[1]!, +found[3]!, +found[4]!, found.slice(5));
  found = MONTH_FIRST.exec(body);
  if (found) {
    const year = +found[4]!;
    const century = found[4]!.length > 2 ? 0 : year < 50 ? 2000 : 1900;
    return written(century + year, +found[1]!, +found[3]!, found.slice(5));
  }
  found = TIME_ONLY.exec(body);
  if (found) return written(1899, 12, 30, found.slice(1));

  const withZone = /^\d{4}-\d{2}-\d{2}T.*(?:Z|[+-]\d{2}:?\d{2})$/i.test(body);
  const withMonth = MONTH_WORD.test(body) && /\d\D+\d/.test(body);
  if (!withZone && !withMonth) return undefined;
  const date = new Date(body);
  return Number.isNaN(date.getTime()) ? undefined : dateSerial(date);
}

/** A serial from written fields, or nothing when the calendar or the clock has no such moment. */
function written(year: number, month: number, day: number, clock: (string | undefined)[]): number | undefined {
  const [h = '0', m = '0', s = '0', half] = clock;
  let hours = +h;
  if (half) {
    if (hours < 1 || hours > 12) return undefined;
    hours = (hours % 12) + (half.toLowerCase() === 'p' ? 12 : 0);
  }
  if (month < 1 || month > 12 || day < 1 || hours > 23 || +m > 59 || +s > 59) return undefined;
  const serial = serialOf(year, month - 1, day, hours, +m, +s);
  return serialUtc(serial).getUTCMonth() === month - 1 ? serial : undefined;
}

const CODES = /yyyy|yy|mmmm|mmm|mm|m|dddd|ddd|dd|d|hh|h|nn|n|ss|s|am\/pm/gi;

/** A serial as text: "General Date", "Long Date", "Short Date" or a picture such as "yyyy-mm-dd hh:nn". */
export function formatDate(serial: number, format: string): string {
  const date = serialUtc(serial);
  if (Number.isNaN(date.getTime())) return '#VALUE!';
  const year = String(date.getUTCFullYear());
  const month = date.getUTCMonth();
  const day = date.getUTCDate();
  const hours = date.getUTCHours();
  const minutes = date.getUTCMinutes();
  const seconds = date.getUTCSeconds();
  const twelve = hours % 12 || 12;
  const half = hours < 12 ? 'AM' : 'PM';
  const two = (n: number) => String(n).padStart(2, '0');

  const short = `${month + 1}/${day}/${year}`;
  switch (format.trim().toLowerCase()) {
    case 'general date':
      return hours || minutes ? `${short} ${twelve}:${two(minutes)} ${half}` : short;
    case 'long date':
      return `${DAY_NAMES[date.getUTCDay()]}, ${MONTH_NAMES[month]} ${day}, ${year}`;
    case 'short date':
      return short;
  }

  const hour = /am\/pm/i.test(format) ? twelve : hours;
  const parts: Record<string, () => string> = {
    yyyy: () => year,
    yy: () => year.slice(-2),
    mmmm: () => MONTH_NAMES[month]!,
    mmm: () => MONTH_NAMES[month]!.slice(0, 3),
    mm: () => two(month + 1),
    m: () => String(month + 1),
    dddd: () => DAY_NAMES[date.getUTCDay()]!,
    ddd: () => DAY_NAMES[date.getUTCDay()]!.slice(0, 3),
    dd: () => two(day),
    d: () => String(day),
    hh: () => two(hour),
    h: () => String(hour),
    nn: () => two(minutes),
    n: () => String(minutes),
    ss: () => two(seconds),
    s: () => String(seconds),
    'am/pm': () => half,
  };
  return format.replace(CODES, code => parts[code.toLowerCase()]!());
}
