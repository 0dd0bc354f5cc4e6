import { store } from '../../core/store/store.ts';
import type { LinkMatch } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { inTurns } from '../../lib/pieces.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { autoLinkShapes, bestMatch, countLinked } from './auto-link.ts';
import { noteSource } from './known-sources.ts';
import { readyToLink, recordsetFrom } from './recordset.ts';

export interface ImportOptions {
  /** Path of the file that the table was read from; empty for pasted data. */
  source: string;
  /** Links the rows to the shapes of the current page that have the same text or field. */
  link: boolean;
  /** The column that identifies rows. */
  key?: string;
  /** What to compare; where most rows find their shapes when missing. */
  match?: LinkMatch;
}

/** Puts a table into the drawing and shows it in the External Data window. */
export async function importTable(sheet: TableSheet, options: ImportOptions): Promise<void> {
  const { source, link, key } = options;
  const recordset = await inTurns(recordsetFrom(sheet, source, undefined, key));
  const match = link ? (options.match ?? (await inTurns(bestMatch(store.docPage, recordset)))) : undefined;
  if (match) await inTurns(readyToLink(recordset));
  if (source) noteSource(source);
  let linked: string[] = [];
  const isDone = store.exec('Import Data', (doc, page) => {
    doc.recordsets.push(recordset);
    if (!match) return;
    linked = autoLinkShapes(page, recordset, match);
    showLinked(doc, page, recordset, linked);
  });
  if (!isDone) return;
  const count = countLinked(store.docPage, recordset.id, linked);
  store.externalRs = recordset.id;
  store.setPane('externalData', true);
  const invites = link && recordset.rows.length > 0;
  const next =
    count > 0 ? ` Linked ${counted(count, 'shape')}.` : invites ? ' Drag rows onto shapes to link them.' : '';
  store.showToast(`Imported ${counted(recordset.rows.length, 'row')} from ${recordset.name}.${next}`);
  // Rows are dragged onto shapes next; the table is there already.
  if (!match) void inTurns(readyToLink(recordset));
}
