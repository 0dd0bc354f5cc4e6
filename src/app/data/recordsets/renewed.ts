import type { RefreshConflict } from '../../core/store/state.ts';
import type { DataRow, Recordset } from '../../core/types/index.ts';
import type { Pieces } from '../../lib/pieces.ts';

/** Ids in the order in which they are to be given out again. */
class Queue {
  readonly rows: DataRow[] = [];
  next = 0;
}

const numberOf = (id: string) => Number(/^r(\d+)$/.exec(id)?.[1] ?? 0);

const sameCells = (a: DataRow, b: DataRow, columns: readonly string[]) =>
  columns.every(column => a.cells[column] === b.cells[column]);

/**
 * A recordset with the rows of a table that was read again. Rows keep their ids by the value that identifies them; rows
 * that are missing are kept aside as long as `named` has their ids. Gives the old record when nothing differs.
 */
export function* renewed(
  old: Recordset,
  read: Recordset,
  named: ReadonlySet<string>,
): Pieces<{ recordset: Recordset; duplicates: RefreshConflict[] }> {
  const key = read.columns.includes(old.key) ? old.key : read.key;
  const keyOf = ({ cells }: DataRow) => cells[key] ?? '';

  const queues = new Map<string, Queue>();
  let highest = 0;
  for (const row of [...old.rows, ...(old.gone ?? [])]) {
    highest = Math.max(highest, numberOf(row.id));
    let queue = queues.get(keyOf(row));
    if (!queue) {
      queue = new Queue();
      queues.set(keyOf(row), queue);
    }
    queue.rows.push(row);
  }
  yield;

  // What the user hid, named or put in another order stays so.
  const kept = old.columns.filter(column => read.columns.includes(column));
  const columns = [...kept, ...read.columns.filter(column => !kept.includes(column))];
  const sameColumns = columns.length === old.columns.length && kept.length === columns.length;

  const times = new Map<string, number>();
  const rows: DataRow[] = [];
  for (const [at, row] of read.rows.entries()) {
    const value = keyOf(row);
    times.set(value, (times.get(value) ?? 0) + 1);
    const queue = queues.get(value);
    const before = queue?.rows[queue.next++];
    if (before && sameColumns && sameCells(before, row, columns)) rows.push(before);
    else rows.push({ id: before?.id ?? `r${++highest}`, cells: row.cells });
    if (at % 500 === 0) yield;
  }

  const gone = [...queues.values()].flatMap(queue => queue.rows.slice(queue.next).filter(({ id }) => named.has(id)));
  const duplicates: RefreshConflict[] = [];
  const oldTimes = new Map<string, number>();
  for (const row of old.rows) oldTimes.set(keyOf(row), (oldTimes.get(keyOf(row)) ?? 0) + 1);
  for (const [value, count] of times) {
    if (value && count > 1 && count !== oldTimes.get(value))
      duplicates.push({ rs: old.id, source: old.name, kind: 'duplicate', key: value });
  }

  const isSame =
    sameColumns &&
    key === old.key &&
    (old.sheet === undefined || read.sheet === old.sheet) &&
    rows.length === old.rows.length &&
    rows.every((row, at) => row === old.rows[at]) &&
    gone.length === (old.gone?.length ?? 0);
  if (isSame) return { recordset: old, duplicates };

  const recordset: Recordset = { ...old, sheet: read.sheet, columns, key, rows: Object.freeze(rows) as DataRow[] };
  if (gone.length > 0) recordset.gone = gone;
  else delete recordset.gone;
  const cols = Object.entries(old.cols ?? {}).filter(([column]) => columns.includes(column));
  if (cols.length > 0) recordset.cols = Object.fromEntries(cols);
  else delete recordset.cols;
  return { recordset, duplicates };
}
