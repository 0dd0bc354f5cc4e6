import type { ReportDef } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { type Amount, amountsIn, weightsOf } from '../amounts.ts';
import { decimalsOf, lengthText, type ReportValue } from './value.ts';

export const CAPTIONS = { count: 'Count', sum: 'Total', avg: 'Average', min: 'Minimum', max: 'Maximum' } as const;

/** The amounts that a value consists of; none for words. */
const amountsOf = ({ text, number }: ReportValue): Amount[] =>
  Number.isNaN(number) ? amountsIn(text) : [{ number, unit: '' }];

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
  const weights = weightsOf(all);
  if (!weights) return 'different units';
  const at = weights.reduce((best, weight, i) => ((fn === 'min') === weight < weights[best]! ? i : best), 0);
  return all[at]!.map(({ number, unit }) => shown(number, unit)).join(' ');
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
