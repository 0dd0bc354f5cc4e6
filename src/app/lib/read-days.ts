import { dayOf, dayParts, MONTH_NAMES, todayIso } from './days.ts';
import { monthName, regionDates } from './region.ts';

/** What may follow a date: a time of day, and whatever follows that. */
const TIME = String.raw`(?:(?:T|[\s,]+)(?:at\s+)?\d{1,2}(?::\d\d|\s*[ap]\.?m\b).*)?$`;
const YEAR = String.raw`(?:[\s,-]+['’]?(\d{4}|\d{2}))?`;

const YEAR_FIRST = new RegExp(String.raw`^(\d{4})([-/.\s])(\d{1,2})\2(\d{1,2})${TIME}`, 'i');
const NUMBERS = new RegExp(String.raw`^(\d{1,2})([-/.])\s?(\d{1,2})(?:\2\s?(\d{4}|\d{2}))?\.?${TIME}`, 'i');
const MONTH_DAY = new RegExp(String.raw`^(\p{L}{3,})\.?[\s-]+(\d{1,2})(?:st|nd|rd|th)?${YEAR}${TIME}`, 'iu');
const DAY_MONTH = new RegExp(String.raw`^(\d{1,2})(?:st|nd|rd|th|\.)?[\s-]+(\p{L}{3,})\.?${YEAR}${TIME}`, 'iu');
const WEEKDAY = /^\p{L}{2,}\.?,?\s+/u;

/**
 * The day that a text names: "1/5/2027", "2027/01/05", "Jan 5", "5-Jan-27". A weekday before it and a time after it
 * don't count. Two numbers are the month and the day, unless the day comes first, as it always does with dots. A missing
 * year is the given one, or this year.
 */
export function readDay(text: string, dayFirst = false, missingYear?: number): string | undefined {
  const bare = text.trim();
  const read = (part: string) => readBare(part, dayFirst, missingYear ?? dayParts(todayIso()).year);
  return read(bare) ?? (WEEKDAY.test(bare) ? read(bare.replace(WEEKDAY, '')) : undefined);
}

function readBare(text: string, dayFirst: boolean, missingYear: number): string | undefined {
  const known = (year: string | undefined, month: number, date: number) => {
    if (month < 0 || month > 11 || date < 1 || date > 31) return undefined;
    const day = dayOf(year ? +year + (year.length === 2 ? 2000 : 0) : missingYear, month, date);
    // No month has days of the next one: "31.2." is a slip, and not the third of March.
    return dayParts(day).month === month ? day : undefined;
  };
  const iso = YEAR_FIRST.exec(text);
  if (iso) return known(iso[1], +iso[3]! - 1, +iso[4]!);
  const numbers = NUMBERS.exec(text);
  if (numbers) {
    const [, first, separator, second, year] = numbers;
    const monthFirst = () => known(year, +first! - 1, +second!);
    if (separator === '.') return known(year, +second! - 1, +first!) ?? monthFirst();
    return dayFirst ? known(year, +second! - 1, +first!) : monthFirst();
  }
  const [, monthWord, date, year] = MONTH_DAY.exec(text) ?? [];
  if (monthWord && monthOf(monthWord) >= 0) return known(year, monthOf(monthWord), +date!);
  const [, dateFirst, word, lastYear] = DAY_MONTH.exec(text) ?? [];
  return word ? known(lastYear, monthOf(word), +dateFirst!) : undefined;
}

/** Digits alone, as they are typed in haste: 08022027. */
const DIGITS = /^(\d\d)(\d\d)((?:\d\d)?\d\d)$/;

/** The day that somebody typed, as dates are written here; a missing year is the given one, or this year. */
export function typedDay(text: string, missingYear?: number): string | undefined {
  const { order, dayFirst } = regionDates();
  const bare = text.trim();
  const [, first, second, third] = DIGITS.exec(bare) ?? [];
  if (first === undefined) return readDay(bare, dayFirst, missingYear);
  const yearFirst = bare.length === 8 && [bare.slice(0, 4), bare.slice(4, 6), bare.slice(6)].join('-');
  if (order === 'ymd') return readDay(yearFirst || `20${first}-${second}-${third}`);
  return readDay(`${first}/${second}/${third}`, order === 'dmy') ?? (yearFirst ? readDay(yearFirst) : undefined);
}

/** Letters without their accents: "févr" and "fevr" are the same. */
const bareWord = (word: string) =>
  word
    .normalize('NFD')
    .replace(/[^\p{L}]/gu, '')
    .toLowerCase();

/** The month that a word names, in English or as the region calls it. */
function monthOf(word: string): number {
  const english = MONTH_NAMES.findIndex(name => name.slice(0, 3).toLowerCase() === word.slice(0, 3).toLowerCase());
  const bare = bareWord(word);
  const own = MONTH_NAMES.findIndex((_, month) =>
    [monthName(month), monthName(month, 'short')]
      .map(bareWord)
      .some(name => name === bare || (bare.length > 3 && name.startsWith(bare))),
  );
  return own >= 0 ? own : english;
}

export interface DayColumns {
  /** The day that a cell of these columns names. */
  read(cell: string): string | undefined;
  /** How many cells hold something, but no date. */
  unread: number;
}

/**
 * Reads the dates of a table. Give it all cells of its date columns at once: "1/5/2027" alone doesn't tell whether the
 * day or the month comes first, but a "25/1/2027" among the others does. Where none does, it is as the user writes dates.
 */
export function readDayColumns(cells: string[], usual = regionDates().dayFirst): DayColumns {
  const isDay = (group: 1 | 3) => cells.some(cell => Number(numbersOf(cell)?.[group]) > 12);
  const dayFirst = isDay(1) || (usual && !isDay(3));
  const read = (cell: string) => readDay(cell, dayFirst);
  return { read, unread: cells.filter(cell => cell.trim() && !read(cell)).length };
}

const numbersOf = (cell: string) => NUMBERS.exec(cell.trim()) ?? NUMBERS.exec(cell.trim().replace(WEEKDAY, ''));

/** What to tell the user about them. */
export const unreadDates = (count: number): string =>
  count === 1 ? "1 date couldn't be read." : `${count} dates couldn't be read.`;
