import { useState } from 'preact/hooks';
import { isEqual } from '../../../core/equal.ts';
import { store } from '../../../core/store/store.ts';
import type { DataType } from '../../../core/types/index.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { TextField } from '../../../ui/fields.tsx';
import { FormRow, Select } from '../../../ui/form-controls.tsx';
import { SHAPE_DATA_TYPES } from '../../shape-data/field-types.ts';
import '../../shape-data/shape-data.css';
import { cleaned, type ColumnSettings as Settings, setColumns } from '../column-settings.ts';
import { recordsetById } from '../commands.ts';

const TYPES: readonly (readonly [type: DataType | '', label: string])[] = [['', 'As read'], ...SHAPE_DATA_TYPES];

/** Sets names, types, order and visibility of a data source's columns. */
function ColumnSettings({ rs }: { rs?: string }) {
  const [recordset] = useState(() => recordsetById(rs));
  const [columns, setColumnOrder] = useState(recordset?.columns ?? []);
  const [cols, setCols] = useState<Settings>(recordset?.cols ?? {});
  const [current = '', setCurrent] = useState(columns[0]);
  if (!recordset) {
    return (
      <Dialog title="Column Settings" noOk>
        <p>The data source is gone.</p>
      </Dialog>
    );
  }
  const settings = (column: string) => (Object.hasOwn(cols, column) ? cols[column]! : {});
  const set = (column: string, change: Settings[string]) =>
    setCols({ ...cols, [column]: { ...settings(column), ...change } });
  const at = columns.indexOf(current);
  const move = (by: -1 | 1) => {
    const next = columns.filter(column => column !== current);
    next.splice(at + by, 0, current);
    setColumnOrder(next);
  };
  const ok = () => {
    const { doc } = store;
    const now = recordsetById(rs);
    if (!now || isEqual([columns, cleaned(cols)], [now.columns, now.cols])) return;
    store.execDoc('Column Settings', draft => setColumns(draft, doc, now, columns, cols));
  };
  return (
    <Dialog title="Column Settings" width={520} onOk={ok} testid="column-settings">
      <ul class="check-list">
        {columns.map(column => {
          const { label = column, hidden } = settings(column);
          return (
            <li key={column} aria-current={column === current}>
              <span class="choice">
                <input
                  type="checkbox"
                  aria-label={label}
                  checked={!hidden}
                  onChange={event => set(column, { hidden: !event.currentTarget.checked })}
                />
              </span>
              <button type="button" onClick={() => setCurrent(column)}>
                {label || column}
              </button>
            </li>
          );
        })}
      </ul>
      <FormRow label="Name">
        <TextField
          value={settings(current).label ?? current}
          onChange={label => set(current, { label })}
          width="100%"
          testid="column-name"
        />
      </FormRow>
      <FormRow label="Data type">
        <Select
          value={settings(current).type ?? ''}
          options={TYPES}
          onChange={type => set(current, { type: type || undefined })}
          testid="column-type"
        />
      </FormRow>
      <div class="pane-buttons">
        <button type="button" class="button" onClick={() => set(current, { label: undefined })}>
          Reset Name
        </button>
        <button type="button" class="button" disabled={at <= 0} onClick={() => move(-1)}>
          Move Up
        </button>
        <button type="button" class="button" disabled={at === columns.length - 1} onClick={() => move(1)}>
          Move Down
        </button>
      </div>
    </Dialog>
  );
}

registerDialog('columnSettings', ColumnSettings);
