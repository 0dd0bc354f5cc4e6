/*
 * Turns one task and a column key into the text of its cell, with dates and durations written as
 * the chart's options say; other keys are looked up in the task's `u`, and a missing text comes
 * out empty.
 */
import { rounded } from '../../lib/round.ts';
import { fmtDate } from './date-text.ts';
import type { GanttDef, GanttTask } from './definition.ts';
import { fmtDur } from './duration.ts';

/** What the chart shows of a task in a column. */
export function taskCellText({ opts }: GanttDef, task: GanttTask, row: number, key: string): string {
  switch (key) {
    case 'id':
      return String(row + 1);
    case 'name':
      return task.name;
    case 'start':
    case 'finish':
      return fmtDate(opts, task[key]);
    case 'dur':
      return fmtDur(opts, task);
    case 'pct':
      return `${rounded(task.pct, 0)}%`;
    case 'res':
    case 'notes':
      return task[key] ?? '';
    default:
      return task.u?.[key] ?? '';
  }
}
