import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import type { Shape } from '../../core/types/index.ts';
import type { DbTable, TableColumn } from '../../generators/business/db-table.ts';
import { areUnique } from './keys.ts';

export type End = 'begin' | 'end';

export const ENDS = ['begin', 'end'] as const;

export const opposite = (end: End): End => (end === 'begin' ? 'end' : 'begin');

/** The ends of lines that say how many rows of a table belong to one of the other. */
export const [ZERO_OR_ONE, ZERO_OR_MANY, ONE] = [31, 32, 34];

/** Line ends that stand at the table whose rows refer to the other one. */
const MANY = new Set([10, 30, ZERO_OR_MANY, 33, 36]);

/** The mark that a master gives its lines. */
export const markOf = (master = '', end: End): number => builtinMaster(master)?.style?.line?.[`${end}Arrow`] ?? 0;

/** The mark at an end of a line. */
export const markAt = ({ style, master }: Shape, end: End): number =>
  style?.line?.[`${end}Arrow`] ?? markOf(master, end);

/** How much one end of a relationship says that its table refers to the other: surely with many rows, perhaps with one or none. */
export function manyAt(line: Shape, end: End): number {
  const mark = markAt(line, end);
  return MANY.has(mark) ? 3 : mark === ZERO_OR_ONE ? 1 : 0;
}

/** Whether one end of a relationship says that no two rows of its table refer to the same one. */
export const isOneAt = (line: Shape, end: End): boolean => [ZERO_OR_ONE, ONE].includes(markAt(line, end));

/** The marks that columns ask for which together refer to a row: at its table, and at their own. */
export const marksFor = (table: DbTable, columns: readonly TableColumn[]): { key: number; column: number } => ({
  key: columns.some(({ nullable }) => nullable) ? ZERO_OR_ONE : ONE,
  column: areUnique(table, columns) ? ZERO_OR_ONE : ZERO_OR_MANY,
});

/** Gives a line of a draft page other marks than its master's. */
export function setMark(line: Shape, end: End, mark: number): void {
  if (markAt(line, end) === mark) return;
  line.style = { ...line.style, line: { ...line.style?.line, [`${end}Arrow`]: mark } };
}
