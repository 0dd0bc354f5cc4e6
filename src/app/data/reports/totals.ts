import { shownData } from '../../core/cells/stored.ts';
import type { ReportDef } from '../../core/types/index.ts';
import { decimalSign, longNumberText } from '../../lib/region.ts';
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

export interface Total {
  text: string;
  /** As people read it among the values of its column. */
  shown: string;
}

/** What the values of a column come to; words among them don't count. */
export function total(fn: keyof typeof CAPTIONS, values: readonly ReportValue[], def: ReportDef): Total {
  const text = neutralTotal(fn, values, def);
  const filled = values.filter(value => value.text !== '');
  const field = filled[0]?.field;
  const isAlike = fn !== 'count' && field && filled.every(value => value.field?.format === field.format);
  if (isAlike) return { text, shown: shownData({ ...field, value: text }) };
  const alike = fn === 'count' ? undefined : writtenLike(filled, text);
  return { text, shown: alike ?? text.replace(/(?<=\d)\.(?=\d)/g, decimalSign()) };
}

/** A number among other signs, such as "350,00 €". */
const WRITTEN = /^([^\d+−-]*)[+−-]?\d[\d.,'’\s]*?(?:[.,](\d+))?(\s*[^\d\s]*)$/u;

/** A sum of prices as these are written, when all are written alike. */
function writtenLike(values: readonly ReportValue[], sum: string): string | undefined {
  const written = values.map(({ text, shown = text }) => WRITTEN.exec(shown));
  const [, before = '', decimals = '', after = ''] = written[0] ?? [];
  const isAlike = written.every(
    one => one && one[1] === before && one[2]?.length === (decimals.length || undefined) && one[3] === after,
  );
  const number = Number(sum);
  return isAlike && decimals && !Number.isNaN(number)
    ? before + longNumberText(number, decimals.length) + after
    : undefined;
}

function neutralTotal(fn: keyof typeof CAPTIONS, values: readonly ReportValue[], def: ReportDef): string {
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
  if (page) return lengthText(page, result, def);
  // Numbers that all have the chosen decimals add up to one that has them, too.
  const places = decimalsOf(def);
  const isFixed = def.decimals !== undefined && filled.length > 0 && places > 0;
  const hasAll = ({ text }: ReportValue) => /\.(\d+)$/.exec(text)?.[1]?.length === places;
  return isFixed && filled.every(hasAll) ? result.toFixed(places) : String(rounded(result, places));
}
