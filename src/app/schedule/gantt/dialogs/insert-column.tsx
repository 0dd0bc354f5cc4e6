/*
 * Offers the columns that the selected chart doesn't show and sends the chosen one to the
 * `ganttInsertColumn` command. The list comes from the chart's own columns and from `COLS`,
 * followed by two entries for columns that the user names. The caller's `after` is passed on
 * unchanged.
 */
import { useState } from 'preact/hooks';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { TextField } from '../../../ui/fields.tsx';
import { FormRow, type Option, Select } from '../../../ui/form-controls.tsx';
import { COLS } from '../definition.ts';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';

/** Columns that the chart doesn't show: its own hidden ones, then those that it never had. */
function offered(): Option<string>[] {
  const cols = ganttDef(selectedChart())?.cols ?? [];
  const hidden = cols.filter(col => col.hidden).map(({ key, title }): Option<string> => [key, `${title} (hidden)`]);
  const others = COLS.filter(({ key }) => cols.every(col => col.key !== key));
  return [
    ...hidden,
    ...others.map(({ key, title }): Option<string> => [key, title]),
    ['text', 'User Defined Text'],
    ['num', 'User Defined Decimal'],
  ];
}

function InsertColumn({ after }: { after?: string }) {
  // Given as a function, `offered` runs on the first render only, so the list stays the same while
  // the dialog is open.
  const [options] = useState(offered);
  // There is a first entry even without a chart, because the two user-defined ones always end the
  // list.
  const [key, setKey] = useState(options[0]![0]);
  const [title, setTitle] = useState('');
  // For other columns the typed name is left out of the command, even if text was entered before
  // switching.
  const isOwn = key === 'text' || key === 'num';
  return (
    <Dialog
      title="Insert Column"
      width={360}
      onOk={() => run('ganttInsertColumn', { key, after, ...(isOwn && { title }) })}
      testid="gantt-insert-column"
    >
      <FormRow label="Column">
        <Select value={key} options={options} onChange={setKey} testid="gantt-column" />
      </FormRow>
      <FormRow label="Name">
        <TextField value={title} onChange={setTitle} disabled={!isOwn} testid="gantt-column-name" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('ganttInsertColumn', InsertColumn);
