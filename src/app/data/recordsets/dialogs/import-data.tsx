/*
 * Lets the user pick a table from a file that has already been read, check its first rows, and
 * choose its key column and how its rows are linked to shapes. Without any table it only offers to
 * choose a file, through the customImport command. Key, column and field are proposed from the
 * table's contents, and explicit choices override what is shown. On OK the table goes to
 * importTable together with these choices. Row 0 of a table holds the headings, which is why
 * counts, preview and comparison all allow for one extra row.
 */
import { useMemo, useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { counted } from '../../../lib/counted.ts';
import { atOnce } from '../../../lib/pieces.ts';
import type { TableSheet } from '../../../lib/tables/table-sheet.ts';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { Checkbox, FormRow, Select } from '../../../ui/form-controls.tsx';
import { NameRow } from '../../name-row.tsx';
import { bestMatch, SHAPE_TEXT } from '../auto-link.ts';
import { importTable } from '../import-table.ts';
import { bestKey, columnNames, newRecordset } from '../recordset.ts';
import { shapeFieldKeys } from '../shape-fields.ts';
import './data-dialogs.css';

/** Rows of data that the preview shows. */
const SHOWN = 5;
/** Rows that are compared with the shapes to propose what links them. */
const COMPARED = 2000;

interface ImportDataProps {
  path?: string;
  name?: string;
  tables?: TableSheet[];
}

/** Asks which table of a file to import, what identifies its rows and which shapes they belong to. */
function ImportData({ path = '', name, tables = [] }: ImportDataProps) {
  // Skips leading sheets that are empty. If none has rows, findIndex gives -1 and the first sheet
  // is taken; with no tables at all, the table is undefined.
  const filled = tables.findIndex(({ rows }) => rows.length > 0);
  const [at, setAt] = useState(Math.max(0, filled));
  const table = tables[at];
  const columns = useMemo(() => (table ? columnNames(table) : []), [table]);
  const proposedKey = useMemo(() => table && atOnce(bestKey(table, columns)), [table, columns]);
  // These three are undefined until the user chooses. The key is passed on as it is, so the import
  // gets undefined when the proposed key was merely shown, whereas the match is passed with its
  // proposals filled in.
  const [key, setKey] = useState<string>();
  const [match, setMatch] = useState<string>();
  const [field, setField] = useState<string>();
  const [link, setLink] = useState(true);
  const proposed = useMemo(() => {
    // The extra row is the heading: of a sheet with 5001 rows, rows 0 to 2000 are compared, which
    // are 2000 rows of data. This bounds the work of the proposal; the import itself gets the
    // whole table.
    const some = table && newRecordset({ ...table, rows: table.rows.slice(0, 1 + COMPARED) }, '');
    return some && atOnce(bestMatch(store.docPage, some));
  }, [table]);
  const matching = {
    column: match ?? proposed?.column ?? columns[0] ?? '',
    field: field ?? proposed?.field ?? SHAPE_TEXT,
  };
  // Must stay below the hooks above, since they have to run in the same order on every render,
  // with or without a table.
  if (!table) {
    return (
      <Dialog title="Import Data" width={520} okLabel="Choose File..." onOk={() => void run('customImport')}>
        <p>Choose an Excel workbook or a CSV file to import.</p>
      </Dialog>
    );
  }
  const choose = (index: number) => {
    setAt(index);
    // The new sheet may have other columns, so earlier choices are dropped and its own proposals
    // show.
    setKey(undefined);
    setMatch(undefined);
    setField(undefined);
  };
  const ok = async () => {
    // Only a sheet without even a heading row is turned down here; one with headings alone goes on
    // to the import.
    if (table.rows.length === 0) {
      store.showToast("That file doesn't have any rows to import.", 'error');
      return false;
    }
    await importTable(table, { source: path, link, key, match: matching });
  };
  const fields = [
    [SHAPE_TEXT, 'Shape text'] as const,
    ...shapeFieldKeys(store.docPage).map(one => [one, `Shape data: ${one}`] as const),
  ];
  // The heading is not counted, so 11 rows are shown as 10, and an empty sheet as 0 and not -1.
  const sheets = tables.map(
    (sheet, index) => [index, `${sheet.name} (${counted(Math.max(0, sheet.rows.length - 1), 'row')})`] as const,
  );
  return (
    <Dialog title="Import Data" width={520} okLabel="Import" onOk={ok}>
      <p class="pane-hint">{name}</p>
      {tables.length > 1 && (
        <FormRow label="Worksheet">
          <Select value={at} options={sheets} onChange={choose} width="100%" testid="import-sheet" />
        </FormRow>
      )}
      <NameRow
        label="Unique key column"
        names={columns}
        value={key ?? proposedKey}
        onChange={setKey}
        testid="import-key"
      />
      <div class="table-preview">
        <table>
          <thead>
            <tr>
              {columns.map(column => (
                <th key={column}>{column}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {table.rows.slice(1, 1 + SHOWN).map((row, index) => (
              <tr key={index}>
                {columns.map((column, place) => (
                  <td key={column}>{row[place]}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <Checkbox label="Link rows to shapes automatically" checked={link} onChange={setLink} testid="import-link" />
      {link && (
        <>
          <NameRow
            label="Match data column"
            names={columns}
            value={matching.column}
            onChange={setMatch}
            testid="import-match"
          />
          <FormRow label="to shape">
            <Select value={matching.field} options={fields} onChange={setField} width="100%" testid="import-field" />
          </FormRow>
        </>
      )}
    </Dialog>
  );
}

registerDialog('importData', ImportData);
