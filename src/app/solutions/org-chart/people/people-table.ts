import type { DataRow, Page, Recordset } from '../../../core/types/index.ts';
import { inShort } from '../../../data/recordsets/auto-link.ts';
import { type Renewed, rowBefore } from '../../../data/recordsets/moved-rows.ts';
import { managerOf } from '../positions.ts';
import { type Naming, namingsOf } from './naming.ts';
import { filledFields, type PeopleColumns, peopleColumns } from './people-columns.ts';
import { staffOf } from './staff.ts';

/** Whom a row names as its manager. */
export interface Named {
  /** As it stands in the table; empty for nobody. */
  said: string;
  /** The manager's row, if there is one. */
  row?: string;
  /** The rows of all who are called so, if there are several. */
  namesakes?: readonly string[];
}

/** A table that was read again, as the people of a page know it. */
export interface PeopleTable {
  /** The rows of a page's people, by their cards. */
  rows: ReadonlyMap<string, string>;
  columns: PeopleColumns & { name: string };
  /** How the cards name their managers. */
  namings: readonly Naming[];
  /** The managers that the table named before, and those that it names now, by rows; none when no column does. */
  managers: { was: ReadonlyMap<string, Named>; is: ReadonlyMap<string, Named> } | undefined;
}

const NOBODY: Named = { said: '' };

const kept = new WeakMap<Recordset, Map<string, ReadonlyMap<string, Named>>>();

/** Whom each row of a table names as the manager, and those whose rows are `gone`. Pages mostly find the same columns. */
export function managersIn(
  table: Recordset,
  { name, title, type, id, reportsTo }: PeopleTable['columns'],
  gone: readonly DataRow[] = [],
): ReadonlyMap<string, Named> {
  const roles = { name, title, type, id, reportsTo };
  const key = JSON.stringify(roles);
  const known = kept.get(table) ?? new Map<string, ReadonlyMap<string, Named>>();
  kept.set(table, known);
  const found = known.get(key);
  if (found) return found;

  const columns = [...new Set([...table.columns, ...Object.values(roles).filter(column => column !== undefined)])];
  const places = Object.fromEntries(
    Object.entries(roles).flatMap(([role, column]) => (column === undefined ? [] : [[role, columns.indexOf(column)]])),
  );
  const rows = [...table.rows, ...gone].filter(({ cells }) => cells[name]?.trim());
  const cellsOf = ({ cells }: DataRow) => columns.map(column => cells[column] ?? '');
  const { managers, missing, namesakes, rings } = staffOf(rows.map(cellsOf), { name: 0, ...places });
  const ringed = new Set(rings.map(([first]) => first));
  const named = new Map(
    rows.map(({ id: row, cells }, at): [string, Named] => {
      const manager = managers[at];
      if (manager === undefined && !missing.has(at) && !ringed.has(at)) return [row, NOBODY];
      const others = namesakes.get(at)?.map(one => rows[one]!.id);
      const said = inShort(cells[reportsTo!]);
      return [
        row,
        { said, ...(manager !== undefined && { row: rows[manager]!.id }), ...(others && { namesakes: others }) },
      ];
    }),
  );
  known.set(key, named);
  return named;
}

/** Finds out how the people of a plain page are linked to a table that was read again. */
export function peopleTable(page: Page, linked: readonly string[], renewed: Renewed): PeopleTable {
  const { old, now } = renewed;
  const rows = new Map(linked.map(id => [id, page.shapes[id]!.dlink!.row]));
  const people = new Map(
    linked.flatMap(id => {
      const row = rowBefore(renewed, rows.get(id)!);
      return row ? [[id, row] as const] : [];
    }),
  );
  const namings = namingsOf(page, linked);
  let columns = peopleColumns(page, people, old, namings);
  if (!columns.reportsTo && namings.length > 0) {
    // The field is left of a column that had another name.
    namings.push(...namingsOf(page, linked, filledFields(page, people.keys(), old)));
    columns = peopleColumns(page, people, old, namings);
  }
  // Where nobody has a manager, the table has to tell by what people name theirs.
  const hasManagers = linked.some(id => managerOf(page, id) !== undefined);
  const all = { ...columns, name: columns.name ?? old.key, ...(!hasManagers && { id: undefined }) };
  const managers = all.reportsTo ? { was: managersIn(old, all, old.gone), is: managersIn(now, all) } : undefined;
  return { rows, columns: all, namings, managers };
}
