import type { ReportDef } from '../../core/types/index.ts';
import { readNumber } from '../../lib/read-number.ts';
import { rounded } from '../../lib/round.ts';
import { decimalsOf, lengthText, type ReportValue } from './value.ts';

export const CAPTIONS = { count: 'Count', sum: 'Total', avg: 'Average', min: 'Minimum', max: 'Maximum' } as const;

/** Units of time by what people write for them, with their hours at work. */
const TIMES: readonly (readonly [written: RegExp, unit: string, hours: number])[] = [
  [/^(mins?|minutes?)$/i, 'min', 1 / 60],
  [/^(h|hrs?|hours?)$/i, 'h', 1],
  [/^(d|days?)$/i, 'days', 8],
  [/^(w|wks?|weeks?)$/i, 'weeks', 40],
  [/^(mo|mons?|months?)$/i, 'months', 160],
  [/^(y|yrs?|years?)$/i, 'years', 1920],
];

interface Amount {
  number: number;
  unit: string;
  /** What it weighs against others; nothing when only amounts of the same unit can be compared. */
  hours?: number;
}

const AMOUNT = /([+-]?\d[\d.,]*)\s*(\p{L}[\p{L}²³/]*)/gu;

/** The amounts that a text consists of: "2 days 4 h", "12 kg", "7"; none for any other text. */
function amountsOf({ text, number }: ReportValue): Amount[] {
  if (!Number.isNaN(number)) return [{ number, unit: '' }];
  if (/[^\s,;.]/.test(text.replace(AMOUNT, ''))) return [];
  return [...text.matchAll(AMOUNT)].map(([, digits = '', written = '']) => {
    const time = TIMES.find(([names]) => names.test(written));
    const amount = readNumber(digits);
    return { number: amount, unit: time?.[1] ?? written, ...(time && { hours: amount * time[2] }) };
  });
}

/**
 * Adds up each unit for itself, since no one knows how long somebody's day is: "3 days + 4 h". Says so when the least or
 * the most of amounts is asked for that can't be compared.
 */
function amountsTotal(fn: 'sum' | 'avg' | 'min' | 'max', all: readonly Amount[][], decimals: number): string {
  const units = new Set(all.flat().map(({ unit }) => unit));
  const shown = (number: number, unit: string) => {
    const short = rounded(number, decimals);
    return `${short} ${short === 1 ? unit.replace(/^(day|week|month|year)s$/, '$1') : unit}`.trim();
  };
  if (fn === 'sum' || fn === 'avg') {
    const sum = (unit: string) => all.flat().reduce((sum, one) => sum + (one.unit === unit ? one.number : 0), 0);
    return [...units].map(unit => shown(sum(unit) / (fn === 'avg' ? all.length : 1), unit)).join(' + ');
  }
  const isTime = all.flat().every(({ hours }) => hours !== undefined);
  if (units.size > 1 && !isTime) return 'different units';
  const weight = (amounts: readonly Amount[]) => amounts.reduce((sum, { number, hours = number }) => sum + hours, 0);
  const [first, ...others] = all;
  const found = others.reduce((best, one) => {
    return (fn === 'min') === weight(one) < weight(best) ? one : best;
  }, first ?? []);
  return found.map(({ number, unit }) => shown(number, unit)).join(' ');
}

/** What the values of a column come to; words among them don't count. */
export function total(fn: keyof typeof CAPTIONS, values: readonly ReportValue[], def: ReportDef): string {
  const filled = values.filter(({ text }) => text !== '');
  if (fn === 'count') return String(filled.length);
  const amounts = filled.map(amountsOf).filter(parts => parts.length > 0);
  if (filled.length > 0 && amounts.length === 0) return 'no numbers';
  if (amounts.flat().some(({ unit }) => unit)) return amountsTotal(fn, amounts, decimalsOf(def));
  const numbers = filled.filter(({ number }) => !Number.isNaN(number));
  const sum = numbers.reduce((all, { number }) => all + number, 0);
  const least = numbers.reduce((least, { number }) => Math.min(least, number), Infinity);
  const most = numbers.reduce((most, { number }) => Math.max(most, number), -Infinity);
  const result = numbers.length && { sum, avg: sum / numbers.length, min: least, max: most }[fn];
  const page = numbers[0]?.lengthOn;
  return page ? lengthText(page, result, def) : String(rounded(result, decimalsOf(def)));
}
