import { store } from '../../core/store/store.ts';
import { inTurns } from '../../lib/pieces.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { counted } from '../counted.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { autoLinkShapes, bestMatch, countLinked, SHAPE_TEXT } from './auto-link.ts';
import { noteSource } from './known-sources.ts';
import { readyToLink, recordsetFrom } from './recordset.ts';

export interface ImportOptions {
  /** Path of the file that the table was read from; empty for pasted data. */
  source: string;
  /** Links the rows to the shapes of the current page that have the same text or field. */
  link: boolean;
  /** The column that identifies rows. */
  key?: string;
  /** The column to compare; the one that links most shapes when missing. */
  match?: string;
  field?: string;
}

/** Puts a table into the drawing and shows it in the External Data window. */
export async function importTable(sheet: TableSheet, options: ImportOptions): Promise<void> {
  const { source, link, key, match, field = SHAPE_TEXT } = options;
  const recordset = await inTurns(recordsetFrom(sheet, source, undefined, key));
  const column = link ? (match ?? (await inTurns(bestMatch(store.docPage, recordset, field)))) : undefined;
  if (column) await inTurns(readyToLink(recordset));
  if (source) noteSource(source);
  let linked: string[] = [];
  const isDone = store.exec('Import Data', (doc, page) => {
    doc.recordsets.push(recordset);
    if (!column) return;
    linked = autoLinkShapes(page, recordset, column, field);
    showLinked(doc, page, recordset, linked);
  });
  if (!isDone) return;
  const count = countLinked(store.docPage, recordset.id, linked);
  store.externalRs = recordset.id;
  store.setPane('externalData', true);
  const next = !link ? '' : count > 0 ? ` Linked ${counted(count, 'shape')}.` : ' Drag rows onto shapes to link them.';
  store.showToast(`Imported ${counted(recordset.rows.length, 'row')} from ${recordset.name}.${next}`);
  // Rows are dragged onto shapes next; the table is there already.
  if (!column) void inTurns(readyToLink(recordset));
}
