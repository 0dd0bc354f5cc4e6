import { decimalSign } from '../lib/region.ts';

/*
 * Rooms, sections, versions and parts have names that look like numbers: 1.10 is another room than 1.1.
 */

const FRACTION = /^\d+\.(\d+)$/;

/** Whether the cells of a column are such names: of amounts, either all have as many decimals, or none has a zero at its end. */
export function areNames(cells: readonly string[]): boolean {
  const decimals = cells.flatMap(cell => FRACTION.exec(cell)?.[1] ?? []);
  return decimals.some(digits => digits.endsWith('0')) && new Set(decimals.map(({ length }) => length)).size > 1;
}

/** Whether a text names something, since people who write commas mean no amount by a point. */
export const isNameHere = (text: string): boolean => decimalSign() === ',' && FRACTION.test(text.trim());

/** Whether a name would be shorter as a number. */
export const hasLastZero = (name: string): boolean => /^\d+\.\d*0$/.test(name);

/** What is left of a name when a spreadsheet takes it for a number: 1.1 of 1.10. */
export const withoutLastZeros = (name: string): string => (hasLastZero(name) ? String(Number(name)) : name);
