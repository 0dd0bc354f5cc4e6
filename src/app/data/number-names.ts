import { decimalSign } from '../lib/region.ts';

/*
 * Rooms, sections, versions and parts have names that look like numbers: 1.10 is another room than 1.1.
 */

const FRACTION = /^\d+\.(\d+)$/;

/** The names that 1.10 can't be told from as a number, or that it follows where things are counted: 1.1 and 1.9. */
function neighboursOf(name: string): string[] {
  const short = withoutLastZeros(name);
  return short.includes('.') ? [short, name.replace(/\.(10+)$/, (_, part) => `.${Number(part) - 1}`)] : [];
}

/** Whether the cells of a column are such names. Amounts may end with a zero, too, as 12.5 and 7.50 do. */
export function areNames(cells: readonly string[]): boolean {
  const withZero = cells.filter(hasLastZero);
  if (withZero.length === 0) return false;
  const all = new Set(cells);
  return withZero.some(name => neighboursOf(name).some(other => other !== name && all.has(other)));
}

/** Whether a text names something, since people who write commas mean no amount by a point. */
export const isNameHere = (text: string): boolean => decimalSign() === ',' && FRACTION.test(text.trim());

/** Whether a name would be shorter as a number. */
export const hasLastZero = (name: string): boolean => /^\d+\.\d*0$/.test(name);

/** What is left of a name when a spreadsheet takes it for a number: 1.1 of 1.10. */
export const withoutLastZeros = (name: string): string => (hasLastZero(name) ? String(Number(name)) : name);
