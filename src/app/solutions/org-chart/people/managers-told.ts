import { store } from '../../../core/store/store.ts';
import type { Recordset } from '../../../core/types/index.ts';
import { ORG_ROLES, type OrgColumns } from './columns.ts';
import { managersIn, type Named } from './people-table.ts';
import { tablesOf } from './refresh-people.ts';

/**
 * Whom each row of a table names as the manager, as the charts of the drawing read it. Where none knows the table, its columns
 * are what they are called.
 */
export function managersTold(table: Recordset): ReadonlyMap<string, Named> {
  const tables = [...tablesOf(store.doc, { old: table, now: table }).values()];
  const known = tables.filter(({ managers }) => managers).sort((a, b) => b.rows.size - a.rows.size);
  if (known[0]?.managers) return known[0].managers.is;
  const called = (role: keyof OrgColumns) =>
    table.columns.find(name => ORG_ROLES.find(one => one.role === role)!.header.test(name));
  const [name, reportsTo] = [called('name'), called('reportsTo')];
  return name && reportsTo ? managersIn(table, { name, reportsTo }) : new Map();
}
