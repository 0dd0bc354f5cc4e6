/*
 * Edits the tasks that a shape keeps in `sol.gantt`, with one table row for each. The rows live in
 * the dialog's state, and edits build new arrays, so `before` remains what the shape held on
 * opening. Confirming runs `keep`, which writes the list back in one command if it differs and
 * makes the shape taller where the rows need it.
 */
import { useState } from 'preact/hooks';
import { isEqual } from '../../../core/equal.ts';
import { store } from '../../../core/store/store.ts';
import type { DrawnTask as SimpleTask } from '../../../generators/business/gantt.ts';
import { addDays, isDay, todayIso } from '../../../lib/days.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../../ui/fields.tsx';
import { Checkbox } from '../../../ui/form-controls.tsx';
import { IconButton } from '../../../ui/icon-button.tsx';
import { usePastedCells } from '../../../ui/pasted-cells.ts';
import './dialogs.css';

/** Edits the tasks of a Gantt chart that is one shape. */
function SimpleGanttTasks({ id }: { id: string }) {
  // Read once, as the list to compare with on confirming; it is empty when the shape has no such
  // data.
  const [before] = useState<readonly SimpleTask[]>(() => store.docPage.shapes[id]?.sol?.gantt?.tasks ?? []);
  const [tasks, setTasks] = useState(before);
  // Tasks are told apart by their position, as names may repeat.
  const change = (at: number, more: Partial<SimpleTask>) =>
    setTasks(tasks.map((task, i) => (i === at ? { ...task, ...more } : task)));
  const add = () => {
    const last = tasks.at(-1)?.end;
    // After a last task that ends on 2027-03-05, the new one runs from 2027-03-06 to 2027-03-10,
    // five days with both ends counted. An empty list, or an end that is no day, makes it start
    // today.
    const start = isDay(last) ? addDays(last, 1) : todayIso();
    setTasks([...tasks, { name: `Task ${tasks.length + 1}`, start, end: addDays(start, 4), pct: 0 }]);
  };
  const paste = usePastedCells(add);
  const keep = () => {
    // Confirming without a change runs no command and leaves the height alone.
    if (isEqual(tasks, before)) return;
    store.exec('Edit Gantt Chart', (_, page) => {
      const shape = page.shapes[id];
      if (!shape) return;
      // The tasks are copied so that the page shares no objects with the dialog's state. Other
      // entries of `sol` are kept.
      shape.sol = { ...shape.sol, gantt: { tasks: tasks.map(task => ({ ...task })) } };
      // The shape only ever grows: six tasks need 0.4 + 1.8 = 2.2, so one that is 3 high stays as
      // it is.
      const h = Math.max(shape.h, 0.4 + 0.3 * tasks.length);
      // Moves the shape by its pin's share of the growth, which holds the edge at `y - locY * h`
      // in place: from 2 to 2.6 high with the pin in the middle, `y` grows by 0.3. This has to
      // come before the new height is stored, as it needs the old one.
      shape.y += (shape.locY ?? 0.5) * (h - shape.h);
      shape.h = h;
    });
  };
  // Start never passes finish through the date fields: a date set beyond the other pulls that one
  // to the same day.
  return (
    <Dialog
      title="Gantt Chart Tasks"
      width={640}
      onOk={keep}
      extra={
        <button type="button" class="button" onClick={add}>
          Add Task
        </button>
      }
      testid="gantt-simple"
    >
      <div class="gantt-task-rows">
        <table class="gantt-tasks" onPaste={paste}>
          <thead>
            <tr>
              {['Task', 'Start', 'Finish', '% Done', 'Milestone', ''].map(title => (
                <th key={title}>{title}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {tasks.map(({ name, start, end, pct = 0, milestone = false }, i) => (
              <tr key={i}>
                <td>
                  <TextField value={name} onChange={name => change(i, { name })} label="Task" width={170} />
                </td>
                <td>
                  <DateField
                    value={start}
                    onChange={start => change(i, { start, ...(end < start && { end: start }) })}
                    label="Start"
                  />
                </td>
                <td>
                  <DateField
                    value={end}
                    onChange={end => change(i, { end, ...(end < start && { start: end }) })}
                    label="Finish"
                  />
                </td>
                <td>
                  <NumberField
                    value={pct}
                    min={0}
                    max={100}
                    onChange={pct => change(i, { pct })}
                    label="% Done"
                    width={60}
                  />
                </td>
                <td>
                  <Checkbox checked={milestone} onChange={milestone => change(i, { milestone })} />
                </td>
                <td>
                  <IconButton
                    icon="trash"
                    tip="Delete task"
                    onClick={() => setTasks(tasks.filter((_, at) => at !== i))}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </Dialog>
  );
}

registerDialog('simpleGanttDialog', SimpleGanttTasks);
