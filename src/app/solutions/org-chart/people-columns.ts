import type { DataRow, Page, Recordset, Shape } from '../../core/types/index.ts';
import { compared } from '../../data/recordsets/auto-link.ts';
import { fieldPlaces } from '../../data/recordsets/link-row.ts';
import { columnsOf } from '../../data/recordsets/recordset.ts';
import { fieldOf, nameOf, titleOf } from './fields.ts';
import { best, type Naming } from './naming.ts';

/** What the columns of a table say about the people of a chart. */
interface PeopleColumns {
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
  naming?: Naming,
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
  return {
    name: columnOf(nameOf),
    title: columnOf(titleOf),
    type: columnOf(shape => fieldOf(shape, 'Type')),
    reportsTo: columnWith(naming?.reportsTo),
    id: columnWith(naming?.id),
  };
}
