import type { RefreshConflict } from '../../core/store/state.ts';
import type { DataRow, Recordset } from '../../core/types/index.ts';
import type { Pieces } from '../../lib/pieces.ts';
import { withoutLastZeros } from '../number-names.ts';
import { inShort } from './auto-link.ts';
import { inKindsOf } from './column-kinds.ts';
import { readType } from './recordset.ts';
import { renamedColumns } from './renamed-columns.ts';

/** The old rows that share the value that identifies them, as far as their ids aren't given out again. */
interface Queue {
  rows: DataRow[];
  /** How many of them the recordset had. */
  present: number;
  /** How many the table has now. */
  now: number;
  /** Whether a row was taken for one that said something else. */
  isUnsure?: boolean;
}

const numberOf = (id: string) => Number(/^r(\d+)$/.exec(id)?.[1] ?? 0);

/** So many rows of one value are compared to find out which one has changed. */
const MOST_COMPARED = 50;

/** Takes the old row out of a queue that a row was before: the most alike one, or the first of these. */
function takeBefore({ rows }: Queue, row: DataRow, columns: readonly string[]): DataRow | undefined {
  if (rows.length < 2) return rows.shift();
  const alike = rows
    .slice(0, MOST_COMPARED)
    .map(({ cells }) => columns.filter(column => cells[column] === row.cells[column]).length);
  return rows.splice(alike.indexOf(Math.max(...alike)), 1)[0];
}

const sameCells = (a: DataRow, b: DataRow, columns: readonly string[]) =>
  columns.every(column => a.cells[column] === b.cells[column] && a.formats?.[column] === b.formats?.[column]);

/** What the user hid, named or put in another order stays so; else new columns stand where the table has them. */
function inOrder(kept: readonly string[], read: string[]): string[] {
  const left = read.filter(column => kept.includes(column));
  return kept.every((column, at) => column === left[at])
    ? read
    : [...kept, ...read.filter(column => !kept.includes(column))];
}

/** Takes the old rows out of queues of several that a table still has as a whole; gives them by those that say the same. */
function* takeSame(
  queues: readonly Queue[],
  read: readonly DataRow[],
  whole: (row: DataRow) => string,
): Pieces<ReadonlyMap<DataRow, DataRow>> {
  const stayed = new Map<DataRow, DataRow>();
  const shared = new Map<string, DataRow[]>();
  for (const { rows } of queues) {
    if (rows.length < 2) continue;
    for (const row of rows) {
      const same = shared.get(whole(row));
      if (same) same.push(row);
      else shared.set(whole(row), [row]);
    }
    yield;
  }
  for (const [at, row] of shared.size > 0 ? read.entries() : []) {
    const before = shared.get(whole(row))?.shift();
    if (before) stayed.set(row, before);
    if (at % 500 === 0) yield;
  }
  if (stayed.size === 0) return stayed;
  const claimed = new Set(stayed.values());
  for (const queue of queues) queue.rows = queue.rows.filter(row => !claimed.has(row));
  return stayed;
}

/** An identifier as far as spreadsheets leave it alone when they take it for a number. */
const asNumber = (value: string): string => withoutLastZeros(inShort(value));

/**
 * A recordset with the rows of a table that was read again. Rows keep their ids by the value that identifies them; rows
 * that are missing are kept aside as long as `named` has their ids. Gives the old record when nothing differs.
 */
export function* renewed(
  old: Recordset,
  fresh: Recordset,
  named: ReadonlySet<string>,
): Pieces<{ recordset: Recordset; conflicts: RefreshConflict[] }> {
  const read = yield* inKindsOf(old, fresh);
  const key = read.columns.includes(old.key) ? old.key : read.key;
  // The column may only have another name now.
  const exactly = ({ cells }: DataRow) => cells[key] ?? cells[old.key] ?? '';
  const known = new Set([...old.rows, ...(old.gone ?? [])].map(exactly));
  yield;
  const said = new Set(read.rows.map(exactly));
  yield;
  const rewritten = new Map<string, string>();
  for (const value of known) if (value && !said.has(value)) rewritten.set(asNumber(value), value);
  yield;
  const keyOf = (row: DataRow) => {
    const value = exactly(row);
    return known.has(value) ? value : (rewritten.get(asNumber(value)) ?? value);
  };

  const queues = new Map<string, Queue>();
  const queueOf = (row: DataRow) => {
    const value = keyOf(row);
    let queue = queues.get(value);
    if (!queue) {
      queue = { rows: [], present: 0, now: 0 };
      queues.set(value, queue);
    }
    return queue;
  };
  let highest = 0;
  for (const [at, row] of [...old.rows, ...(old.gone ?? [])].entries()) {
    highest = Math.max(highest, numberOf(row.id));
    const queue = queueOf(row);
    queue.rows.push(row);
    if (at < old.rows.length) queue.present++;
    if (at % 500 === 0) yield;
  }

  const kept = old.columns.filter(column => read.columns.includes(column));
  const columns = inOrder(kept, read.columns);
  const sameColumns = columns.length === old.columns.length && kept.length === columns.length;

  // Of rows with one value, such as vacancies, those that say the same in all cells are the same.
  const whole = (row: DataRow) => JSON.stringify([keyOf(row), ...kept.map(column => row.cells[column])]);
  const stayed = yield* takeSame([...queues.values()], read.rows, whole);

  const rows: DataRow[] = [];
  for (const [at, row] of read.rows.entries()) {
    const queue = queueOf(row);
    queue.now++;
    const isSure = stayed.has(row) || queue.rows.length === 0;
    queue.isUnsure ||= !isSure;
    const before = stayed.get(row) ?? takeBefore(queue, row, kept);
    if (before && sameColumns && sameCells(before, row, columns)) rows.push(before);
    else
      rows.push({ id: before?.id ?? `r${++highest}`, cells: row.cells, ...(row.formats && { formats: row.formats }) });
    if (at % 500 === 0) yield;
  }

  const gone: DataRow[] = [];
  const conflicts: RefreshConflict[] = [];
  const about = { rs: old.id, source: old.name };
  if (named.size > 0) {
    const renamed = renamedColumns(old, { columns, rows });
    const lost = old.columns.filter(column => !kept.includes(column) && !renamed.has(column));
    conflicts.push(...lost.map(column => ({ ...about, kind: 'column' as const, key: column })));
  }
  for (const [value, queue] of queues) {
    for (const row of queue.rows) {
      // Who comes back later is known again, whatever the column is called by then.
      const cells = key in row.cells ? row.cells : { ...row.cells, [key]: exactly(row) };
      if (named.has(row.id)) gone.push(cells === row.cells ? row : { ...row, cells });
    }
    if (value && queue.isUnsure && queue.now > 1 && queue.now !== queue.present)
      conflicts.push({ ...about, kind: 'duplicate', key: value });
  }
  yield;

  const isSame =
    sameColumns &&
    key === old.key &&
    (old.sheet === undefined || read.sheet === old.sheet) &&
    rows.length === old.rows.length &&
    rows.every((row, at) => row === old.rows[at]) &&
    gone.length === (old.gone?.length ?? 0);
  if (isSame) return { recordset: old, conflicts };

  const recordset: Recordset = { ...old, sheet: read.sheet, columns, key, rows: Object.freeze(rows) as DataRow[] };
  if (gone.length > 0) recordset.gone = gone;
  else delete recordset.gone;
  const cols = colsOf(recordset, old, read);
  if (cols.length > 0) recordset.cols = Object.fromEntries(cols);
  else delete recordset.cols;
  return { recordset, conflicts };
}

/** What is known of the columns of a recordset that was read again. */
function colsOf(now: Recordset, old: Recordset, read: Recordset) {
  return now.columns.flatMap(column => {
    const { format, type } = read.cols?.[column] ?? {};
    const isNew = !old.columns.includes(column);
    const own = { ...(isNew && type && { type }), ...old.cols?.[column], ...(format && { format }) };
    // Shapes that are linked from now on have the column as those before, though a spreadsheet took the zeros from its codes.
    const hadValues = old.columns.includes(column) && old.rows.some(({ cells }) => cells[column]);
    if (!own.type && hadValues && readType(old, column) !== readType(now, column)) own.type = readType(old, column);
    return Object.keys(own).length > 0 ? [[column, own] as const] : [];
  });
}
