import { deleteShapes } from '../../core/pages/delete.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { DbTable, TableColumn } from '../../generators/business/db-table.ts';
import { isKey, pageTables, relationshipsOf } from './references.ts';
import { isTable, setTable } from './table-rows.ts';

/** Changes a table as `setTable` does; a foreign key that it loses takes its relationship along. */
export function editTable(page: Page, id: string, table: DbTable, oldRows: readonly (number | undefined)[]): void {
  const now = plain(page);
  const old = now.shapes[id];
  if (isTable(old)) {
    const { cols } = old.sol.table;
    const isLost = (column: TableColumn) =>
      isKey(column, 'FK') && !isKey(table.cols[oldRows.indexOf(cols.indexOf(column))], 'FK');
    const lines = [...relationshipsOf(now, pageTables(now))].filter(
      ([, said]) => said.length > 0 && said.every(({ from, column }) => from.id === id && isLost(column)),
    );
    deleteShapes(
      page,
      lines.map(([line]) => line),
    );
  }
  setTable(page, id, table, oldRows);
}
