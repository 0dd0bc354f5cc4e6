/*
 * Provides the dialogs that pivot commands open when they are run without a usable argument. Each
 * one collects a choice in local state and, on OK, runs the same command again with it, so that
 * the diagram is changed in the command and not here. Columns come from the current diagram's
 * table, and the list is empty when there is no such table.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { orTell } from '../../ui/or-tell.ts';
import { currentPivot } from './diagram.ts';
import { insertFromFile } from './insert.ts';
import type { TotalFn } from './pivot-data.ts';
import { FUNCTION_LABELS } from './totals.ts';

const asOptions = (columns: readonly string[]): Option<string>[] => columns.map(name => [name, name]);

function NewPivotDiagram() {
  const { recordsets } = store.doc;
  const [id, setId] = useState(recordsets[0]?.id);
  // Closes this dialog before the import starts, and hands the promise to orTell instead of
  // waiting for it.
  const importFile = () => {
    store.closeDialog();
    orTell(insertFromFile());
  };
  return (
    <Dialog
      title="New PivotDiagram"
      okLabel="Create"
      onOk={() => run('pivotInsert', id)}
      extra={
        <button type="button" class="button" onClick={importFile}>
          Import from a File...
        </button>
      }
    >
      <FormRow label="Data">
        <Select
          value={id}
          options={recordsets.map(({ id, name, rows }) => [id, `${name} (${rows.length})`] as const)}
          onChange={setId}
          width="100%"
        />
      </FormRow>
    </Dialog>
  );
}

function AddCategory() {
  const columns = currentPivot()?.recordset?.columns ?? [];
  const [column, setColumn] = useState(columns[0]);
  return (
    <Dialog title="Add Category" onOk={() => column !== undefined && run('pivotAddCategory', column)}>
      <p>Break the selected nodes down by the values of a column.</p>
      <FormRow label="Category">
        <Select value={column} options={asOptions(columns)} onChange={setColumn} width="100%" />
      </FormRow>
    </Dialog>
  );
}

/**
 * Object.entries types its keys as plain strings; the cast gives them back their function type for
 * the Select.
 */
const FUNCTIONS = Object.entries(FUNCTION_LABELS) as [TotalFn, string][];

function AddTotal() {
  const columns = currentPivot()?.recordset?.columns ?? [];
  const [fn, setFn] = useState<TotalFn>('sum');
  const [chosen, setChosen] = useState('');
  const options = [...(fn === 'count' ? [['', 'Rows'] as const] : []), ...asOptions(columns)];
  // The empty column stands for rows, which only a count can take. With 'count' and nothing
  // chosen, `col` is ''; after a change to 'sum' it becomes the first column. Without columns it
  // is undefined, and OK then runs no command.
  const col = fn === 'count' ? chosen : chosen || columns[0];
  return (
    <Dialog title="Add Total" onOk={() => col !== undefined && run('pivotAddTotal', { col, fn })}>
      <FormRow label="Function">
        <Select value={fn} options={FUNCTIONS} onChange={setFn} width="100%" />
      </FormRow>
      <FormRow label="Column">
        <Select value={col} options={options} onChange={setChosen} width="100%" />
      </FormRow>
      <p class="pane-hint">Adding a total that is already shown takes it away.</p>
    </Dialog>
  );
}

// These names must match the ones that the pivot commands pass to openDialog.
registerDialog('pivotNew', NewPivotDiagram);
registerDialog('pivotCategory', AddCategory);
registerDialog('pivotTotal', AddTotal);
