import type { DataField, DataRow, DataType, Recordset } from '../../core/types/index.ts';
import { isDay } from '../../lib/days.ts';
import { newId } from '../../lib/ids.ts';
import { atOnce, type Pieces } from '../../lib/pieces.ts';
import { formatsOfRow, type TableSheet } from '../../lib/tables/table-sheet.ts';
import { fieldKey, isAmount } from '../fields.ts';
import { areNames } from '../number-names.ts';

/** The names that the header gives to a table's columns, each once. */
export function columnNames({ rows: [header = [], ...rows] }: TableSheet): string[] {
  const width = rows.reduce((most, row) => Math.max(most, row.length), header.length);
  const names = Array.from({ length: width }, (_, at) => {
    const name = header[at]?.trim() || `Column${at + 1}`;
    // An object can't have a field of this name.
    return name === '__proto__' ? 'proto' : name;
  });
  return distinct(names);
}

/** Makes texts that occur again end in "_2", "_3" and so on. */
function distinct(names: readonly string[]): string[] {
  const taken = new Set(names);
  const times = new Map<string, number>();
  return names.map(name => {
    let time = (times.get(name) ?? 0) + 1;
    let one = name;
    if (time > 1) for (one = `${name}_${time}`; taken.has(one); one = `${name}_${time}`) time++;
    times.set(name, time);
    taken.add(one);
    return one;
  });
}

/** Of so many rows a column names each one alone that can identify them, though others stand there twice or have no value. */
const MOST = 0.75;

/** The column that can identify a table's rows: the first in which all values differ, else in which most do, else the first. */
export function* bestKey(sheet: TableSheet, columns: readonly string[]): Pieces<string> {
  let nearly: string | undefined;
  for (const [column, name] of columns.entries()) {
    const differing = yield* differingIn(sheet, column);
    if (differing === sheet.rows.length - 1) return name;
    if (differing >= (sheet.rows.length - 1) * MOST) nearly ??= name;
  }
  return nearly ?? columns[0] ?? '';
}

function* differingIn({ rows }: TableSheet, column: number): Pieces<number> {
  const values = new Set<string>();
  for (let at = 1; at < rows.length; at++) {
    const value = rows[at]![column]?.trim();
    if (value) values.add(value);
    if (at % 1000 === 0) yield;
  }
  return values.size;
}

/** A number as a workbook shows it, where that only has more zeros at its end. */
function withZeros(cell: string, format = ''): string {
  const zeros = /^0\.(0+)$/.exec(format)?.[1];
  const [whole, decimals = ''] = cell.split('.');
  return zeros && isAmount(cell) ? `${whole}.${decimals.padEnd(zeros.length, '0')}` : cell;
}

/**
 * Whether the numbers in a column are names, such as those of rooms or versions: so are those that stand first and tell the
 * rows apart, and those that a workbook has as texts.
 */
function* namesRows({ rows, texts }: TableSheet, column: number, isKey: boolean): Pieces<boolean> {
  const cells: string[] = [];
  for (let at = 1; at < rows.length; at++) {
    const cell = rows[at]![column]?.trim();
    if (cell && !isAmount(cell)) return false;
    if (cell?.includes('.')) cells.push(cell);
    if (at % 1000 === 0) yield;
  }
  return (isKey && column === 0) || texts?.includes(column) ? cells.length > 0 : areNames(cells);
}

/** An imported table from one that was read; not yet in the drawing. */
export function* recordsetFrom(sheet: TableSheet, source: string, name?: string, key?: string): Pieces<Recordset> {
  const columns = columnNames(sheet);
  const identifier = key !== undefined && columns.includes(key) ? key : yield* bestKey(sheet, columns);
  const names = new Set<number>();
  for (const [at, column] of columns.entries()) if (yield* namesRows(sheet, at, column === identifier)) names.add(at);

  const rows: DataRow[] = [];
  for (let at = 1; at < sheet.rows.length; at++) {
    const row = sheet.rows[at]!;
    const formats = formatsOfRow.get(row);
    const cells: Record<string, string> = {};
    for (let column = 0; column < columns.length; column++) {
      const cell = row[column]?.trim() ?? '';
      const isName = cell && names.has(column);
      cells[columns[column]!] = isName ? withZeros(cell, formats?.[column] ?? sheet.formats?.[column]) : cell;
    }
    const shown = formats?.flatMap((format, column) => {
      const name = columns[column];
      return format === undefined || name === undefined || names.has(column) ? [] : [[name, format] as const];
    });
    rows.push({ id: `r${at}`, cells, ...(shown?.length && { formats: Object.fromEntries(shown) }) });
    if (at % 500 === 0) yield;
  }
  const cols = columns.flatMap((column, at): [string, Pick<Column, 'type' | 'format'>][] => {
    const format = sheet.formats?.[at];
    if (names.has(at)) return [[column, { type: 'string' }]];
    return format ? [[column, { format }]] : [];
  });
  return {
    id: newId('rs'),
    name: name || sheet.name,
    source,
    ...(source && { sheet: sheet.name }),
    columns,
    key: identifier,
    refreshed: new Date().toISOString(),
    ...(cols.length > 0 && { cols: Object.fromEntries(cols) }),
    // Frozen, or each edit that puts it into a drawing would go through all cells.
    rows: Object.freeze(rows) as DataRow[],
  };
}

/** The same at once, for tables that aren't long. */
export const newRecordset = (sheet: TableSheet, source: string, name?: string, key?: string): Recordset =>
  atOnce(recordsetFrom(sheet, source, name, key));

const indexes = new WeakMap<readonly DataRow[], Map<string, DataRow>>();

/** The rows of a recordset by id; kept by record, so never for a draft. */
export function rowsById({ rows }: Pick<Recordset, 'rows'>): ReadonlyMap<string, DataRow> {
  let index = indexes.get(rows);
  if (!index) {
    index = new Map(rows.map(row => [row.id, row]));
    indexes.set(rows, index);
  }
  return index;
}

/** How a column goes into the fields of shapes. */
export interface Column {
  name: string;
  key: string;
  label: string;
  /** Set by the user. */
  type?: DataType;
  /** How the workbook shows its numbers. */
  format?: string;
  hidden?: boolean;
}

const plans = new WeakMap<Recordset, Column[]>();

/** The columns in their order; kept by record, so never for a draft. */
export function columnsOf(recordset: Recordset): readonly Column[] {
  let plan = plans.get(recordset);
  if (!plan) {
    const { columns, cols = {} } = recordset;
    // By name, so that the order in which columns are shown changes no key.
    const names = [...columns].sort();
    const keys = distinct(names.map(fieldKey));
    plan = columns.map(name => {
      const { label = name, type, format, hidden } = Object.hasOwn(cols, name) ? cols[name]! : {};
      return { name, key: keys[names.indexOf(name)]!, label, type, format, hidden };
    });
    plans.set(recordset, plan);
  }
  return plan;
}

const types = new WeakMap<readonly DataRow[], Map<string, DataType>>();

/** What a column holds: numbers or dates when every cell is one or empty, else texts. */
export function readType({ rows }: Recordset, column: string): DataType {
  let known = types.get(rows);
  if (!known) {
    known = new Map();
    types.set(rows, known);
  }
  let type = known.get(column);
  if (!type) {
    const cells = (row: DataRow) => row.cells[column] ?? '';
    const isNumber = rows.every(row => !cells(row) || isAmount(cells(row))) && rows.some(row => cells(row));
    const isDate = !isNumber && rows.some(cells) && rows.every(row => !cells(row) || isDay(cells(row)));
    type = isNumber ? 'number' : isDate ? 'date' : 'string';
    known.set(column, type);
  }
  return type;
}

/** A cell of a table as the shape data that it becomes. */
export function cellField(recordset: Recordset, { name, key, label, type, format }: Column, row: DataRow): DataField {
  const form = row.formats?.[name] ?? format;
  const value = row.cells[name] ?? '';
  return { key, label, type: type ?? readType(recordset, name), value, ...(form && { format: form }) };
}

/** Works out ahead what links read of a table, so that the edit that makes them is short. */
export function* readyToLink(recordset: Recordset): Pieces<void> {
  rowsById(recordset);
  for (const column of recordset.columns) {
    yield;
    readType(recordset, column);
  }
}
