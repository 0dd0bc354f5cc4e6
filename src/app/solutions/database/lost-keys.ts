import { deleteShapes } from '../../core/pages/delete.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { DbTable, TableColumn } from '../../generators/business/db-table.ts';
import { isKey } from './keys.ts';
import { keepColumns, relationshipsOn } from './references.ts';
import { isTable, setTable, type TableShape } from './table-rows.ts';

/**
 * Changes a table as `setTable` does; a foreign key that it loses takes its relationship along, and one of several columns
 * goes on joining them when they get other names.
 */
export function editTable(page: Page, id: string, table: DbTable, oldRows: readonly (number | undefined)[]): void {
  const now = plain(page);
  const old = now.shapes[id];
  if (isTable(old)) {
    const { cols } = old.sol.table;
    const columnNow = (column: TableColumn) => table.cols[oldRows.indexOf(cols.indexOf(column))];
    const isLost = (column: TableColumn) => isKey(column, 'FK') && !isKey(columnNow(column), 'FK');
    const said = [...relationshipsOn(now)];
    const lines = said.filter(
      ([, said]) => said.length > 0 && said.every(({ from, column }) => from.id === id && isLost(column)),
    );
    const nameIn = (shape: TableShape, column: TableColumn) => (shape === old ? columnNow(column) : column)?.name;
    for (const [line, references] of said) {
      if (references.length < 2 || !references.some(({ from, to }) => from === old || to === old)) continue;
      const left = references.flatMap(({ from, column, to, key }) => {
        const names = { column: nameIn(from, column), key: nameIn(to, key) };
        return names.column !== undefined && names.key !== undefined ? { column: names.column, key: names.key } : [];
      });
      keepColumns(page.shapes[line]!, left);
    }
    deleteShapes(
      page,
      lines.map(([line]) => line),
    );
  }
  setTable(page, id, table, oldRows);
}
