import { readNumber } from '../../lib/read-number.ts';
import { fmtDate, parseDate } from './date-text.ts';
import type { GanttDef, GanttLink, GanttTask } from './definition.ts';
import { durDays, moveTask, parseDur, runsThrough, setTaskDur } from './duration.ts';
import { linkTypeOf } from './links.ts';
import { isSummary, leavesOf, outlineOf } from './outline.ts';
import { earliestStart, placeOf, shiftTask } from './schedule.ts';
import { ganttDn, ganttIso, nextWorkDay, prevWorkDay } from './work-days.ts';

/** Lets a task start on a day that the user chose; a link doesn't pull it before that day again. */
export function startTask(def: GanttDef, at: number, day: number): void {
  const task = def.tasks[at]!;
  moveTask(def.opts, task, Math.max(day, earliestStart(def, at)));
  task.snet = task.start;
  delete task.late;
}

/** Lets a task start when its links allow; without any it stays where it is, which is told. */
function freeStart(def: GanttDef, at: number): string | undefined {
  const task = def.tasks[at]!;
  if (!def.links.some(([, to]) => to === task.id))
    return `"${task.name}" keeps its start: no link gives it another one.`;
  delete task.snet;
  return undefined;
}

/** Lets a task end on a day, or on the last work day before it, but not before it starts. */
export function finishTask({ tasks, opts }: GanttDef, at: number, day: number): void {
  const task = tasks[at]!;
  const last = runsThrough(opts) ? day : prevWorkDay(opts, day);
  task.finish = ganttIso(Math.max(ganttDn(task.start), last));
  delete task.ms;
}

/** Moves tasks by their places so many days of the calendar each, summaries with all their subtasks. */
export function moveTasks(def: GanttDef, days: ReadonlyMap<number, number>): void {
  const { tasks } = def;
  const moves = new Map<number, () => void>();
  for (const [at, by] of days) {
    const task = tasks[at]!;
    const start = ganttDn(task.start);
    if (!isSummary(tasks, at)) {
      moves.set(at, () => moveTask(def.opts, task, Math.max(start + by, earliestStart(def, at))));
      continue;
    }
    const places = placeOf(def, start + by) - placeOf(def, start);
    for (const i of leavesOf(tasks, at)) moves.set(i, () => shiftTask(def, tasks[i]!, places));
  }
  moveAndHold(def, moves);
}

/** Moves tasks so many places of the calendar on which they run, summaries with all their subtasks. */
export function shiftTasks(def: GanttDef, places: Iterable<number>, by: number): void {
  const { tasks } = def;
  const leaves = [...places].flatMap(at => (isSummary(tasks, at) ? leavesOf(tasks, at) : at));
  moveAndHold(def, new Map(leaves.map(at => [at, () => shiftTask(def, tasks[at]!, by)])));
}

/** Runs the moves of tasks without subtasks. They stay where they are put, but for those that follow another moved one. */
function moveAndHold(def: GanttDef, moves: ReadonlyMap<number, () => void>): void {
  const followers = followersAmong(def, moves);
  for (const [at, move] of moves) {
    const task = def.tasks[at]!;
    const wasHeld = task.snet === task.start;
    move();
    if (wasHeld || !followers.has(at) || (task.snet ?? '') > task.start) task.snet = task.start;
  }
}

/** Those of some tasks that a link from one of them, or from a summary of such, places. */
function followersAmong({ tasks, links }: GanttDef, some: Pick<ReadonlySet<number>, 'has' | 'keys'>): Set<number> {
  const { parent } = outlineOf(tasks);
  const isWhole = (at: number) => (isSummary(tasks, at) ? leavesOf(tasks, at) : [at]).every(i => some.has(i));
  const ids = new Set(tasks.flatMap(({ id }, at) => (isWhole(at) ? id : [])));
  const placed = new Set(links.flatMap(([from, to]) => (ids.has(from) && ids.has(to) ? to : [])));
  const followers = new Set<number>();
  for (const at of some.keys()) {
    for (let up = at; up >= 0; up = parent[up]!) if (placed.has(tasks[up]!.id)) followers.add(at);
  }
  return followers;
}

const SUMMARY_DATES = 'A summary task takes its dates from its subtasks.';
const SUMMARY_DURATION = 'A summary task takes its duration from its subtasks.';
const noDate = (opts: GanttDef['opts']) => `Type a date, such as ${fmtDate(opts, '2027-01-05')}.`;
const NO_DURATION = 'Type a duration, such as 3d, 2w or 0 for a milestone.';
const NO_PERCENTAGE = 'Type a percentage from 0 to 100.';

/** What a task takes for which nobody says how long. */
const USUAL_DAYS = 1;

const oneLine = (text: string) => text.split('\n')[0]!.replace(/\s+/g, ' ').trim();

/** Enters what the user typed for a task in a column, or that it was emptied; gives what to tell when it can't be. */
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
      if (!line) {
        if (column === 'start') return freeStart(def, at);
        if (!task.ms) setTaskDur(opts, task, USUAL_DAYS);
        return undefined;
      }
      const day = parseDate(opts, line, task[column]);
      if (day === null) return noDate(opts);
      (column === 'start' ? startTask : finishTask)(def, at, day);
      return undefined;
    }
    case 'dur': {
      if (isGroup) return SUMMARY_DURATION;
      const days = line ? parseDur(opts, line) : USUAL_DAYS;
      if (days === null) return NO_DURATION;
      // Over holidays of the plan that it is from, it ends later than the days say.
      if (days !== durDays(opts, task)) setTaskDur(opts, task, days);
      return undefined;
    }
    case 'pct': {
      if (isGroup) return undefined;
      const percent = line ? readNumber(line) : 0;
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

function setText(task: GanttTask, key: 'res' | 'notes', text: string): void {
  if (text) task[key] = text;
  else delete task[key];
}

/** Puts a new task into the outline, before the one at a place or at the end. */
export function insertTask(chart: GanttDef, at: number, more: Partial<GanttTask> = {}): GanttTask {
  const id = chart.next++;
  const day = ganttIso(nextWorkDay(chart.opts, ganttDn(chart.opts.from)));
  const task: GanttTask = { id, name: `Task ${id}`, start: day, finish: day, pct: 0, ...more };
  chart.tasks.splice(at, 0, task);
  return task;
}

/** Adds a task below the last one, like that. */
export function appendTask(chart: GanttDef): GanttTask {
  const last = chart.tasks.at(-1);
  const like = last && { start: last.start, finish: last.start, ...(last.level && { level: last.level }) };
  return insertTask(chart, chart.tasks.length, like);
}

/**
 * Enters rows of a table from a cell on, to the right and down; tasks are added where there are none, and blanks mean
 * nothing. Gives what to tell
 * about what can't be entered.
 */
export function enterRows(
  def: GanttDef,
  at: number,
  column: string,
  rows: readonly (readonly string[])[],
): string | undefined {
  const keys = def.cols.flatMap(({ key, hidden }) => (hidden ? [] : key));
  const first = keys.indexOf(column);
  let why: string | undefined;
  for (const [down, row] of rows.entries()) {
    if (at + down === def.tasks.length) appendTask(def);
    for (const [across, text] of row.entries()) {
      const key = keys[first + across];
      if (key !== undefined && text.trim()) why ??= enterCell(def, at + down, key, text);
    }
  }
  return why;
}

/** Joins the task before a gone one with the one behind it, where one leads to one. Gives those that follow nothing now. */
function joinAround(links: GanttLink[], gone: ReadonlySet<number>): { links: GanttLink[]; free: number[] } {
  let left = links;
  const free: number[] = [];
  for (const id of gone) {
    const [before, behind] = [left.filter(link => link[1] === id), left.filter(link => link[0] === id)];
    left = left.filter(link => link[0] !== id && link[1] !== id);
    const [from, to] = [before[0]?.[0], behind[0]?.[1]];
    const isOne = before.length === 1 && behind.length === 1 && from !== to;
    if (isOne && linkTypeOf(before[0]!) === 'FS' && linkTypeOf(behind[0]!) === 'FS') {
      if (!left.some(([a, b]) => a === from && b === to)) left.push([from!, to!]);
    } else free.push(...behind.map(link => link[1]));
  }
  return { links: left, free: free.filter(id => !gone.has(id) && !left.some(link => link[1] === id)) };
}

/**
 * Removes tasks with all that is below them; those before and behind them are joined. Gives what to tell when more is gone
 * than was named, or when others have lost what they waited for.
 */
export function removeTasks(def: GanttDef, ids: ReadonlySet<number>): string | undefined {
  const before = def.tasks;
  let within = Number.POSITIVE_INFINITY;
  def.tasks = def.tasks.filter(({ id, level = 0 }) => {
    if (level <= within) within = ids.has(id) ? level : Number.POSITIVE_INFINITY;
    return within === Number.POSITIVE_INFINITY;
  });
  const left = new Set(def.tasks.map(({ id }) => id));
  const joined = joinAround(def.links, new Set(before.flatMap(({ id }) => (left.has(id) ? [] : id))));
  def.links = joined.links;
  const free = [...new Set(joined.free)].map(id => `"${before.find(task => task.id === id)?.name}"`);
  const gone = before.length - def.tasks.length;
  const named = before.filter(({ id }) => ids.has(id));
  const below = gone - named.length;
  const told = [
    below > 0 &&
      (named.length > 1
        ? `${gone} tasks were deleted, ${below} of them below others.`
        : `"${named[0]!.name}" was deleted with the ${below === 1 ? 'task' : `${below} tasks`} below it.`),
    free.length > 0 && `${free.join(' and ')} ${free.length === 1 ? 'waits' : 'wait'} for no other task any more.`,
  ].filter(Boolean);
  return told.length > 0 ? told.join(' ') : undefined;
}
