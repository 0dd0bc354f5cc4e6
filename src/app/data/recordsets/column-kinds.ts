import type { DataRow, Recordset } from '../../core/types/index.ts';
import { isDay } from '../../lib/days.ts';
import type { Pieces } from '../../lib/pieces.ts';
import { type DayColumns, readDayColumns } from '../../lib/read-days.ts';
import { readNumber } from '../../lib/read-number.ts';
import { rounded } from '../../lib/round.ts';
import { formatsOfRow, type TableSheet } from '../../lib/tables/table-sheet.ts';
import { hasLastZero, withoutLastZeros } from '../number-names.ts';
import { readType } from './recordset.ts';

/*
 * A workbook knows what its cells are. Programs that write it as text, or copy it, write what they show: dates as people
 * write them here, shares as percentages, and codes without their zeros.
 */

const PERCENTAGE = /^[+−-]?\d[\d.,]*\s?%$/;
const DIGITS = /^\d+$/;
const HAS_ZERO = /^0\d+$/;
/** Without a whole year, ports such as 1/1/24 would be dates; a time of day would be lost. */
const DATE = /^(?=.*\b(?:19|20)\d\d\b)[^:]+$/;

const areAll = (cells: readonly string[], is: (cell: string) => boolean): boolean =>
  cells.length > 0 && cells.every(is);

/** Reads the dates of a column; nothing when a cell is none. */
function datesIn(cells: string[]): DayColumns['read'] | undefined {
  if (!areAll(cells, cell => DATE.test(cell))) return undefined;
  const { read, unread } = readDayColumns(cells);
  return unread === 0 ? read : undefined;
}

/** 0.125 for "12.5 %", as workbooks have it. */
const shareOf = (cell: string): string => (PERCENTAGE.test(cell) ? String(rounded(readNumber(cell) / 100, 12)) : cell);

/** "0.0%" for "12.5 %". */
const formatOf = (cell: string): string => {
  const [, decimals = ''] = /[.,](\d+)\s?%$/.exec(cell) ?? [];
  return decimals ? `0.${'0'.repeat(decimals.length)}%` : '0%';
};

/** A table of copied cells as its workbook has it. */
export function asInWorkbook(sheet: TableSheet): TableSheet {
  const [header = [], ...cells] = sheet.rows;
  const rows = cells.map(row => [...row]);
  for (const [column] of header.entries()) {
    const filled = rows.filter(row => row[column]?.trim());
    const texts = filled.map(row => row[column]!.trim());
    const day = datesIn(texts);
    const areShares = !day && areAll(texts, text => PERCENTAGE.test(text));
    for (const [i, row] of day || areShares ? filled.entries() : []) {
      row[column] = day?.(texts[i]!) ?? shareOf(texts[i]!);
      if (!areShares) continue;
      const formats = formatsOfRow.get(row) ?? [];
      formats[column] = formatOf(texts[i]!);
      formatsOfRow.set(row, formats);
    }
  }
  return { ...sheet, rows: [header, ...rows] };
}

const cellsOf = ({ rows }: Recordset, column: string): string[] =>
  rows.flatMap(({ cells }) => cells[column]?.trim() || []);

/** How the cells of a column have to be written to go on as before; nothing when they are. */
function likeBefore(old: Recordset, read: Recordset, column: string): ((cell: string) => string) | undefined {
  const now = cellsOf(read, column);
  const { type = readType(old, column), format } = old.cols?.[column] ?? {};
  if (type === 'date') {
    const dates = now.filter(cell => DATE.test(cell) && !isDay(cell));
    const days = dates.length > 0 && readDayColumns(dates);
    return days ? cell => (DATE.test(cell) && days.read(cell)) || cell : undefined;
  }
  if (format?.includes('%') || old.rows.some(({ formats }) => formats?.[column]?.includes('%'))) {
    return now.some(cell => PERCENTAGE.test(cell)) ? shareOf : undefined;
  }
  const named = cellsOf(old, column).filter(hasLastZero);
  if (named.length > 0 && !now.some(hasLastZero)) {
    const names = new Map(named.map(name => [withoutLastZeros(name), name]));
    // 1.1 may be either of 1.1 and 1.10.
    for (const cell of cellsOf(old, column)) names.delete(cell);
    return cell => names.get(cell) ?? cell;
  }
  const codes = cellsOf(old, column).filter(cell => DIGITS.test(cell));
  const known = new Map(codes.flatMap(code => (HAS_ZERO.test(code) ? [[code.replace(/^0+(?=\d)/, ''), code]] : [])));
  if (known.size === 0 || now.some(cell => HAS_ZERO.test(cell))) return undefined;
  const length = codes.every(code => code.length === codes[0]!.length) ? codes[0]!.length : 0;
  return cell => known.get(cell) ?? (DIGITS.test(cell) ? cell.padStart(length, '0') : cell);
}

/** A table that was read again, its cells written as those that the drawing has. */
export function* inKindsOf(old: Recordset, read: Recordset): Pieces<Recordset> {
  const changes: [column: string, write: (cell: string) => string][] = [];
  for (const column of read.columns) {
    const write = old.columns.includes(column) ? likeBefore(old, read, column) : undefined;
    if (write) changes.push([column, write]);
    yield;
  }
  if (changes.length === 0) return read;
  const rows: DataRow[] = [];
  for (const row of read.rows) {
    const cells = { ...row.cells };
    const formats = { ...row.formats };
    for (const [column, write] of changes) {
      const cell = cells[column];
      if (!cell) continue;
      cells[column] = write(cell);
      if (write === shareOf && PERCENTAGE.test(cell) && !old.cols?.[column]?.format) formats[column] = formatOf(cell);
    }
    rows.push({ ...row, cells, ...(Object.keys(formats).length > 0 && { formats }) });
    if (rows.length % 500 === 0) yield;
  }
  return { ...read, rows: Object.freeze(rows) as DataRow[] };
}
