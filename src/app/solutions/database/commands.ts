import { dblClickHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { counted } from '../../data/counted.ts';
import { bridge } from '../../lib/bridge.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { base } from '../../lib/file-name.ts';
import { def } from '../../ui/commands.ts';
import { info } from '../../ui/message.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { buildDbTables } from './build-tables.ts';
import { pageSql, pageTables } from './page-sql.ts';
import { parseSql } from './parse-sql.ts';
import { isTable } from './table-rows.ts';

async function pickScript(): Promise<string | undefined> {
  const filters = [{ name: 'SQL Scripts', extensions: ['sql', 'ddl', 'txt'] }];
  const path = await bridge?.openDialog({ title: 'Import SQL', filters });
  return path ? decodeText(await bridge!.readFile(path)) : undefined;
}

def('dbImportSql', {
  label: 'Import SQL',
  icon: 'database',
  tip: 'Build a database diagram from a SQL script of CREATE TABLE statements.',
  run: async (arg?: unknown) => {
    const script = typeof arg === 'string' ? arg : await pickScript();
    if (script === undefined) return;
    const tables = parseSql(script);
    if (tables.length === 0) {
      await info('No tables found.', 'The script has no CREATE TABLE statements Orvandel can read.');
      return;
    }
    const { x, y } = viewCenter();
    let relationships = 0;
    const isDone = store.exec('Import SQL', (doc, page) => {
      const built = buildDbTables(doc, page, tables, { x, y: Math.max(0.6, y - 2.5) });
      ({ relationships } = built);
      return built.tables;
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
    const path = await saveFile(`${baseName()}.sql`, pageSql(store.docPage), filter);
    if (path) store.showToast(`Saved ${base(path)}`);
  },
});

dblClickHooks.add(shape => {
  if (!isTable(shape)) return false;
  store.select([shape.id]);
  store.openDialog('dbTable', { id: shape.id });
  return true;
});
