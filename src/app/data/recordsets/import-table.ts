import { store } from '../../core/store/store.ts';
import type { Doc, LinkMatch, Recordset } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { base, stemOf } from '../../lib/file-name.ts';
import { inTurns } from '../../lib/pieces.ts';
import type { TableSheet } from '../../lib/tables/table-sheet.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { autoLinkShapes, bestMatch, byWhat, countLinked } from './auto-link.ts';
import { noteSource } from './known-sources.ts';
import { readyToLink, recordsetFrom } from './recordset.ts';

/** What the user is told when no shape says what a row does. */
export const noneMatched = ({ rows }: Pick<Recordset, 'rows'>): string =>
  `None of ${counted(rows.length, 'row')} matched a shape.`;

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

/** A name for a table that no other one has: with that of its file, such as "Sheet1 (people)", or with a number. */
function freeName({ recordsets }: Doc, { name, source }: Recordset): string {
  const isTaken = (wanted: string) => recordsets.some(other => other.name === wanted);
  if (!isTaken(name) && !recordsets.some(({ sheet }) => sheet === name)) return name;
  const whole = source && stemOf(base(source)) !== name ? `${name} (${stemOf(base(source))})` : name;
  let free = whole;
  for (let time = 2; isTaken(free); time++) free = `${whole} ${time}`;
  return free;
}

/** Puts a table into the drawing and shows it in the External Data window. */
export async function importTable(sheet: TableSheet, options: ImportOptions): Promise<void> {
  const { source, link, key } = options;
  const recordset = await inTurns(recordsetFrom(sheet, source, undefined, key));
  recordset.name = freeName(store.doc, recordset);
  const match = link ? (options.match ?? (await inTurns(bestMatch(store.docPage, recordset)))) : undefined;
  if (match) await inTurns(readyToLink(recordset));
  if (source) noteSource(source);
  let linked: string[] = [];
  const isDone = store.exec('Import Data', (doc, page) => {
    // One that nobody has named is told apart, too.
    const namesake = store.doc.recordsets.findIndex(
      ({ name, sheet, source }) => name === sheet && name === recordset.sheet && stemOf(base(source)) !== name,
    );
    if (namesake >= 0 && recordset.name !== recordset.sheet)
      doc.recordsets[namesake]!.name = freeName(store.doc, store.doc.recordsets[namesake]!);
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
  const hasShapes = store.docPage.root.length > 0;
  const none = invites && hasShapes ? ` ${noneMatched(recordset)}` : '';
  const next =
    match && count > 0
      ? ` Linked ${counted(count, 'shape')}${byWhat(match)}.`
      : invites
        ? `${none} Drag rows onto shapes to link them.`
        : '';
  store.showToast(`Imported ${counted(recordset.rows.length, 'row')} from ${recordset.name}.${next}`);
  // Rows are dragged onto shapes next; the table is there already.
  if (!match) void inTurns(readyToLink(recordset));
}
