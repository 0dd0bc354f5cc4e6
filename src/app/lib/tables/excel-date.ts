import { dayNumber, isDay } from '../days.ts';

const DAY = 86_400_000;
/** The day number of 1970-01-01. */
const EPOCH = 25_569;

const pad = (number: number) => String(number).padStart(2, '0');

/** Day numbers count a 29 February 1900, which never was. */
const LEAP_DAY = 60;

/** A workbook's day number as text: "2024-03-05", with the time when it isn't whole: "2024-03-05 08:30". */
export function excelDate(serial: number): string {
  const isBefore = serial >= 1 && serial < LEAP_DAY;
  const time = new Date(Math.round((serial - EPOCH + (isBefore ? 1 : 0)) * DAY));
  if (Number.isNaN(time.getTime())) return String(serial);
  const text = time.toISOString();
  return Number.isInteger(serial) ? text.slice(0, 10) : text.slice(0, 16).replace('T', ' ');
}

/** A workbook's number for a day, "2024-03-05"; nothing for a text that is none, or lies before that leap day. */
export function excelSerial(day: string): number | undefined {
  const serial = isDay(day) ? dayNumber(day) + EPOCH : 0;
  return serial > LEAP_DAY ? serial : undefined;
}

/** A moment that a workbook holds as text, "2024-03-05T08:30:00", as `excelDate` writes it. */
export function isoMoment(text: string): string {
  const [, day = '', time = ''] = /^(\d{4}-\d\d-\d\d)?T?(\d\d:\d\d)?/.exec(text) ?? [];
  if (!day) return time || text;
  return time && !/T00:00(:00(\.0+)?)?(Z|$)/.test(text) ? `${day} ${time}` : day;
}

/** A part of a day, or several days, as hours and minutes, with seconds where there are some: "08:30". */
export function excelTime(serial: number): string {
  const seconds = Math.round(Math.abs(serial) * (DAY / 1000));
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  if (seconds % 60) parts.push(seconds % 60);
  return (serial < 0 ? '-' : '') + parts.map(pad).join(':');
}

/** What a number format shows of a day number; nothing when it shows a plain number. */
export type DateFormat = 'date' | 'time' | undefined;

/** Formats that have a number in place of a code; some only in East Asian workbooks. */
function builtIn(id: number): DateFormat {
  if ((id >= 18 && id <= 21) || id === 32 || id === 33 || (id >= 45 && id <= 47)) return 'time';
  return (id >= 14 && id <= 22) || (id >= 27 && id <= 36) || (id >= 50 && id <= 58) ? 'date' : undefined;
}

/** Those with a number that show a date, as pictures. */
const PICTURES: Readonly<Record<number, string>> = { 14: 'Short Date', 15: 'd-mmm-yy', 16: 'd-mmm', 17: 'mmm-yy' };

/** How a workbook's format shows a date, as formats of shape data say it; nothing when they can't. */
export function datePicture(id: number, code: string | undefined): string | undefined {
  if (code === undefined) return PICTURES[id];
  if (/^\[\$-(?:x-sysdate|F800)/i.test(code)) return 'Long Date';
  const picture = code
    .replace(/\[[^\]]*\]/g, '')
    .replace(/;.*$/, '')
    .replace(/"([^"]*)"|\\(.)/g, '$1$2')
    .toLowerCase();
  return /^(?:yyyy|yy|m{1,4}|d{1,4}|[-/., ])+$/.test(picture) && /[dmy]/.test(picture) ? picture.trim() : undefined;
}

export function dateFormat(id: number, code: string | undefined): DateFormat {
  if (code === undefined) return builtIn(id);
  const bare = code
    .replace(/"[^"]*"|\\./g, '')
    .replace(/\[(?!h+\]|m+\]|s+\])[^\]]*\]/gi, '')
    .toLowerCase();
  if (!/[dmy]{2}|\bd\b|h:mm/.test(bare)) return builtIn(id);
  return /[dy]/.test(bare) || !/[hs]/.test(bare) ? 'date' : 'time';
}
