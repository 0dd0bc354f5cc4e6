import { round5 } from './round.ts';

/** Dash and gap lengths in line widths, by pattern number; 0 is no line and 1 a solid one. */
const DASH_PATTERNS: Readonly<Record<number, readonly number[]>> = {
  2: [6, 3],
  3: [1, 2],
  4: [6, 3, 1, 3],
  5: [6, 3, 1, 3, 1, 3],
  6: [6, 3, 6, 3, 1, 3],
  7: [12, 4],
  8: [12, 4, 6, 4],
  9: [12, 4, 1, 4],
  10: [0.01, 2.5],
  11: [3, 3],
  12: [2, 1.5],
  13: [4, 2, 1, 2],
  14: [8, 3, 1, 3, 1, 3],
  15: [16, 4],
  16: [16, 4, 4, 4],
  17: [16, 4, 1, 4, 1, 4],
  18: [1, 1],
  19: [3, 1],
  20: [9, 2],
  21: [9, 2, 2, 2],
  22: [24, 6],
  23: [24, 6, 6, 6],
};

const NAMES: Readonly<Record<number, string>> = {
  1: 'Solid',
  2: 'Dash',
  3: 'Dot',
  4: 'Dash Dot',
  5: 'Dash Dot Dot',
  6: 'Dash Dash Dot',
  7: 'Long Dash',
  9: 'Long Dash Dot',
  10: 'Round Dot',
  11: 'Square Dot',
  12: 'Short Dash',
  16: 'Long Dash Short Dash',
};

export const linePatternName = (pattern: number): string => NAMES[pattern] ?? `Pattern ${pattern}`;

/** Patterns whose short dashes become dots. */
export const isDotted = (pattern: number): boolean => pattern === 3 || pattern === 10 || pattern === 18;

/** Inches that one of a pattern's lengths has at a line weight in points: dashes of thin lines can be told apart. */
export const dashUnit = (weight: number): number => Math.max(weight, 0.75) / 72;

/** Lengths of dashes and gaps that are repeated, once and in pairs. */
function oncePaired(lengths: readonly number[]): readonly number[] {
  const pairs = lengths.length % 2 ? [...lengths, ...lengths] : lengths;
  const half = pairs.length / 2;
  return half % 2 === 0 && pairs.slice(half).every((length, i) => length === pairs[i])
    ? oncePaired(pairs.slice(0, half))
    : pairs;
}

/** The pattern that looks most like dashes and gaps given in line widths; solid without any. */
export function nearestPattern(lengths: readonly number[]): number {
  const sum = (all: readonly number[]) => all.reduce((total, length) => total + length, 0);
  if (!(sum(lengths) > 0)) return 1;
  const wanted = oncePaired(lengths);
  const off = (pattern: readonly number[]) =>
    Math.abs(Math.log(sum(wanted) / sum(pattern))) +
    2 * sum(pattern.map((length, i) => Math.abs(length / sum(pattern) - wanted[i]! / sum(wanted))));
  const alike = Object.entries(DASH_PATTERNS).filter(([, pattern]) => pattern.length === wanted.length);
  if (alike.length === 0) return wanted.length > 4 ? 5 : 4;
  return Number(alike.reduce((best, one) => (off(one[1]) < off(best[1]) ? one : best))[0]);
}

/** The `stroke-dasharray` of a pattern at a line weight in points; nothing for a line without gaps. */
export function dashArray(pattern: number | undefined, weight: number): string | undefined {
  if (!pattern || pattern <= 1) return undefined;
  return (DASH_PATTERNS[pattern] ?? DASH_PATTERNS[2]!).map(length => round5(length * dashUnit(weight))).join(' ');
}
