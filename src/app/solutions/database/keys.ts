import { type DbTable, type TableColumn, uniqueSets } from '../../generators/business/db-table.ts';
import { sameName } from './parse-sql.ts';
import type { TableShape } from './table-rows.ts';

export const isKey = (column: TableColumn | undefined, key: 'PK' | 'FK' | 'UK'): boolean =>
  Boolean(column?.key?.includes(key));

export const primaryKeys = ({ sol }: TableShape): TableColumn[] => primaryOf(sol.table);

const primaryOf = ({ cols }: DbTable) => cols.filter(column => isKey(column, 'PK'));

/** Whether no two rows of a table have the same values in these columns. */
export function areUnique(table: DbTable, columns: readonly TableColumn[]): boolean {
  const primary = primaryOf(table);
  const isWhole = primary.length > 0 && primary.every(key => columns.includes(key));
  const isSet = uniqueSets(table).some(set => set.every(column => columns.includes(column)));
  return isWhole || isSet || columns.some(column => isKey(column, 'UK'));
}

/** Primary keys first, as a table shows them; all else keeps its order. */
export const keysFirst = <T>(rows: readonly T[], columnOf: (row: T) => TableColumn): T[] =>
  rows.toSorted((a, b) => Number(isKey(columnOf(b), 'PK')) - Number(isKey(columnOf(a), 'PK')));

/** What ends the names of several things, and what stands there when it is one. */
const PLURALS: readonly [RegExp, string][] = [
  [/ies$/i, 'y'],
  [/(?<=ss|us|x|ch|sh)es$/i, ''],
  [/(?<=[^s])s$/i, ''],
];

/** What a table is called in foreign keys: without its schema, one of its rows or all. */
function calledAs({ sol }: TableShape): string[] {
  const name = sol.table.name.slice(sol.table.name.lastIndexOf('.') + 1);
  return [name, ...PLURALS.flatMap(([ending, one]) => (ending.test(name) ? name.replace(ending, one) : []))];
}

/** Whether a column is called like a table's "id", such as "customer_id". */
export const isNamedFor = (table: TableShape, { name }: TableColumn): boolean =>
  calledAs(table).some(called => sameName(`${called}id`, name.replace(/_(?=id$)/i, '')));

/** Whether its name ends like that and says before it in which role, such as "billing_address_id" or "homeAddressId". */
export const isRoleOf = (table: TableShape, { name }: TableColumn): boolean =>
  calledAs(table).some(called => {
    const role = name.replace(/_?id$/i, '').slice(0, -called.length);
    const rest = name.slice(role.length);
    const isApart = /_$/.test(role) || (/[a-z\d]$/.test(role) && /^[A-Z]/.test(rest));
    return called !== '' && isApart && isNamedFor(table, { name: rest });
  });

/** The key of a table that is called like a foreign key. An "id" alone tells nothing. */
export const keyCalled = (to: TableShape, { name }: TableColumn): TableColumn | undefined =>
  sameName(name, 'id') ? undefined : primaryKeys(to).find(key => sameName(key.name, name));

export const keyNamedBy = (column: TableColumn, to: TableShape): TableColumn | undefined =>
  keyCalled(to, column) ?? (isNamedFor(to, column) ? primaryKeys(to)[0] : undefined);
