/*
 * Shows a dialog that turns a table with one row per person into an org chart. The table comes
 * either from a file the user picks, or from a small sample file that the dialog saves, opens for
 * editing and reads again on Finish. Both ways meet in `take`, which sets path, sheets, chosen
 * sheet and guessed columns together so that they belong to one file. `finish` then checks the
 * table and the Name column, and passes the rows and a role-to-column map to `makeOrgChart`, on a
 * new page if wished.
 */
import { useState } from 'preact/hooks';
import { addPage } from '../../../core/pages/page-list.ts';
import { store } from '../../../core/store/store.ts';
import { fitPage } from '../../../core/view/viewport.ts';
import { bridge } from '../../../lib/bridge.ts';
import { base } from '../../../lib/file-name.ts';
import { csvText } from '../../../lib/tables/delimited.ts';
import { pickDataFile } from '../../../lib/tables/pick-data-file.ts';
import { readTableFile } from '../../../lib/tables/read-table-file.ts';
import type { TableSheet } from '../../../lib/tables/table-sheet.ts';
import { writeXlsx } from '../../../lib/tables/write-xlsx.ts';
import { readUserFile } from '../../../lib/user-files.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox, type Option, RadioGroup, Select } from '../../../ui/form-controls.tsx';
import { orTell } from '../../../ui/or-tell.ts';
import { saveFile } from '../../../ui/save-file.ts';
import { ORG_ROLES, type OrgColumns } from './columns.ts';
import { makeOrgChart } from './make-chart.ts';

type Source = 'file' | 'entered';

/**
 * The rows show how people refer to each other: Chloe names Ben, Ben names Anna, and Anna's empty
 * Reports_To cell puts her at the top.
 */
const SAMPLE = [
  ['Name', 'Reports_To', 'Title', 'Department', 'Telephone', 'E-mail', 'Type'],
  ['Anna Berg', '', 'Chief Executive', 'Management', '', '', 'Executive'],
  ['Ben Castillo', 'Anna Berg', 'Sales Manager', 'Sales', '', '', 'Manager'],
  ['Chloe Dubois', 'Ben Castillo', 'Account Manager', 'Sales', '', '', 'Position'],
];

/**
 * Equals what `findIndex` returns when nothing matches, so `guessColumns` can use its results as
 * they are.
 */
const NONE = -1;

/**
 * Holds a number for every role, with `NONE` for those without a column, so that each Select has a
 * value to show. `finish` takes the `NONE` entries out again.
 */
type Choice = Record<keyof OrgColumns, number>;

/** What the columns of a table are most likely to hold. */
function guessColumns(header: readonly string[]): Choice {
  // Each role gets the first column whose trimmed header matches its pattern. Roles are looked up
  // independently, so two of them may land on the same column.
  const found = ORG_ROLES.map(({ role, header: words }) => [role, header.findIndex(text => words.test(text.trim()))]);
  return Object.fromEntries(found) as Choice;
}

/**
 * Blank header cells are named by their place, counted from 1: `['Name', '']` becomes `['Name',
 * 'Column 2']`. Without a table, or with an empty one, the list is empty.
 */
const headerOf = (table: TableSheet | undefined): string[] =>
  (table?.rows[0] ?? []).map((text, i) => text.trim() || `Column ${i + 1}`);

function OrgWizardDialog() {
  const [source, setSource] = useState<Source>('file');
  const [path, setPath] = useState<string>();
  const [tables, setTables] = useState<TableSheet[]>([]);
  const [sheet, setSheet] = useState(0);
  const [columns, setColumns] = useState<Choice>(guessColumns([]));
  // Ticked at first when the current page already has shapes; later changes to the page don't
  // alter it.
  const [isNewPage, setNewPage] = useState(store.docPage.root.length > 0);

  // Also runs when another worksheet is selected. The columns are guessed anew then, since indexes
  // chosen for one sheet mean nothing in another.
  const take = (file: string, read: TableSheet[], at = 0) => {
    setPath(file);
    setTables(read);
    setSheet(at);
    setColumns(guessColumns(headerOf(read[at])));
  };
  const browse = async () => {
    const file = await pickDataFile('Organization Data');
    if (file) take(file.path, file.tables);
  };
  const create = async (kind: 'xlsx' | 'csv') => {
    const isBook = kind === 'xlsx';
    // The byte order mark lets Excel read the CSV as UTF-8, so that names with accents come
    // through.
    const data = isBook ? await writeXlsx(SAMPLE, 'Organization') : `\ufeff${csvText(SAMPLE)}`;
    const filter = { name: isBook ? 'Excel Workbook' : 'CSV (Comma delimited)', extensions: [kind] };
    const saved = await saveFile(`Organization data.${kind}`, data, filter);
    if (!saved || !bridge) return;
    await bridge.openPath(saved);
    // Reads the file as just saved, which gives `finish` a header to compare with once the user
    // has edited it.
    take(saved, await readTableFile(saved, await readUserFile(saved)));
    store.showToast('Type the people into the file, save it, then choose Finish.');
  };

  const finish = async () => {
    // State still holds the sample as it was when the file was made, so entered data has to be
    // read from disk again here.
    let table = tables[sheet];
    let chosen = columns;
    if (source === 'entered' && path && bridge) {
      const read = await readTableFile(path, await readUserFile(path));
      // Must be taken before `table` is replaced, or the comparison below would set the new header
      // against itself.
      const old = headerOf(table).join('\n');
      // Finds the same sheet by name, as its place may have changed; a renamed sheet falls back to
      // the first one.
      table = read.find(({ name }) => name === table?.name) ?? read[0];
      // The user may have changed the columns too.
      if (headerOf(table).join('\n') !== old) chosen = guessColumns(headerOf(table));
    }
    if (!table) {
      const isEntered = source === 'entered';
      store.showToast(
        isEntered ? 'Create the file, fill it in and save it first.' : 'Choose a file with the organization data.',
      );
      return false;
    }
    if (chosen.name === NONE) {
      store.showToast('Choose the Name column.');
      return false;
    }
    // Drops roles without a column, so `{ name: 0, id: -1 }` becomes `{ name: 0 }`. Code such as
    // `staffOf` tests for undefined (`columns.id ?? …`) and would take -1 for a real column.
    const map = Object.fromEntries(Object.entries(chosen).filter(([, column]) => column !== NONE));
    // Puts the filled-in header in place of the first row, so the chart gets the same column names
    // that the dialog showed.
    const rows = [headerOf(table), ...table.rows.slice(1)];
    const label = 'Organization Chart Wizard';
    let isMade = false;
    // Adding the page and drawing the chart are two edits, joined here into one step.
    store.asOneStep(() => {
      if (isNewPage) {
        const after = store.docPage.bg ? null : store.pageId;
        let pageId = '';
        store.execDoc(label, doc => {
          // The id is carried out of the callback because `setPage` needs it. The page has to be
          // current before `makeOrgChart` runs, which isn't told of any page.
          pageId = addPage(doc, after, { grows: true }).id;
        });
        store.setPage(pageId);
      }
      isMade = makeOrgChart(label, rows, map as unknown as OrgColumns);
    });
    if (!isMade) store.showToast('The table has no names.');
    fitPage();
    return undefined;
  };

  const header = headerOf(tables[sheet]);
  // The option values are column indexes, the same numbers that `Choice` stores.
  const options = header.map((text, i): Option<number> => [i, text]);
  return (
    <Dialog title="Organization Chart Wizard" width={520} okLabel="Finish" onOk={finish}>
      <RadioGroup
        value={source}
        onChange={value => setSource(value)}
        options={[
          ['file', "Information that's already stored in a file"],
          ['entered', 'Information that I enter using the wizard'],
        ]}
      />
      {source === 'entered' ? (
        <GroupBox title="Enter the information">
          <p class="pane-hint">
            Orvandel makes a file with the columns an org chart needs and opens it. Type one row per person, save the
            file, then choose Finish.
          </p>
          <div class="pane-buttons">
            <button type="button" class="button" onClick={() => orTell(create('xlsx'))}>
              Create an Excel File...
            </button>
            <button type="button" class="button" onClick={() => orTell(create('csv'))}>
              Create a CSV File...
            </button>
          </div>
          {path && <p class="pane-hint">{base(path)}</p>}
        </GroupBox>
      ) : (
        <GroupBox>
          <p class="pane-hint">
            Create an organization chart from an Excel workbook or a CSV file with one row per person.
          </p>
          <FormRow label="File">
            <button type="button" class="button" data-testid="org-browse" onClick={() => orTell(browse())}>
              Browse...
            </button>
            <span role="status">{path ? base(path) : ''}</span>
          </FormRow>
          {tables.length > 1 && (
            <FormRow label="Worksheet">
              <Select
                value={sheet}
                onChange={value => take(path!, tables, value)}
                options={tables.map(({ name }, i): Option<number> => [i, name])}
              />
            </FormRow>
          )}
        </GroupBox>
      )}
      {source === 'file' && tables.length > 0 && (
        <GroupBox title="Columns">
          {ORG_ROLES.map(({ role, label }) => (
            <FormRow key={role} label={label}>
              <Select
                value={columns[role]}
                onChange={value => setColumns({ ...columns, [role]: value })}
                options={role === 'name' && columns.name !== NONE ? options : [[NONE, '(none)'], ...options]}
              />
            </FormRow>
          ))}
        </GroupBox>
      )}
      <Checkbox label="Put the chart on a new page" checked={isNewPage} onChange={setNewPage} />
    </Dialog>
  );
}

registerDialog('orgWizard', OrgWizardDialog);
