/*
 * Writes dates as text, either by a numeric format code or by a picture string. Both ways refuse
 * an invalid date with an empty text, take the parts of the date from one shared helper, build a
 * table from token to text and replace the tokens of a pattern with it. The parts are read in UTC,
 * so the time zone of the machine can't shift a day or an hour.
 */
import { DAY_NAMES, MONTH_NAMES } from '../../../lib/days.ts';

export { serialUtc as serialToDate } from '../../../core/formula/dates.ts';

/** Format code to its form; every other code is shown as M/D/Y. */
const FORMS = new Map<number, string>([
  [21, 'Weekday, Month DD, Y'],
  [201, 'Weekday, Month DD, Y'],
  [25, 'Month D, Y'],
  [202, 'Month D, Y'],
  [22, 'M/D/yy'],
  [203, 'M/D/yy'],
  [23, 'MM/DD/yy'],
  [24, 'Mon D, Y'],
  [26, 'D/M/yy'],
  [27, 'DD/MM/yy'],
  [28, 'D Mon Y'],
  [29, 'D Month Y'],
  [208, 'D Month Y'],
  [44, 'Y-MM-DD'],
  [204, 'Y-MM-DD'],
  [205, 'D-Mon-yy'],
  [206, 'M.D.Y'],
  [207, 'Mon. D, yy'],
  [209, 'Month yy'],
  [210, 'Mon-yy'],
  [211, 'M/D/Y h:mm AM'],
  [212, 'M/D/Y h:mm:ss AM'],
  [30, 'h:mm:ss AM'],
  [214, 'h:mm:ss AM'],
  [31, 'H:mm'],
  [33, 'H:mm'],
  [215, 'H:mm'],
  [32, 'HH:mm'],
  [34, 'HH:mm'],
  [216, 'HH:mm:ss'],
  [35, 'h:mm AM'],
  [213, 'h:mm AM'],
  [36, 'hh:mm AM'],
]);

const pad2 = (n: number) => String(n).padStart(2, '0');

/** The parts of a date, each as text. */
function partsOf(date: Date) {
  const [hours, minutes, seconds] = [date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds()];
  // Months are numbered from 1 here, while the name list is indexed from 0. On the 12-hour clock 0
  // becomes 12 by the fallback and 13 becomes 1; 2005 gives the short year "05".
  return {
    year: String(date.getUTCFullYear()),
    shortYear: pad2(date.getUTCFullYear() % 100),
    month: date.getUTCMonth() + 1,
    monthName: MONTH_NAMES[date.getUTCMonth()]!,
    day: date.getUTCDate(),
    weekday: DAY_NAMES[date.getUTCDay()]!,
    hours,
    hours12: hours % 12 || 12,
    minutes,
    seconds,
    half: hours < 12 ? 'AM' : 'PM',
  };
}

/** A date in the form of a format code; empty for no date. */
export function dateText(date: Date, format: number): string {
  if (Number.isNaN(date.getTime())) return '';
  const parts = partsOf(date);
  const texts: Record<string, string | number> = {
    Y: parts.year,
    yy: parts.shortYear,
    M: parts.month,
    MM: pad2(parts.month),
    Month: parts.monthName,
    Mon: parts.monthName.slice(0, 3),
    D: parts.day,
    DD: pad2(parts.day),
    Weekday: parts.weekday,
    H: parts.hours,
    HH: pad2(parts.hours),
    h: parts.hours12,
    hh: pad2(parts.hours12),
    mm: pad2(parts.minutes),
    ss: pad2(parts.seconds),
    AM: parts.half,
  };
  // Whole runs of letters are looked up, so "Month" is never taken for an "M". Each word used in
  // FORMS needs a key in the table, or "undefined" would be printed. Code 22 turns 5 March 2024
  // into "3/5/24".
  return (FORMS.get(format) ?? 'M/D/Y').replace(/[A-Za-z]+/g, token => String(texts[token]));
}

/**
 * Alternatives are tried from left to right: quoted stretches first, then longer tokens before
 * their shorter forms. With M ahead of MM, March would come out as "33" instead of "03".
 */
const PICTURE_TOKENS =
  /'([^']*)'|"([^"]*)"|yyyy|yy|MMMM|MMM|MM|M|dddd|ddd|dd|d|HH|H|hh|h|mm|m|ss|s|[tT]{2}|[aA][mM]\/[pP][mM]/g;

/** A date by a format picture such as "d MMMM yyyy"; quoted letters stand for themselves. */
export function datePictureText(date: Date, picture: string): string {
  if (Number.isNaN(date.getTime())) return '';
  const parts = partsOf(date);
  const texts: Record<string, string | number> = {
    yyyy: parts.year,
    yy: parts.shortYear,
    MMMM: parts.monthName,
    MMM: parts.monthName.slice(0, 3),
    MM: pad2(parts.month),
    M: parts.month,
    dddd: parts.weekday,
    ddd: parts.weekday.slice(0, 3),
    dd: pad2(parts.day),
    d: parts.day,
    HH: pad2(parts.hours),
    H: parts.hours,
    hh: pad2(parts.hours12),
    h: parts.hours12,
    mm: pad2(parts.minutes),
    m: parts.minutes,
    ss: pad2(parts.seconds),
    s: parts.seconds,
  };
  // Quoted text wins, even when it is empty, because ?? passes over nothing but null and
  // undefined. Tokens missing from the table are the AM/PM ones. "d 'h' HH" on the 5th at 14:00
  // gives "5 h 14".
  return picture.replace(PICTURE_TOKENS, (token, single?: string, double?: string) =>
    String(single ?? double ?? texts[token] ?? parts.half),
  );
}
