import type { GanttDef } from './definition.ts';
import { unitEnd } from './new-chart.ts';
import { unitStart } from './timescale.ts';
import { ganttDn, ganttIso } from './work-days.ts';

/** Lets the timescale show the tasks that an edit moved out of it, and those that it added beyond it, in major units. */
export function growTimescale(def: GanttDef, before: GanttDef): void {
  const { opts } = def;
  const { from, to } = opts;
  const old = new Map(before.tasks.map(task => [task.id, task]));
  let [first, last] = [from, to];
  for (const { id, start, finish } of def.tasks) {
    const was = old.get(id);
    if (start < first && (!was || was.start >= from)) first = start;
    if (finish > last && (!was || was.finish <= to)) last = finish;
  }
  const { major, weekStart } = opts;
  if (first < from) opts.from = ganttIso(unitStart(ganttDn(first), major, weekStart));
  if (last > to) opts.to = ganttIso(unitEnd(ganttDn(last), major, weekStart));
}
