/*
 * Joins SQL scripts to the page: one command draws tables from a script, another writes the page's
 * tables to a file, and two hooks open the table dialog. Import parses the whole script before it
 * opens a change on the store, so a script without tables leaves the drawing alone. Export builds
 * its text first, saves it, and only then tells what had to be left out. The hooks return true
 * once they have opened the dialog and false when the shape or key is not theirs.
 */
import { keyHooks } from '../../core/registries/canvas.ts';
import { dblClickHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { base } from '../../lib/file-name.ts';
import { inTurns } from '../../lib/pieces.ts';
import { readUserFile } from '../../lib/user-files.ts';
import { def } from '../../ui/commands.ts';
import { info } from '../../ui/message.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { clearOfOthers, viewCenter } from '../../ui/view-area.ts';
import { buildDbTables } from './build-tables.ts';
import { pageScript } from './page-sql.ts';
import { scriptTables } from './parse-sql.ts';
import { pageTables } from './references.ts';
import { isTable } from './table-rows.ts';

/** Lines that a message box has room for. */
const MOST_LINES = 12;

/** Inches that relationships may take beside the outermost tables. */
const LINES = 0.4;

/**
 * Fourteen texts give twelve lines and "and 2 more"; exactly twelve give no such line.
 */
const inLines = (texts: readonly string[]): string =>
  [...texts.slice(0, MOST_LINES), ...(texts.length > MOST_LINES ? [`and ${texts.length - MOST_LINES} more`] : [])].join(
    '\n',
  );

async function pickScript(): Promise<string | undefined> {
  const filters = [{ name: 'SQL Scripts', extensions: ['sql', 'ddl', 'txt'] }];
  const path = await bridge?.openDialog({ title: 'Import SQL', filters });
  // Without a bridge or a chosen path the result is undefined, which ends the import without a
  // message.
  return path ? decodeText(await readUserFile(path)) : undefined;
}

def('dbImportSql', {
  label: 'Import SQL',
  icon: 'database',
  tip: 'Build a database diagram from a SQL script of CREATE TABLE statements.',
  run: async (arg?: unknown) => {
    // A string passed as the argument is the script itself and skips the file dialog.
    const script = typeof arg === 'string' ? arg : await pickScript();
    if (script === undefined) return;
    const tables = await inTurns(scriptTables(script));
    if (tables.length === 0) {
      await info('No tables found.', 'The script has no CREATE TABLE statements Orvandel can read.');
      return;
    }
    // Declared outside the change because the message after it needs the number that is found
    // inside.
    let relationships = 0;
    const isDone = store.exec('Import SQL', (doc, page) => {
      const built = buildDbTables(doc, page, tables, viewCenter());
      ({ relationships } = built);
      return clearOfOthers(page, built.tables, false, LINES);
    });
    if (!isDone) return;
    store.showToast(`Made ${counted(tables.length, 'table')} and ${counted(relationships, 'relationship')}.`);
  },
});

def('dbExportSql', {
  label: 'Export SQL',
  icon: 'sql',
  tip: 'Save CREATE TABLE statements for the entities on this page.',
  enabled: () => pageTables(store.docPage).length > 0,
  run: async () => {
    const filter = { name: 'SQL Script', extensions: ['sql'] };
    const { sql, leftOut } = pageScript(store.docPage);
    const path = await saveFile(`${baseName()}.sql`, sql, filter);
    // A save that gives no path ends here, so neither the toast nor the list of omissions appears.
    if (!path) return;
    store.showToast(`Saved ${base(path)}`);
    if (leftOut.length > 0) await info('The script does not say all that the page does.', inLines(leftOut));
  },
});

dblClickHooks.add(shape => {
  if (!isTable(shape)) return false;
  store.select([shape.id]);
  store.openDialog('dbTable', { id: shape.id });
  return true;
});

/** The Tab behind a name that was typed on a table leads on to its columns: typing would replace the name. */
keyHooks.push(({ key, shiftKey, target }) => {
  const isTyped = target instanceof Element && target.closest('[contenteditable]') !== null;
  const shape = store.primary;
  // A table whose text is protected is passed over, as is Shift+Tab, which leads backwards.
  if (!isTyped || shiftKey || key !== 'Tab' || !shape || !isTable(shape) || shape.prot?.text) return false;
  store.openDialog('dbTable', { id: shape.id, atColumns: true });
  return true;
});
