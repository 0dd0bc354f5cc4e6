/*
 * Edits the dependency that leads from one task to another and sends its type and lag to the
 * `ganttLinkSet` command. The chart is read once on opening, so the fields start from the link
 * found then. Without such a link they start at "none" and 0.
 */
import { useState } from 'preact/hooks';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField } from '../../../ui/fields.tsx';
import { FormRow, type Option, Select } from '../../../ui/form-controls.tsx';
import { countsWorkDays, linkLag, linkTypeOf } from '../links.ts';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';

const TYPES: readonly Option<string>[] = [
  ['FS', 'Finish-to-Start (FS)'],
  ['SS', 'Start-to-Start (SS)'],
  ['FF', 'Finish-to-Finish (FF)'],
  ['SF', 'Start-to-Finish (SF)'],
  ['none', '(None)'],
];

function TaskDependency({ from, to }: { from: number; to: number }) {
  const [chart] = useState(() => ganttDef(selectedChart()));
  // Direction counts: a link from task 3 to task 5 isn't found when the dialog is opened from 5 to
  // 3.
  const link = chart?.links.find(([a, b]) => a === from && b === to);
  const [type, setType] = useState<string>(link ? linkTypeOf(link) : 'none');
  const [lag, setLag] = useState(link ? linkLag(link) : 0);
  // Gives empty text when there is no chart or the id is not among its tasks.
  const nameOf = (id: number) => chart?.tasks.find(task => task.id === id)?.name ?? '';
  return (
    <Dialog
      title="Task Dependency"
      width={380}
      onOk={() => run('ganttLinkSet', { from, to, type, lag })}
      testid="gantt-link"
    >
      <FormRow label="From">{nameOf(from)}</FormRow>
      <FormRow label="To">{nameOf(to)}</FormRow>
      <FormRow label="Type">
        <Select value={type} options={TYPES} onChange={setType} testid="gantt-link-type" />
      </FormRow>
      <FormRow label="Lag">
        <NumberField
          value={lag}
          min={-365}
          max={365}
          suffix={link && countsWorkDays(link) ? 'work days' : 'days'}
          onChange={setLag}
          testid="gantt-lag"
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('ganttLink', TaskDependency);
