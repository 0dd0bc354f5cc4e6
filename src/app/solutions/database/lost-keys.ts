import { deleteShapes } from '../../core/pages/delete.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import type { DbTable, TableColumn } from '../../generators/business/db-table.ts';
import { isKey } from './keys.ts';
import { ENDS } from './marks.ts';
import { keepColumns, relationshipsOn } from './references.ts';
import { isOnRight, isTable, RIGHT, rowPoint, setTable, type TableShape } from './table-rows.ts';

/** Leads the ends of a relationship, each on its side, to the rows with these names. */
function endAtRows(page: Page, line: string, names: ReadonlyMap<string, string>): void {
  for (const end of ENDS) {
    const glue = page.shapes[line]?.conn?.[end];
    const table = page.shapes[glue?.shape ?? ''];
    if (glue?.point === undefined || !isTable(table)) continue;
    const { cols } = table.sol.table;
    const row = cols.findIndex(({ name }) => name === names.get(table.id));
    const isRight = glue.point === RIGHT || isOnRight(glue.point, cols.length);
    if (row >= 0) glue.point = rowPoint(row, cols.length, isRight);
  }
}

/**
 * Changes a table as `setTable` does; a foreign key that it loses takes its relationship along, and one of several columns
 * goes on joining them when they get other names, and those that are left when one of them is lost.
 */
export function editTable(page: Page, id: string, table: DbTable, oldRows: readonly (number | undefined)[]): void {
  const now = plain(page);
  const old = now.shapes[id];
  const lessened = new Map<string, ReadonlyMap<string, string>>();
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
      const [{ from, to }, [first]] = [references[0]!, left];
      if (first && from !== to && left.length < references.length) {
        lessened.set(
          line,
          new Map([
            [from.id, first.column],
            [to.id, first.key],
          ]),
        );
      }
    }
    deleteShapes(
      page,
      lines.map(([line]) => line),
    );
  }
  setTable(page, id, table, oldRows);
  for (const [line, names] of lessened) endAtRows(page, line, names);
}
