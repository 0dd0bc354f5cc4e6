/*
 * Captions the totals of a pivot and works them out from rows.
 */
import type { DataRow } from '../../core/types/index.ts';
import { readNumber } from '../../lib/read-number.ts';
import type { PivotTotal } from './pivot-data.ts';

export const FUNCTION_LABELS = { count: 'Count', sum: 'Sum', avg: 'Average', min: 'Min', max: 'Max' } as const;

export const totalLabel = ({ col, fn }: PivotTotal): string =>
  fn === 'count' && !col ? 'Count' : `${FUNCTION_LABELS[fn]} of ${col}`;

/** A total over some rows; cells that are no numbers don't count. */
export function pivotAggregate(rows: readonly DataRow[], { col, fn }: PivotTotal): number {
  // With a column, the filled cells count, whether or not they are numbers; without one, the rows
  // do.
  if (fn === 'count') return col ? rows.filter(({ cells }) => cells[col]).length : rows.length;
  let [count, sum, min, max] = [0, 0, Infinity, -Infinity];
  for (const { cells } of rows) {
    const number = readNumber(cells[col] ?? '');
    if (Number.isNaN(number)) continue;
    count++;
    sum += number;
    if (number < min) min = number;
    if (number > max) max = number;
  }
  // Without any number the average would be 0 / 0 and the extremes infinite, so all give 0. Cells
  // 4, "n/a" and 8 average 12 / 2 = 6.
  return count === 0 ? 0 : { sum, avg: sum / count, min, max }[fn];
}
