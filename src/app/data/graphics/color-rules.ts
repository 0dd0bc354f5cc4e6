import type { DataGraphicRule } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { amountsIn, weightsOf } from '../amounts.ts';
import { dataNumber, isAmount } from '../fields.ts';
import { areNames } from '../number-names.ts';
import { colorsFor } from './meaning.ts';
import { AMBER, colorAt, GREEN, MOST_COLORS, RED, VALUE_COLORS } from './styles.ts';

/** The smallest and the largest of some numbers. */
export const extent = (numbers: readonly number[]): [lo: number, hi: number] =>
  numbers.reduce<[number, number]>(([lo, hi], n) => [Math.min(lo, n), Math.max(hi, n)], [Infinity, -Infinity]);

const distinctOf = (values: readonly string[]): string[] => [...new Set(values.filter(value => value.trim()))];

interface Scale {
  numbers: number[];
  /** Stands behind each number, such as "kg". */
  unit: string;
}

/** What some values are as numbers; nothing where one is none, or can't be compared with the others. */
function scaleOf(values: readonly string[]): Scale | undefined {
  if (values.every(isAmount)) return { numbers: values.map(dataNumber), unit: '' };
  const amounts = values.map(amountsIn);
  const weights = amounts.every(parts => parts.length > 0) ? weightsOf(amounts) : undefined;
  const [first] = amounts[0] ?? [];
  if (!weights || !first?.unit) return undefined;
  const isPlain = amounts.every(parts => parts.length === 1 && parts[0]!.unit === first.unit);
  return isPlain
    ? { numbers: amounts.map(([amount]) => amount!.number), unit: ` ${first.unit}` }
    : { numbers: weights, unit: ' h' };
}

/**
 * The values of shapes as numbers where they say how much something is, such as a turnover. Numbers can be names, too: those of
 * floors and tables follow each other closely, and those of departments are on several shapes each.
 */
function amountsOf(values: readonly string[]): Scale | undefined {
  const distinct = distinctOf(values);
  const scale = distinct.length === 0 || areNames(distinct) ? undefined : scaleOf(distinct);
  if (!scale || !distinct.every(value => /^\s*\d+\s*$/.test(value))) return scale;
  const [lo, hi] = extent(scale.numbers);
  const isDense = hi - lo < 2 * distinct.length;
  const isShared = distinct.length * 2 <= values.filter(value => value.trim()).length;
  return isDense || isShared ? undefined : scale;
}

/** Three bands of about the same width. The outer ones are open: whatever a value becomes, it has its colour. */
function bandsOf({ numbers, unit }: Scale): DataGraphicRule[] {
  const [lo, hi] = extent(numbers);
  const third = (hi - lo) / 3;
  // People read the bounds in the legend.
  const digits = Math.max(0, 2 - Math.floor(Math.log10(third || 1)));
  const [a, b] = [lo + third, lo + 2 * third].map(bound => rounded(bound, digits) + unit);
  return [
    { op: '<', a, color: RED },
    { op: 'between', a, b, color: AMBER },
    { op: '>', a: b, color: GREEN },
  ];
}

/** The colours for the values of some shapes: bands for amounts and for many numbers, else one for each value. */
export function colorRules(values: readonly string[]): DataGraphicRule[] {
  const distinct = distinctOf(values);
  const numbers = distinct.map(dataNumber).filter(Number.isFinite);
  const amounts = amountsOf(values);
  if (amounts) return bandsOf(amounts);
  if (distinct.length > VALUE_COLORS.length && numbers.length > 0) return bandsOf({ numbers, unit: '' });
  const own = distinct.slice(0, MOST_COLORS);
  const colors = colorsFor(own);
  return own.map((a, i) => ({ op: '=', a, color: colors[i]!, auto: true }));
}

/** Whether several single values have the colours that they get one after the other: nobody has chosen any of them. */
export const areNextColors = (rules: readonly DataGraphicRule[]): boolean =>
  rules.length > 1 && rules.every(({ op, text, color }, i) => op === '=' && !text && color === colorAt(i));

/**
 * Whether there are more colours for single values than anybody can tell apart, though the values of some shapes are amounts,
 * and nobody has chosen a colour.
 */
export const needBands = (rules: readonly DataGraphicRule[], values: readonly string[]): boolean =>
  new Set([...values, ...rules.map(({ a = '' }) => a)]).size > VALUE_COLORS.length &&
  areNextColors(rules) &&
  amountsOf(values) !== undefined;
