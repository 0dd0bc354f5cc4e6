/*
 * Edits the name, the columns and the jointly unique sets of a database table in local state, and
 * writes them to the document in one command on OK. Each row pairs a column with an id and with
 * its index at opening. The sets point at ids, so they outlast renaming and reordering, and are
 * turned into names only for display and saving. The old indexes go to editTable beside the new
 * columns, in the same order, to tell which column went where.
 */
import { useEffect, useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { type DbTable, type TableColumn, uniqueSets } from '../../generators/business/db-table.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { pastedLines } from '../../ui/pasted-lines.ts';
import { keysFirst } from './keys.ts';
import { editTable } from './lost-keys.ts';
import { isTable } from './table-rows.ts';
import '../dialogs.css';
import './table-dialog.css';

/**
 * The empty code means no key and is shown as a dash; saving leaves the property out for it.
 */
const KEYS: readonly Option<string>[] = ['', 'PK', 'FK', 'PK,FK', 'UK', 'FK,UK'].map(key => [key, key || '-']);

interface Row {
  column: TableColumn;
  /** Where the column was when the dialog opened; nothing for a new one. */
  old?: number;
  /**
   * Starts as the column's index, and a new row gets one above the highest in the list. Renaming,
   * retyping or pasting into a row leaves it alone, which the sets and the rendered rows rely on.
   */
  id: number;
}

/** Enter and Escape in the grid are for its fields alone. */
const keepKeys = (event: KeyboardEvent) => {
  // A text field keeps both keys from the handlers further out, so they don't reach the dialog
  // while a cell is being edited; from a checkbox they go on.
  if ((event.key === 'Enter' || event.key === 'Escape') && event.target instanceof HTMLInputElement) {
    if (event.target.type === 'text') event.stopPropagation();
  }
};

/** Edits the name and the columns of a database table, and begins with the columns if the name was just typed. */
function DatabaseTable({ id, atColumns = false }: { id?: string; atColumns?: boolean }) {
  // Taken once, at opening, so a selection that changes meanwhile doesn't switch the dialog to
  // another shape. Without a known id the primary shape is used.
  const [shape] = useState(() => store.docPage.shapes[id ?? ''] ?? store.primary);
  const table = isTable(shape) ? shape.sol.table : { name: 'Table', cols: [] };
  const [name, setName] = useState(table.name);
  // The index serves as both old place and id here. They part ways later: a new row has an id but
  // no old place.
  const [rows, setRows] = useState<readonly Row[]>(() => table.cols.map((column, old) => ({ column, old, id: old })));
  /** Columns that are unique only together, by the ids of their rows. */
  const [sets, setSets] = useState(() =>
    isTable(shape) ? uniqueSets(table).map(set => set.map(column => table.cols.indexOf(column))) : [],
  );
  // An id whose row was removed adds nothing, so the result is then shorter than the set.
  const namesIn = (set: readonly number[]) => set.flatMap(id => rows.find(row => row.id === id)?.column.name ?? []);
  // A set counts only while all its columns are there. With the ids 0 and 2, removing row 2 leaves
  // one name for two ids, and the set is neither shown nor saved.
  const wholeSets = sets.filter(set => namesIn(set).length === set.length);
  const body = useRef<HTMLTableSectionElement>(null);
  const last = rows.at(-1);
  // The id of the last row if that row is new; undefined when the list is empty or ends with a
  // column from before.
  const added = last?.old === undefined ? last?.id : undefined;
  // Depends on the id and not on the rows, because selecting the name again after each typed
  // letter would make the next letter replace it. A paste of several lines ends in a row with
  // another id, so it runs again then.
  useEffect(() => {
    // What is typed next names the new column.
    if (added !== undefined) body.current?.querySelector<HTMLInputElement>('tr:last-child input')?.select();
  }, [added]);
  // Stands after the hooks, which have to run in the same order in every render.
  if (!shape) return null;

  // Finds the row by identity, so it has to be one of the current rows. Its id and old place are
  // carried over.
  const change = (row: Row, changes: Partial<TableColumn>) =>
    setRows(rows.map(other => (other === row ? { ...row, column: { ...row.column, ...changes } } : other)));
  // Several rows made in one go need different numbers, since the list doesn't grow until the next
  // render: with the ids 0 to 2, the numbers 1 and 2 give 3 and 4. The -1 makes the first id 0 in
  // an empty list.
  const newRow = (name: string, number = 1): Row => ({
    column: { name, type: 'varchar(50)', nullable: false },
    id: Math.max(-1, ...rows.map(row => row.id)) + number,
  });
  const add = () => setRows([...rows, newRow(`Column${rows.length + 1}`)]);
  /** Pasted lines name the column and new ones behind it; what a spreadsheet has in the next cell is the type. */
  const paste = (row: Row, event: ClipboardEvent) => {
    const pasted = pastedLines(event)?.map((line, i) => {
      // Cells after the second are dropped, and an empty type leaves the one the column has.
      const [name = '', type] = line.split('\t').map(cell => cell.trim());
      // The first line changes the row that was pasted into, which keeps its id, old place, key
      // and nullability. Each further line starts from a new row.
      const { column, ...rest } = i ? newRow(name, i) : row;
      return { ...rest, column: { ...column, name, ...(type && { type }) } };
    });
    // The pasted rows take the place of the one row, so those below it stay below. When there are
    // no pasted lines, nothing changes.
    if (pasted) setRows(rows.flatMap(other => (other === row ? pasted : other)));
  };
  const save = () => {
    // The order is settled first, and both the columns and their old places are read from it, so
    // that each entry of one list belongs to the same entry of the other.
    const ordered = keysFirst(rows, ({ column }) => column);
    const cols = ordered.map(({ column: { key, ...column } }) => (key ? { ...column, key } : column));
    const oldRows = ordered.map(({ old }) => old);
    // Schema and unique sets are taken out so that they come back only where they still hold. With
    // the schema "dbo", typing "sales.pump" drops "dbo", unless the table is marked as dotted.
    const { schema, unique: _, ...rest } = table as DbTable;
    const next: DbTable = {
      ...rest,
      name,
      cols,
      // A schema that was typed before the name takes its place.
      ...(schema && (rest.isDotted || !name.includes('.')) && { schema }),
      ...(wholeSets.length > 0 && { unique: wholeSets.map(namesIn) }),
    };
    store.exec('Database Table', (_, page) => editTable(page, shape.id, next, oldRows));
  };

  // Focus starts in the table's name, or in the column with id 0 when the dialog was opened for
  // the columns and has some.
  return (
    <Dialog title="Database Table" width={560} onOk={save}>
      <FormRow label="Table name">
        <TextField value={name} onChange={setName} width="100%" autofocus={!atColumns || rows.length === 0} />
      </FormRow>
      <div class="solution-table table-columns" onKeyDown={keepKeys}>
        <table>
          <thead>
            <tr>
              <th>Column</th>
              <th>Data type</th>
              <th>Key</th>
              <th>Nullable</th>
              <td />
            </tr>
          </thead>
          <tbody ref={body}>
            {rows.map(row => {
              const { column } = row;
              // The id as key keeps each input with its own column when a row above it is removed;
              // an index would shift them.
              return (
                <tr key={row.id}>
                  <td onPaste={event => paste(row, event)}>
                    <TextField
                      value={column.name}
                      onChange={name => change(row, { name })}
                      width={170}
                      label="Column"
                      autofocus={atColumns && row.id === 0}
                    />
                  </td>
                  <td>
                    <TextField
                      value={column.type ?? ''}
                      onChange={type => change(row, { type })}
                      width={130}
                      label="Data type"
                    />
                  </td>
                  <td>
                    <Select
                      value={column.key ?? ''}
                      options={KEYS}
                      onChange={key => change(row, { key })}
                      width={76}
                      label="Key"
                    />
                  </td>
                  <td>
                    <input
                      type="checkbox"
                      aria-label="Nullable"
                      checked={Boolean(column.nullable)}
                      onChange={event => change(row, { nullable: event.currentTarget.checked })}
                    />
                  </td>
                  <td>
                    <button
                      type="button"
                      class="icon-button"
                      title="Remove this column"
                      onClick={() => setRows(rows.filter(other => other !== row))}
                    >
                      ×
                    </button>
                  </td>
                </tr>
              );
            })}
          </tbody>
        </table>
      </div>
      <button type="button" class="button" onClick={add}>
        Add Column
      </button>
      {wholeSets.map((set, i) => (
        <p key={set.join()}>
          U{i + 1}: unique together are {namesIn(set).join(', ')}{' '}
          <button
            type="button"
            class="icon-button"
            title="They may have the same values twice"
            onClick={() => setSets(sets.filter(other => other !== set))}
          >
            ×
          </button>
        </p>
      ))}
    </Dialog>
  );
}

// Runs on import, so a module that opens this dialog by name needs this one loaded.
registerDialog('dbTable', DatabaseTable);
