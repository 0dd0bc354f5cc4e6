import { dayNumber } from '../lib/days.ts';
import { natural } from '../lib/natural-order.ts';
import type { Pieces } from '../lib/pieces.ts';
import { readDay, readDayColumns } from '../lib/read-days.ts';
import { regionDates } from '../lib/region.ts';
import { type Amount, amountsIn, weightsOf } from './amounts.ts';
import { dataNumber, isAmount } from './fields.ts';
import { areNames } from './number-names.ts';

/** Dates say their year. Without one "Port 1/2" and "Deck 3" would be days, too. */
const HAS_YEAR = /^\d+[-/.\s]+(?:\d+|\p{L}+)[-/.,\s]+\d|\b(?:19|20)\d\d\b/u;

const daysAs = (read: (text: string) => string | undefined) => (text: string) => {
  const day = read(text);
  return day === undefined ? Number.NaN : dayNumber(day);
};

/** A value and what it is compared with, as numbers: as days where the value is a date. NaN is neither. */
export function comparable(value: string, ...others: string[]): number[] {
  const texts = [value, ...others];
  if (!Number.isNaN(dataNumber(value))) return texts.map(dataNumber);
  if (!HAS_YEAR.test(value.trim())) return texts.map(() => Number.NaN);
  const { dayFirst } = regionDates();
  return texts.map(daysAs(text => readDay(text, dayFirst)));
}

/** Whether two texts say the same: the same amount or day, however it is written. Codes such as "007" are no amounts. */
export function isSameValue(a: string, b: string): boolean {
  const [is, other] = comparable(a, b);
  const areAmounts = isAmount(a) && isAmount(b);
  return (areAmounts || Number.isNaN(dataNumber(a))) && is === other;
}

/** What the amounts of a column weigh, such as "3,000 ft" or "2 days"; nothing when some value is none. */
function* amountScale(texts: readonly string[]): Pieces<number[] | undefined> {
  const amounts: Amount[][] = [];
  for (const text of texts) {
    const parts = amountsIn(text);
    if (text.trim() && parts.length === 0) return undefined;
    amounts.push(parts);
    if (amounts.length % 500 === 0) yield;
  }
  return weightsOf(amounts)?.map((weight, i) => (texts[i]!.trim() ? weight : -Infinity));
}

/** The values of a column on one scale, blanks first: by value where all are numbers, amounts or dates. */
function* scaleOf(texts: readonly string[]): Pieces<number[] | undefined> {
  // Room 1.9 comes before 1.10.
  if (areNames(texts)) return undefined;
  const numbers: number[] = [];
  for (const text of texts) {
    const number = text.trim() ? dataNumber(text) : -Infinity;
    if (Number.isNaN(number)) break;
    numbers.push(number);
    if (numbers.length % 500 === 0) yield;
  }
  if (numbers.length === texts.length) return numbers;
  const first = texts.find(text => text.trim())?.trim() ?? '';
  // Most columns are words, and long.
  if (amountsIn(first).length > 0) return yield* amountScale(texts);
  if (!HAS_YEAR.test(first) || !(readDay(first) ?? readDay(first, true))) return undefined;
  const days = readDayColumns([...texts]);
  return days.unread > 0 ? undefined : texts.map(daysAs(days.read)).map(day => (Number.isNaN(day) ? -Infinity : day));
}

/** How the values of a column follow each other, by their places in it: numbers and dates by value, others as texts. */
export function* orderOf(texts: readonly string[]): Pieces<(a: number, b: number) => number> {
  const scale = yield* scaleOf(texts);
  return (a, b) => (scale && scale[a]! - scale[b]!) || natural.compare(texts[a]!, texts[b]!);
}
