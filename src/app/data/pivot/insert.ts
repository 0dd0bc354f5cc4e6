import { type Recipe, store } from '../../core/store/store.ts';
import type { Recordset } from '../../core/types/index.ts';
import { inTurns } from '../../lib/pieces.ts';
import { pickDataFile } from '../../lib/tables/pick-data-file.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { noteSource } from '../recordsets/known-sources.ts';
import { recordsetFrom } from '../recordsets/recordset.ts';
import { insertPivot } from './diagram.ts';

/** Puts a diagram of a table on the page, in the upper part of the view; the drawing keeps the table. */
export function insertDiagram(recordset: Recordset): void {
  const { x, y } = viewCenter();
  const recipe: Recipe = (doc, page) => {
    if (!store.doc.recordsets.some(({ id }) => id === recordset.id)) doc.recordsets.push(recordset);
    return [insertPivot(doc, page, recordset, x, Math.max(1, y - 2))];
  };
  if (store.exec('Insert PivotDiagram', recipe, { arranges: true }))
    store.showToast('Choose a node, then Add Category to break it down.');
}

/** Asks for a file, and for one of its tables when it has several; puts the diagram of that on the page. */
export async function insertFromFile(): Promise<void> {
  const file = await pickDataFile('Data for the PivotDiagram');
  if (!file) return;
  const tables = file.tables.filter(({ rows }) => rows.length > 1);
  if (tables.length === 0) return store.showToast("That file doesn't have any rows to import.", 'error');
  const use = async (table: TableSheet) => {
    const recordset = await inTurns(recordsetFrom(table, file.path));
    noteSource(file.path);
    insertDiagram(recordset);
  };
  if (tables.length === 1) return use(tables[0]!);
  store.openDialog('choose', {
    title: 'New PivotDiagram',
    label: 'Data',
    options: tables.map(({ name, rows }, value) => ({ value, label: `${name} (${rows.length - 1})` })),
    onOk: (at: number) => use(tables[at]!),
  });
}
