import type { DataRow, Page, Recordset, Shape } from '../../../core/types/index.ts';
import { compared } from '../../../data/recordsets/auto-link.ts';
import { fieldPlaces } from '../../../data/recordsets/link-row.ts';
import type { Renewed } from '../../../data/recordsets/moved-rows.ts';
import { columnsOf, rowsById } from '../../../data/recordsets/recordset.ts';
import { renamedColumns } from '../../../data/recordsets/renamed-columns.ts';
import { fieldOf, nameOf, titleOf } from '../fields.ts';
import { best, NAME, type Naming } from './naming.ts';

/** What the columns of a table say about the people of a chart. */
export interface PeopleColumns {
  name?: string;
  title?: string;
  /** Holds the type of the position. */
  type?: string;
  /** Names the manager, by what stands in the column `id` of the manager's row. */
  reportsTo?: string;
  id?: string;
}

/** Finds the columns by what some people of a plain page and their rows say. */
export function peopleColumns(
  page: Page,
  people: ReadonlyMap<string, DataRow>,
  old: Recordset,
  namings: readonly Naming[] = [],
): PeopleColumns {
  const { columns } = old;
  const says = (id: string, column: string) => compared(people.get(id)?.cells[column]);
  const columnOf = (said: (shape: Shape) => string) => {
    const count = (column: string) =>
      [...people.keys()].filter(id => says(id, column) && says(id, column) === compared(said(page.shapes[id]!))).length;
    return best(columns, count, people.size);
  };

  const columnWith = (field: string | undefined) => {
    for (const id of people.keys()) {
      const { data = [] } = page.shapes[id]!;
      const at = data.findIndex(({ key }) => key === field);
      const column = at < 0 ? undefined : columnsOf(old)[fieldPlaces(columnsOf(old), data).indexOf(at)];
      if (column) return column.name;
    }
    return undefined;
  };
  // Of a column that was called otherwise before, the field stays.
  const naming = namings.find(({ reportsTo, id }) => columnWith(reportsTo) && (id === NAME || columnWith(id)));
  return {
    name: columnOf(nameOf),
    title: columnOf(titleOf),
    type: columnOf(shape => fieldOf(shape, 'Type')),
    reportsTo: columnWith(naming?.reportsTo),
    id: columnWith(naming?.id),
  };
}

/** The fields of some shapes of a plain page that the columns of a table fill. */
export const filledFields = (page: Page, ids: Iterable<string>, recordset: Recordset): ReadonlySet<string> =>
  new Set(
    [...ids].flatMap(id => {
      const { data = [] } = page.shapes[id]!;
      return fieldPlaces(columnsOf(recordset), data).flatMap(at => data[at]?.key ?? []);
    }),
  );

/**
 * A table after it was read again, with the columns that it had: one that is called otherwise now has the new values, and
 * one that is gone keeps the last ones.
 */
export function withOldColumns({ old, now }: Renewed): Recordset {
  const lost = old.columns.filter(column => !now.columns.includes(column));
  if (lost.length === 0) return now;
  const before = rowsById(old);
  const renamed = renamedColumns(old, now);
  const rows = now.rows.map(row => {
    const last = before.get(row.id)?.cells ?? {};
    const values = lost.map(column => {
      const source = renamed.get(column);
      return [column, (source === undefined ? last[column] : row.cells[source]) ?? ''];
    });
    return { ...row, cells: { ...row.cells, ...Object.fromEntries(values) } };
  });
  return { ...now, columns: [...now.columns, ...lost], rows };
}
