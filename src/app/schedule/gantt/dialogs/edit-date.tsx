/*
 * Shows a dialog for the start or finish date of one task and passes the chosen day to the
 * ganttSetTask command, which makes the change.
 */
import { useState } from 'preact/hooks';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { FormRow } from '../../../ui/form-controls.tsx';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';

function EditDate({ task: id, column }: { task: number; column: 'start' | 'finish' }) {
  // Looked up once, when the dialog opens, so OK compares with the date that was shown first.
  const [task] = useState(() => ganttDef(selectedChart())?.tasks.find(task => task.id === id));
  const [day, setDay] = useState(task?.[column] ?? '');
  return (
    <Dialog
      title={column === 'start' ? 'Edit Start Date' : 'Edit Finish Date'}
      width={320}
      onOk={() => {
        // An unchanged day runs no command, so OK alone makes no edit.
        if (day !== task?.[column]) run('ganttSetTask', { task: id, [column]: day });
      }}
      testid="gantt-edit-date"
    >
      <FormRow label={task?.name || 'Date'}>
        <DateField value={day} onChange={setDay} testid="gantt-date" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('ganttEditDate', EditDate);
