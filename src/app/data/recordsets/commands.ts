/*
 * Defines the commands that bring tables into a drawing, keep them up to date and tie their rows
 * to shapes. Commands look recordsets up by id in the store when they run, and end quietly when
 * the one named is gone. Several open a dialog when called without details and do the work when
 * called with them. Linking passes through `linkShapes`, which compares each shape as it was with
 * its new row, so that a shape named after its old row takes the new name.
 */
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Recordset, RichText, Shape } from '../../core/types/index.ts';
import { readers } from '../../files/readers.ts';
import { bridge } from '../../lib/bridge.ts';
import { clipboardTable } from '../../lib/tables/clipboard-table.ts';
import { DATA_FILES, pickDataFile } from '../../lib/tables/pick-data-file.ts';
import { isRecord, textsOf } from '../../lib/untrusted.ts';
import { def, run, runsForDrawing } from '../../ui/commands.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { SHAPE_TEXT } from './auto-link.ts';
import { asInWorkbook } from './column-kinds.ts';
import { importTable } from './import-table.ts';
import { noteSource } from './known-sources.ts';
import { fieldPlaces, linkRow } from './link-row.ts';
import { columnsOf, rowsById } from './recordset.ts';
import { refreshData } from './refresh.ts';
import { droppedRowHooks, linkedRowHooks } from './row-homes.ts';
import { namesRows } from './row-names.ts';

export const recordsetById = (id: unknown): Recordset | undefined =>
  store.doc.recordsets.find(recordset => recordset.id === id);

/** The recordset that the External Data window shows. */
export const currentRecordset = (): Recordset | undefined => recordsetById(store.externalRs) ?? store.doc.recordsets[0];

/** A command's argument names a recordset by its id, alone or as `rs`. */
const namedRecordset = (arg: unknown) => recordsetById(isRecord(arg) ? arg.rs : arg);

const hasRecordsets = () => store.doc.recordsets.length > 0;

export const showExternalData = () => store.setPane('externalData', true);

/** Changes one recordset in the drawing. */
function change(label: string, id: string, recipe: (recordset: Recordset) => void): void {
  // The place is looked up in the store's document and used in the draft. An id that no recordset
  // has executes nothing.
  const at = store.doc.recordsets.findIndex(recordset => recordset.id === id);
  if (at >= 0) store.execDoc(label, doc => recipe(doc.recordsets[at]!));
}

/** Ends links of shapes, on every page. */
function unlink(doc: Doc, before: Doc, isMeant: (link: { rs: string; row: string }, page: string) => boolean): void {
  // Links are read from `before` and deleted from the draft at the same page index, so the draft
  // must still have its pages in the same order.
  for (const [at, { id: page, shapes }] of before.pages.entries()) {
    for (const { id, dlink } of Object.values(shapes))
      if (dlink && isMeant(dlink, page)) delete doc.pages[at]!.shapes[id]!.dlink;
  }
}

def('quickImport', {
  label: 'Quick Import',
  icon: 'fileInput',
  run: async () => {
    const file = await pickDataFile('Quick Import');
    if (!file) return;
    // Empty sheets don't count: a workbook with one filled sheet and two empty ones is imported
    // without asking, while two filled ones open the dialog.
    const [table, ...more] = file.tables.filter(({ rows }) => rows.length > 0);
    if (!table) store.showToast("That file doesn't have any rows to import.", 'error');
    else if (more.length > 0) store.openDialog('importData', { ...file });
    else await importTable(table, { source: file.path, link: true });
  },
});

const TABLES = new Set(['csv', 'tsv', 'ods', 'xls', 'xlsb']);

// Who opens a workbook like a drawing learns where it belongs.
readers.add({
  // Some workbooks are known by the part inside them, whatever their extension; the other tables
  // go by extension alone.
  takes: ({ ext, parts }) => parts.has('xl/workbook.xml') || TABLES.has(ext),
  read() {
    throw new Error('It holds tables and no drawing. Data > Quick Import brings these into a drawing.');
  },
});

def('customImport', {
  label: 'Custom Import',
  icon: 'database',
  run: async () => {
    const file = await pickDataFile('Custom Import');
    if (file) store.openDialog('importData', { ...file });
  },
});

def('pasteData', {
  label: 'Paste Data',
  icon: 'paste',
  tip: 'Use cells you copied from a spreadsheet or a web page table as external data.',
  run: async () => {
    const table = await clipboardTable();
    if (!table || table.rows.length < 2)
      store.showToast('Copy some cells first: a header row and at least one row of data.');
    else store.openDialog('importData', { path: '', name: 'Pasted data', tables: [asInWorkbook(table)] });
  },
});

def('refreshAll', {
  label: 'Refresh All',
  icon: 'refresh',
  enabled: () => store.doc.recordsets.some(({ source }) => source),
  // A drawing may not make the program read whatever file it names.
  run: () => refreshData(undefined, runsForDrawing()),
});

def('configureRefresh', {
  label: 'Configure Refresh...',
  icon: 'settings',
  tip: 'For each data source: how often to refresh, the unique identifier, keeping your edits, and the source file.',
  enabled: hasRecordsets,
  run: (arg?: unknown) => {
    // Without settings the command just opens its dialog.
    if (!isRecord(arg)) return store.openDialog('configureRefresh');
    const { id, every, onOpen, keepEdits, key, source } = arg;
    const old = recordsetById(id);
    if (!old) return;
    // What is no number becomes 0, and the rest is held between 0 and a day: 2000 gives 1440, and
    // -5 gives 0. At 0 `every` is left out below, which means no refresh by the clock.
    const minutes = Math.min(1440, Math.max(0, Number(every) || 0));
    // These options replace the old ones as a whole, so one that the argument doesn't mention is
    // switched off.
    const refresh = {
      ...(minutes > 0 && { every: minutes }),
      ...(onOpen === true && { onOpen }),
      ...(keepEdits === true && { keepEdits }),
    };
    change('Configure Refresh', old.id, recordset => {
      // A recordset that has no options equals an empty set of them, so confirming unchanged
      // settings doesn't write an empty object into it.
      if (JSON.stringify(old.refresh ?? {}) !== JSON.stringify(refresh)) recordset.refresh = refresh;
      // A key that is no column would identify no rows, so the old one stays.
      if (typeof key === 'string' && old.columns.includes(key)) recordset.key = key;
      if (typeof source === 'string' && source && !runsForDrawing()) readFrom(recordset, source);
    });
  },
});

/** From now on the rows come from another file: from the sheet of the same name, or its first. */
function readFrom(recordset: Recordset, source: string): void {
  // Naming the same file again must not forget which of its sheets was used.
  if (recordset.source === source) return;
  recordset.source = source;
  delete recordset.sheet;
}

def('changeDataSource', {
  label: 'Change Data Source...',
  needs: 'argument',
  run: async (arg?: unknown) => {
    const recordset = namedRecordset(arg);
    if (!recordset) return;
    // There is no path when the dialog is cancelled or the program has no bridge.
    const path = await bridge?.openDialog({ title: 'Change Data Source', filters: DATA_FILES });
    if (!path) return;
    noteSource(path);
    // The new source has to be in the drawing before the refresh, which is given nothing but the
    // id.
    change('Change Data Source', recordset.id, changed => readFrom(changed, path));
    await refreshData([recordset.id]);
  },
});

def('renameDataSource', {
  label: 'Rename Data Source',
  needs: 'argument',
  run: (arg?: unknown) => {
    const recordset = namedRecordset(arg);
    if (!recordset || !isRecord(arg)) return;
    const { id: rs, name } = recordset;
    // Without a name the command asks for one, then runs itself again with the id and the typed
    // text, so the renaming happens in one place.
    if (typeof arg.name !== 'string') {
      const onOk = (typed: string) => void run('renameDataSource', { rs, name: typed });
      return store.openDialog('prompt', { title: 'Rename Data Source', label: 'Name', value: name, onOk });
    }
    const typed = arg.name.trim();
    if (!typed) return;
    change('Rename Data Source', rs, changed => {
      changed.name = typed;
    });
  },
});

def('removeDataSource', {
  label: 'Remove Data Source',
  needs: 'argument',
  run: (arg?: unknown) => {
    const { doc } = store;
    const recordset = namedRecordset(arg);
    if (!recordset) return;
    const { id } = recordset;
    const at = doc.recordsets.indexOf(recordset);
    // The links go in the same step as the recordset, so no shape is left pointing at a table that
    // is gone.
    store.execDoc('Remove Data Source', draft => {
      draft.recordsets.splice(at, 1);
      unlink(draft, doc, ({ rs }) => rs === id);
    });
  },
});

def('columnSettings', {
  label: 'Column Settings...',
  enabled: hasRecordsets,
  run: (arg?: unknown) => {
    const recordset = namedRecordset(arg) ?? currentRecordset();
    if (recordset) store.openDialog('columnSettings', { rs: recordset.id });
  },
});

def('linkData', {
  label: 'Automatically Link',
  icon: 'link2',
  enabled: hasRecordsets,
  run: () => store.openDialog('autoLink'),
});

/**
 * What a shape's linked row says in its columns, the identifier first; of a row that is gone, what the shape has of it. One
 * whose link was removed is taken for a shape of the table that is `next`.
 */
function linkedValues({ data = [], dlink }: Shape, next: Recordset): [column: string, value: string][] {
  const recordset = recordsetById(dlink?.rs) ?? next;
  const row = dlink && rowsById(recordset).get(dlink.row);
  // The comparison is 0 for two ordinary columns, so they keep their order behind the identifier:
  // Name, Room, ID with the key ID becomes ID, Name, Room.
  const columns = columnsOf(recordset).toSorted(
    (a, b) => Number(b.name === recordset.key) - Number(a.name === recordset.key),
  );
  // The places follow the sorted columns, so that `places[i]` below belongs to the same column as
  // `name`.
  const places = fieldPlaces(columns, data);
  return columns.map(({ name }, i) => [name, (row?.cells[name] ?? data[places[i]!]?.value ?? '').trim()]);
}

/** The text of a shape that was called as its old row says, and now is as the new one says; nothing for other texts. */
function newText(shape: Shape, recordset: Recordset, row: string): RichText | undefined {
  const text = plainTextOf(shape).trim();
  const cells = rowsById(recordset).get(row)?.cells ?? {};
  const [first] = shape.text?.paras ?? [];
  const { rs, row: old, match } = shape.dlink ?? {};
  const key = (recordsetById(rs) ?? recordset).key;
  const isName = (column: string) => namesRows({ key }, column);
  // As the identifier comes first, it wins when two columns say the same. Empty values are passed
  // over, or a shape without text would seem to be named by a blank cell.
  const [said] = linkedValues(shape, recordset).find(([name, value]) => value && value === text && isName(name)) ?? [];
  // The row itself may have got another name since.
  const isAgain = rs === recordset.id && old === row && match?.field === SHAPE_TEXT && isName(match.column);
  const column = said ?? (isAgain ? match.column : undefined);
  // A row of another table may lack that column, and then its identifier stands in. A cell that is
  // there but blank gives no new text.
  const is = column && (cells[column] ?? cells[recordset.key])?.trim();
  // A field says what the new row does by itself.
  if (!first || !is || is === text || first.runs.some(({ f }) => f)) return undefined;
  // The new text is a single run in the style of the old first run. A shape that says "Ann", as
  // the Name of its old row does, says "Bob" when the Name in the new row is Bob; further
  // paragraphs are dropped.
  const s = first.runs[0]?.s;
  return { paras: [{ ...first, runs: [{ t: is, ...(s && { s }) }] }] };
}

/** Links shapes of the current page to a row, shows its data on them and selects them. */
function linkShapes(recordset: Recordset, row: string, ids: readonly string[]): void {
  if (ids.length === 0 || !rowsById(recordset).has(row)) return;
  // Kept from before the change: `newText` needs the old link and text, and the hooks are given
  // this page too.
  const before = store.docPage;
  // What the hooks change belongs to the same step as the link itself.
  store.asOneStep(() => {
    const isDone = store.exec('Link to Row', (doc, page) => {
      for (const id of ids) {
        const text = newText(before.shapes[id]!, recordset, row);
        linkRow(page.shapes[id]!, recordset, row);
        if (text) page.shapes[id]!.text = text;
      }
      showLinked(doc, page, recordset, ids);
      return [...ids];
    });
    // When the linking didn't go through, no hook hears of it.
    for (const hook of isDone ? linkedRowHooks : []) hook(ids, before);
  });
}

def('linkRow', {
  label: 'Link to Row',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return showExternalData();
    const recordset = recordsetById(arg.rs);
    // In recorded macros the selected shape goes unnamed.
    const shape = store.docPage.shapes[String(arg.shape ?? store.sel[0])];
    if (!recordset || !shape || shape.kind === 'line') return;
    const row = String(arg.row);
    // The first hook that returns true has dealt with the row, so later hooks aren't asked and the
    // usual linking is left out.
    if (!droppedRowHooks.some(hook => hook(recordset, row, shape))) linkShapes(recordset, row, [shape.id]);
  },
});

def('linkRowToSelection', {
  label: 'Link to Selected Shapes',
  enabled: () => store.sel.length > 0,
  needs: 'argument',
  run: (arg?: unknown) => {
    const recordset = isRecord(arg) ? recordsetById(arg.rs) : undefined;
    // Lines in the selection are passed over. If nothing else is selected, `linkShapes` gets no
    // ids and does nothing.
    const shapes = store.selShapes.filter(({ kind }) => kind !== 'line');
    if (recordset)
      linkShapes(
        recordset,
        String((arg as { row?: unknown }).row),
        shapes.map(({ id }) => id),
      );
  },
});

def('unlinkData', {
  label: 'Unlink from Row',
  enabled: () => store.selShapes.some(({ dlink }) => dlink),
  run: () => {
    const linked = store.selShapes.filter(({ dlink }) => dlink);
    store.exec('Unlink', (_, page) => {
      for (const { id } of linked) delete page.shapes[id]!.dlink;
    });
  },
});

def('unlinkRows', {
  label: 'Unlink',
  needs: 'argument',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return;
    const rows = new Set(textsOf(arg.rows));
    const { doc, pageId } = store;
    // The page, the recordset and the row must all agree: links to the same row on other pages
    // stay, as do links to a row of another recordset with an equal id.
    const isMeant = (link: { rs: string; row: string }, page: string) =>
      page === pageId && link.rs === arg.rs && rows.has(link.row);
    store.exec('Unlink', draft => unlink(draft, doc, isMeant));
  },
});

def('refreshConflictsDlg', {
  label: 'Refresh Conflicts',
  icon: 'warning',
  run: () => store.openDialog('refreshConflicts'),
});
