import { withFields } from '../fields.ts';
import { valueText } from '../formula/text.ts';
import type { CellValue } from '../formula/types.ts';

/** Sections whose cells are named by row and column, such as Prop.Cost.Label. */

/** "Row.Column" apart, the column in lower case. */
export function cutRow(rest: string, standard: string): [row: string, column: string] {
  const dot = rest.indexOf('.');
  return dot < 0 ? [rest, standard] : [rest.slice(0, dot), rest.slice(dot + 1).toLowerCase()];
}

/** Names such as Row_2 call a row by its place, here counted from 0. */
export const placeOf = (row: string): number => Number(/^row_(\d+)$/i.exec(row)?.[1] ?? 0) - 1;

export const sameName = (a: string | undefined, b: string): boolean => a?.toLowerCase() === b.toLowerCase();

/** The key of a map under which a name stands, whatever its letter case. */
export function keyOf(map: Readonly<Record<string, unknown>> | undefined, name: string): string | undefined {
  if (!map) return undefined;
  if (Object.hasOwn(map, name)) return name;
  const wanted = name.toLowerCase();
  for (const key in map) if (key.length === name.length && key.toLowerCase() === wanted) return key;
  return undefined;
}

export const optionalText = (value: CellValue): string | undefined => valueText(value) || undefined;

/** A column of a list of records: what it shows, and the fields that it writes. */
export interface Column<T> {
  read(row: T): CellValue;
  write?(row: T, value: CellValue): Partial<T>;
}
export type Columns<T> = Readonly<Record<string, Column<T>>>;

const columnOf = <T>(columns: Columns<T>, name: string): Column<T> | undefined =>
  Object.hasOwn(columns, name) ? columns[name] : undefined;

export function rowValue<T>(row: T | undefined, columns: Columns<T>, column: string): CellValue | undefined {
  return row && columnOf(columns, column)?.read(row);
}

/** The list with a cell written; nothing when there is no such cell or it is read-only. */
export function writtenRows<T extends object>(
  list: readonly T[] | undefined,
  at: number,
  columns: Columns<T>,
  column: string,
  value: CellValue,
): T[] | undefined {
  const row = list?.[at];
  const fields = row && columnOf(columns, column)?.write?.(row, value);
  return fields && withRow(list!, at, fields);
}

/** The list with one record changed; fields set to undefined are taken away. */
export const withRow = <T extends object>(list: readonly T[], at: number, fields: Partial<T>): T[] =>
  list.map((row, i) => (i === at ? withFields(row, fields) : row));
