/*
 * Edits the work days and daily hours of the selected chart and sends them to the
 * `ganttWorkingTime` command. Hours are whole numbers from 0 to 24, and the finish stays later
 * than the start as the user changes either. Default options fill the fields when there is no
 * chart.
 */
import { useState } from 'preact/hooks';
import { DAY_NAMES } from '../../../lib/days.ts';
import { clockTime } from '../../../lib/region.ts';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { Checkbox, FormRow, GroupBox, type Option, Select } from '../../../ui/form-controls.tsx';
import { defaultOpts } from '../new-chart.ts';
import { selectedChart } from '../selected-chart.ts';
import { ganttDef } from '../sound-definition.ts';
import './dialogs.css';

const clock = (hour: number): Option<number> => [hour, clockTime(hour * 60)];
/**
 * Both ends are included, so 0 to 23 gives 24 entries.
 */
const hours = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => clock(from + i));

function WorkingTime() {
  const [opts] = useState(() => ganttDef(selectedChart())?.opts ?? defaultOpts());
  // An empty list of work days opens with all seven days ticked.
  const [days, setDays] = useState<readonly number[]>(() =>
    opts.workDays.length ? opts.workDays : [0, 1, 2, 3, 4, 5, 6],
  );
  const [from, setFrom] = useState(opts.hourFrom);
  const [to, setTo] = useState(opts.hourTo);
  // A ticked day goes to the end, so the list follows the order of the clicks: 1, 2, 3 and then 0.
  const toggle = (day: number, isOn: boolean) => setDays(isOn ? [...days, day] : days.filter(other => other !== day));
  return (
    <Dialog
      title="Configure Working Time"
      onOk={() => {
        // An empty list can't be stored for "no work days", since it would open again as all
        // seven.
        if (days.length === 0) throw new Error('Choose at least one work day.');
        return run('ganttWorkingTime', { workDays: days, hourFrom: from, hourTo: to });
      }}
      testid="gantt-working-time"
    >
      <GroupBox title="Working days">
        <div class="gantt-days">
          {DAY_NAMES.map((name, day) => (
            <Checkbox key={name} label={name} checked={days.includes(day)} onChange={isOn => toggle(day, isOn)} />
          ))}
        </div>
      </GroupBox>
      <FormRow label="Start time">
        <Select
          value={from}
          options={hours(0, 23)}
          onChange={hour => {
            setFrom(hour);
            // With a finish of 17, a start of 18 moves the finish to 19. The latest start, 23,
            // still leaves 24.
            if (to <= hour) setTo(hour + 1);
          }}
        />
      </FormRow>
      <FormRow label="Finish time">
        <Select value={to} options={hours(from + 1, 24)} onChange={setTo} />
      </FormRow>
    </Dialog>
  );
}

registerDialog('ganttWorkingTime', WorkingTime);
