import type { DataGraphicRule } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { dataNumber, isAmount } from '../fields.ts';
import { areNames } from '../number-names.ts';
import { colorsFor } from './meaning.ts';
import { AMBER, colorAt, GREEN, MOST_COLORS, RED, VALUE_COLORS } from './styles.ts';

/** The smallest and the largest of some numbers. */
export const extent = (numbers: readonly number[]): [lo: number, hi: number] =>
  numbers.reduce<[number, number]>(([lo, hi], n) => [Math.min(lo, n), Math.max(hi, n)], [Infinity, -Infinity]);

const distinctOf = (values: readonly string[]): string[] => [...new Set(values.filter(value => value.trim()))];

/**
 * Whether the values of shapes say how much something is, such as a turnover. Numbers can be names, too: those of floors and
 * tables follow each other closely, and those of departments are on several shapes each.
 */
export function areAmounts(values: readonly string[]): boolean {
  const distinct = distinctOf(values);
  const numbers = distinct.map(dataNumber);
  if (distinct.length === 0 || !distinct.every(isAmount) || areNames(distinct)) return false;
  if (!distinct.every(value => /^\s*\d+\s*$/.test(value))) return true;
  const [lo, hi] = extent(numbers);
  const isDense = hi - lo < 2 * distinct.length;
  const isShared = distinct.length * 2 <= values.filter(value => value.trim()).length;
  return !isDense && !isShared;
}

/** Three bands of about the same width. The outer ones are open: whatever a value becomes, it has its colour. */
export function bandsOf(numbers: readonly number[]): DataGraphicRule[] {
  const [lo, hi] = extent(numbers);
  const third = (hi - lo) / 3;
  // People read the bounds in the legend.
  const digits = Math.max(0, 2 - Math.floor(Math.log10(third || 1)));
  const [a, b] = [lo + third, lo + 2 * third].map(bound => String(rounded(bound, digits)));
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
  if (areAmounts(values) || (distinct.length > VALUE_COLORS.length && numbers.length > 0)) return bandsOf(numbers);
  const own = distinct.slice(0, MOST_COLORS);
  const colors = colorsFor(own);
  return own.map((a, i) => ({ op: '=', a, color: colors[i]!, auto: true }));
}

/**
 * Whether there are more colours for single values than anybody can tell apart, though the values of some shapes are amounts,
 * and nobody has chosen a colour.
 */
export const needBands = (rules: readonly DataGraphicRule[], values: readonly string[]): boolean =>
  new Set([...values, ...rules.map(({ a = '' }) => a)]).size > VALUE_COLORS.length &&
  rules.every(({ op, text, color }, i) => op === '=' && !text && color === colorAt(i)) &&
  areAmounts(values);
