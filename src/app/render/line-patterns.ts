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

/** The `stroke-dasharray` of a pattern at a line weight in points; nothing for a line without gaps. */
export function dashArray(pattern: number | undefined, weight: number): string | undefined {
  if (!pattern || pattern <= 1) return undefined;
  const unit = Math.max(weight, 0.75) / 72;
  return (DASH_PATTERNS[pattern] ?? DASH_PATTERNS[2]!).map(length => round5(length * unit)).join(' ');
}
