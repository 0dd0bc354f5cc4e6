import { readNumber } from '../../lib/read-number.ts';
import { parseDate } from './date-text.ts';
import type { GanttDef } from './definition.ts';
import { moveTask, parseDur, runsThrough, setTaskDur } from './duration.ts';
import { isSummary, leavesOf } from './outline.ts';
import { earliestStart, placeOf, shiftTask } from './schedule.ts';
import { ganttDn, ganttIso, prevWorkDay } from './work-days.ts';

/** Lets a task start on a day that the user chose; a link doesn't pull it before that day again. */
export function startTask(def: GanttDef, at: number, day: number): void {
  const task = def.tasks[at]!;
  moveTask(def.opts, task, Math.max(day, earliestStart(def, at)));
  task.snet = task.start;
  delete task.late;
}

/** Lets a task end on a day, or on the last work day before it, but not before it starts. */
export function finishTask({ tasks, opts }: GanttDef, at: number, day: number): void {
  const task = tasks[at]!;
  const last = runsThrough(opts) ? day : prevWorkDay(opts, day);
  task.finish = ganttIso(Math.max(ganttDn(task.start), last));
  delete task.ms;
}

/** Moves a task so many days of the calendar, a summary with all its subtasks. */
export function moveBy(def: GanttDef, at: number, days: number): void {
  const { tasks } = def;
  if (!isSummary(tasks, at)) {
    startTask(def, at, ganttDn(tasks[at]!.start) + days);
    return;
  }
  const start = ganttDn(tasks[at]!.start);
  const by = placeOf(def, start + days) - placeOf(def, start);
  for (const i of leavesOf(tasks, at)) {
    shiftTask(def, tasks[i]!, by);
    tasks[i]!.snet = tasks[i]!.start;
  }
}

const SUMMARY_DATES = 'A summary task takes its dates from its subtasks.';
const SUMMARY_DURATION = 'A summary task takes its duration from its subtasks.';
const NO_DATE = 'Type a date, such as 1/5/2027.';
const NO_DURATION = 'Type a duration, such as 3d, 2w or 0 for a milestone.';
const NO_PERCENTAGE = 'Type a percentage from 0 to 100.';

const oneLine = (text: string) => text.split('\n')[0]!.trim();

/** Enters what the user typed for a task in a column; gives what to tell when it can't be. */
export function enterCell(def: GanttDef, at: number, column: string, text: string): string | undefined {
  const { tasks, opts } = def;
  const task = tasks[at]!;
  const isGroup = isSummary(tasks, at);
  const line = oneLine(text);
  switch (column) {
    case 'id':
      return undefined;
    case 'name':
      task.name = line;
      return undefined;
    case 'start':
    case 'finish': {
      if (isGroup) return SUMMARY_DATES;
      const day = parseDate(opts, line, task[column]);
      if (day === null) return NO_DATE;
      (column === 'start' ? startTask : finishTask)(def, at, day);
      return undefined;
    }
    case 'dur': {
      if (isGroup) return SUMMARY_DURATION;
      const days = parseDur(opts, line);
      if (days === null) return NO_DURATION;
      setTaskDur(opts, task, days);
      return undefined;
    }
    case 'pct': {
      if (isGroup) return undefined;
      const percent = readNumber(line);
      if (!(percent >= 0 && percent <= 100)) return NO_PERCENTAGE;
      task.pct = percent;
      return undefined;
    }
    case 'notes':
      setText(task, 'notes', text.trim());
      return undefined;
    case 'res':
      setText(task, 'res', line);
      return undefined;
    default:
      task.u = { ...task.u, [column]: line };
      return undefined;
  }
}

function setText(task: GanttDef['tasks'][number], key: 'res' | 'notes', text: string): void {
  if (text) task[key] = text;
  else delete task[key];
}

/** Removes tasks with all that is below them, and their links. */
export function removeTasks(def: GanttDef, ids: ReadonlySet<number>): void {
  let within = Number.POSITIVE_INFINITY;
  def.tasks = def.tasks.filter(({ id, level = 0 }) => {
    if (level <= within) within = ids.has(id) ? level : Number.POSITIVE_INFINITY;
    return within === Number.POSITIVE_INFINITY;
  });
  const left = new Set(def.tasks.map(({ id }) => id));
  def.links = def.links.filter(([from, to]) => left.has(from) && left.has(to));
}
