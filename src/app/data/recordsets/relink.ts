import type { DataField, DataLink, DataRow, Recordset, Shape } from '../../core/types/index.ts';
import { compared, saidBy } from './auto-link.ts';
import { fieldPlaces, linkedFields } from './link-row.ts';
import { columnsOf } from './recordset.ts';

const indexes = new WeakMap<readonly DataRow[], Map<string, Map<string, DataRow>>>();

/** The first row whose cell in a column says something; for plain records only. */
export function rowSaying({ rows }: Pick<Recordset, 'rows'>, column: string, said: string): DataRow | undefined {
  let columns = indexes.get(rows);
  if (!columns) {
    columns = new Map();
    indexes.set(rows, columns);
  }
  let index = columns.get(column);
  if (!index) {
    index = new Map(rows.toReversed().map(row => [compared(row.cells[column]), row]));
    columns.set(column, index);
  }
  return index.get(said);
}

/** What a shape is to have: fields, and a link or none. */
export interface Relinked {
  data: readonly DataField[];
  dlink?: DataLink;
}

/** The link of a shape to another row of the same table. */
export const linkedTo = ({ data }: Shape, recordset: Recordset, row: DataRow, dlink: DataLink): Relinked => ({
  data: linkedFields(data, recordset, row),
  dlink: { ...dlink, row: row.id },
});

/** A shape without its row: values that came from there go, but for what the shape says itself. */
export function released(shape: Shape, { match }: DataLink, recordset: Recordset, row: DataRow | undefined): Relinked {
  const said = match && saidBy(shape, match.field);
  const data = shape.data ?? [];
  const columns = columnsOf(recordset);
  const cells = new Map(fieldPlaces(columns, data).map((at, i) => [at, row?.cells[columns[i]?.name ?? '']]));
  const isOfRow = ({ value }: DataField, at: number) => value === cells.get(at) && compared(value) !== said;
  return { data: data.map((field, at) => (isOfRow(field, at) ? { ...field, value: '' } : field)) };
}

/** Gives a draft shape its other row. */
export function relink(shape: Shape, { data, dlink }: Relinked): void {
  shape.data = data as DataField[];
  if (dlink) shape.dlink = dlink;
  else delete shape.dlink;
}
