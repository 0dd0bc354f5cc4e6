import type { DataField, DataLink, DataRow, Recordset } from '../../core/types/index.ts';
import { inShort } from './auto-link.ts';
import { fieldPlaces } from './link-row.ts';
import type { Renewed } from './moved-rows.ts';
import { columnsOf, rowsById } from './recordset.ts';

/** Columns that a table calls otherwise since it was read again, by their old names. */
export type RenamedColumns = ReadonlyMap<string, string>;

const kept = new WeakMap<readonly DataRow[], WeakMap<Recordset, RenamedColumns>>();

/** Finds the columns that have other names now: most of what stood in them stands in a new one. */
export function renamedColumns(old: Recordset, { columns, rows }: Pick<Recordset, 'columns' | 'rows'>): RenamedColumns {
  const known = kept.get(rows) ?? new WeakMap<Recordset, RenamedColumns>();
  kept.set(rows, known);
  const found = known.get(old) ?? findRenamed(old, columns, rows);
  known.set(old, found);
  return found;
}

const valuesOf = (rows: readonly DataRow[], column: string) =>
  new Set(rows.flatMap(({ cells }) => (cells[column] ? [inShort(cells[column])] : [])));

function findRenamed(old: Recordset, columns: readonly string[], rows: readonly DataRow[]): RenamedColumns {
  const renamed = new Map<string, string>();
  const lost = old.columns.filter(column => !columns.includes(column));
  const fresh = new Set(columns.filter(column => !old.columns.includes(column)));
  const before = lost.length > 0 && fresh.size > 0 ? rowsById(old) : new Map<string, DataRow>();
  const pairs = rows.flatMap(row => {
    const was = before.get(row.id);
    return was ? [{ was: was.cells, is: row.cells }] : [];
  });
  for (const column of lost) {
    const filled = pairs.filter(({ was }) => was[column]);
    const values = valuesOf(old.rows, column);
    for (const other of old.columns) {
      // Who is named as a manager may be anybody in the table, also who is new.
      const named = valuesOf(old.rows, other);
      if (other === column || ![...values].every(value => named.has(value))) continue;
      for (const value of [...named, ...valuesOf(rows, other)]) values.add(value);
    }
    const counts = [...fresh].map(other => {
      // In the same place most may say something else, as long as it is what others said.
      if (columns.indexOf(other) === old.columns.indexOf(column))
        return { other, count: filled.filter(({ is }) => values.has(inShort(is[other]))).length };
      const same = filled.filter(({ was, is }) => inShort(is[other]) === inShort(was[column]));
      // A column that says the same of everybody may be any.
      const isTelling = new Set(same.map(({ was }) => was[column])).size > 1;
      return { other, count: isTelling ? same.length : 0 };
    });
    const [best] = counts.sort((a, b) => b.count - a.count);
    if (!best || best.count * 2 <= filled.length) continue;
    renamed.set(column, best.other);
    fresh.delete(best.other);
  }
  return renamed;
}

/** The fields of a shape as the columns are called now that fill them; their keys stay, for others read them by these. */
export function fieldsOfRenamed(data: readonly DataField[] | undefined, { old, now }: Renewed): typeof data {
  const renamed = renamedColumns(old, now);
  if (!data || renamed.size === 0) return data;
  const columns = columnsOf(old);
  const places = fieldPlaces(columns, data);
  const next = [...data];
  for (const { name, label } of columnsOf(now)) {
    const at = columns.findIndex(column => renamed.get(column.name) === name);
    const place = at < 0 ? -1 : places[at]!;
    if (place >= 0) next[place] = { ...next[place]!, label };
  }
  return next;
}

/** A link to a row that was found by a column which has another name now. */
export function linkOfRenamed(dlink: DataLink, { old, now }: Renewed): DataLink {
  const column = dlink.match && renamedColumns(old, now).get(dlink.match.column);
  return column === undefined ? dlink : { ...dlink, match: { ...dlink.match!, column } };
}

/** A row as it was, with what stood in columns that have other names now under these, too. */
export function rowOfRenamed(row: DataRow | undefined, { old, now }: Renewed): DataRow | undefined {
  const renamed = renamedColumns(old, now);
  if (!row || renamed.size === 0) return row;
  const cells = [...renamed].map(([was, is]) => [is, row.cells[was] ?? '']);
  return { ...row, cells: { ...row.cells, ...Object.fromEntries(cells) } };
}
