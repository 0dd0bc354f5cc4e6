import type { GanttDef, GanttLink, GanttOptions, GanttTask } from './definition.ts';
import { durDays, firstDay, moveTask, runsThrough, startDay } from './duration.ts';
import { countsWorkDays, linkLag, linkTypeOf, loopingLinks, placesOf, type Sequence, sequenceOf } from './links.ts';
import { endOfSubtasks, isSummary, leavesOf, type Outline, outlineOf } from './outline.ts';
import { ganttDn, workDayAt, workIndex } from './work-days.ts';

/** Called before a task is placed by its links, with the day on which they let it start: it may change task and links. */
export type Settle = (task: GanttTask, links: readonly GanttLink[], start: number) => void;

/**
 * Puts a chart in order and its linked tasks where their links and the starts that the user set allow, as early as that
 * is. Gives the links that were left out because they closed a loop. To be called on a plain copy.
 */
export function schedule(def: GanttDef, settle?: Settle): GanttLink[] {
  putInOrder(def);
  const { tasks } = def;
  const outline = outlineOf(tasks);
  let sequence = sequenceOf(tasks, def.links, outline);
  const looping = loopingLinks(tasks, def.links, outline, sequence);
  if (looping.length > 0) {
    def.links = def.links.filter(link => !looping.includes(link));
    sequence = sequenceOf(tasks, def.links, outline);
  }
  rollUpSummaries(def);
  forgetStarts(tasks, sequence, outline);
  if (def.links.length > 0) placeAll(def, sequence, outline, settle);
  return looping;
}

/** Sound levels, ids, dates and percentages, and one link between two tasks. */
function putInOrder(def: GanttDef): void {
  let above = -1;
  const ids = new Set<number>();
  for (const task of def.tasks) def.next = Math.max(def.next, task.id + 1);
  for (const task of def.tasks) {
    if (ids.has(task.id)) task.id = def.next++;
    ids.add(task.id);
    above = Math.max(0, Math.min(Math.floor(Number(task.level) || 0), above + 1));
    if (above > 0) task.level = above;
    else delete task.level;
    if (task.ms || task.finish < task.start) task.finish = task.start;
    task.pct = Math.max(0, Math.min(100, Number(task.pct) || 0));
    if (!task.ms && task.late) delete task.late;
  }
  const pairs = new Set<string>();
  def.links = def.links.filter(([from, to]) => {
    const pair = `${from} ${to}`;
    if (from === to || !ids.has(from) || !ids.has(to) || pairs.has(pair)) return false;
    return pairs.add(pair);
  });
}

/** Gives summaries the dates and the progress of their subtasks. */
export function rollUpSummaries(def: GanttDef): void {
  for (let i = def.tasks.length - 1; i >= 0; i--) if (isSummary(def.tasks, i)) rollUp(def, i);
}

function rollUp({ tasks, opts }: GanttDef, at: number): void {
  const summary = tasks[at]!;
  let [start, finish, weights, done] = ['9999-12-31', '0000-01-01', 0, 0];
  for (const i of leavesOf(tasks, at)) {
    const leaf = tasks[i]!;
    if (leaf.start < start) start = leaf.start;
    if (leaf.finish > finish) finish = leaf.finish;
    const weight = Math.max(1, durDays(opts, leaf));
    weights += weight;
    done += weight * leaf.pct;
  }
  Object.assign(summary, { start, finish, pct: Math.round(done / weights) });
  delete summary.ms;
  delete summary.late;
}

/** A start that the user set means something only where a link, also one to a summary above, would move the task. */
function forgetStarts(tasks: readonly GanttTask[], { incoming }: Sequence, { parent }: Outline): void {
  const isFollower = new Uint8Array(tasks.length);
  for (const [i, task] of tasks.entries()) {
    const above = parent[i]!;
    if (incoming[i]!.length > 0 || (above >= 0 && isFollower[above])) isFollower[i] = 1;
    else if (task.snet !== undefined) delete task.snet;
  }
}

const NO_LIMIT = Number.NEGATIVE_INFINITY;

interface Limits {
  /** The first day on which the task may start. */
  start: number;
  /** The first day on which it may end. */
  end: number;
}

/** The day on which something may start, or end, that a link lets wait from a day on. */
function afterLag(opts: GanttOptions, link: GanttLink, day: number, side: keyof Limits): number {
  const lag = linkLag(link);
  // What ends where the week begins has ended before the weekend.
  const isBefore = side === 'end' && lag === 0 && !runsThrough(opts);
  if (!countsWorkDays(link) && !isBefore) return Math.ceil(day + lag);
  // After half a day one may start on the day itself, but nothing that ends then has ended before.
  return side === 'start'
    ? workDayAt(opts, workIndex(opts, day) + Math.floor(lag))
    : workDayAt(opts, workIndex(opts, day + 1) - 1 + Math.ceil(lag));
}

/** What the links to a task ask of it, as plain days of the calendar. */
function limitsOf(
  opts: GanttOptions,
  links: readonly GanttLink[],
  taskOf: (id: number) => GanttTask,
  isMilestone = false,
): Limits {
  const limits = { start: NO_LIMIT, end: NO_LIMIT };
  const limit = (side: keyof Limits, link: GanttLink, day: number) => {
    limits[side] = Math.max(limits[side], afterLag(opts, link, day, side));
  };
  for (const link of links) {
    const before = taskOf(link[0]);
    const isDayOver = !before.ms || before.late;
    const after = ganttDn(before.finish) + (isDayOver ? 1 : 0);
    const start = before.ms ? after : ganttDn(before.start);
    const type = linkTypeOf(link);
    const place = { FS: after, SS: start, FF: after - 1, SF: start - 1 }[type];
    if (isMilestone && (type === 'FS' || type === 'FF')) {
      // Without a length of its own it stands right where the other one ends.
      if (isDayOver) limit('end', link, after - 1);
      else limit('start', link, after);
    } else limit(type === 'FS' || type === 'SS' ? 'start' : 'end', link, place);
  }
  return limits;
}

/** Where the links of a task, and the first day on which it may start, let it stand. */
function placeWithin(opts: GanttOptions, task: GanttTask, start: number, end: number): { day: number; late: boolean } {
  const first = start === NO_LIMIT ? NO_LIMIT : startDay(opts, start);
  if (end === NO_LIMIT) return { day: first, late: false };
  const last = startDay(opts, end);
  if (!task.ms) return { day: Math.max(first, firstDay(opts, last, durDays(opts, task))), late: false };
  // The end of a day comes before the begin of the next one.
  return start > end ? { day: first, late: false } : { day: last, late: last === end };
}

/** Places all linked tasks in the order in which they depend on each other. */
function placeAll(def: GanttDef, { incoming, events }: Sequence, { parent }: Outline, settle?: Settle): void {
  const { tasks, opts } = def;
  const places = placesOf(tasks);
  const taskOf = (id: number) => tasks[places.get(id)!]!;
  /** No task below a linked summary starts before that does. */
  const earliest = new Float64Array(tasks.length).fill(NO_LIMIT);
  for (const event of events) {
    const at = event >> 1;
    const task = tasks[at]!;
    const isGroup = isSummary(tasks, at);
    if (event % 2 === 1) {
      if (isGroup) rollUp(def, at);
      continue;
    }
    const bound = parent[at]! < 0 ? NO_LIMIT : earliest[parent[at]!]!;
    earliest[at] = bound;
    if (incoming[at]!.length === 0) continue;
    const limits = () => {
      const { start, end } = limitsOf(opts, incoming[at]!, taskOf, task.ms);
      return { first: Math.max(start, bound, task.snet === undefined ? NO_LIMIT : ganttDn(task.snet)), end };
    };
    if (settle) {
      const { first, end } = limits();
      settle(task, incoming[at]!, placeWithin(opts, task, first, end).day);
    }
    const { first, end } = limits();
    if (isGroup) {
      if (first > NO_LIMIT) earliest[at] = startDay(opts, first);
      const shift = () => shiftOfSummary(def, at, incoming, { start: first, end });
      const free = freeLeaves(tasks, at, incoming);
      // Another subtask with links of its own may be the one that begins with the summary.
      if (settle && shift() < 0) for (const leaf of free) settle(tasks[leaf]!, [], first);
      const by = shift();
      if (by === 0) continue;
      for (const leaf of free) shiftTask(def, tasks[leaf]!, by);
      continue;
    }
    const { day, late } = placeWithin(opts, task, first, end);
    if (day !== ganttDn(task.start)) moveTask(opts, task, day);
    if (late) task.late = true;
    else delete task.late;
  }
}

/** Subtasks of a linked summary that go where it goes; the others have links of their own. */
function freeLeaves(tasks: readonly GanttTask[], at: number, incoming: Sequence['incoming']): number[] {
  const leaves: number[] = [];
  const end = endOfSubtasks(tasks, at);
  for (let i = at + 1; i < end; i++) {
    if (incoming[i]!.length > 0) i = endOfSubtasks(tasks, i) - 1;
    else if (!isSummary(tasks, i)) leaves.push(i);
  }
  return leaves;
}

/** Where a day stands among those on which tasks run. */
export const placeOf = ({ opts }: GanttDef, day: number): number => (runsThrough(opts) ? day : workIndex(opts, day));

/** So many days further, counted like durations: the subtasks of a summary keep their distances over weekends. */
export function shiftTask(def: GanttDef, task: GanttTask, by: number): void {
  const place = placeOf(def, ganttDn(task.start)) + by;
  moveTask(def.opts, task, runsThrough(def.opts) ? place : workDayAt(def.opts, place));
}

/** How far the free subtasks of a linked summary have to move to start, or to end, when its links allow. */
function shiftOfSummary(def: GanttDef, at: number, incoming: Sequence['incoming'], { start, end }: Limits): number {
  const free = freeLeaves(def.tasks, at, incoming).map(i => def.tasks[i]!);
  if (free.length === 0) return 0;
  const placeFrom = (day: number) => (day === NO_LIMIT ? NO_LIMIT : placeOf(def, day));
  const starts = free.map(task => placeOf(def, ganttDn(task.start)));
  let by = placeFrom(start) - Math.min(...starts);
  const ends = free.map((task, i) => starts[i]! + Math.max(0, durDays(def.opts, task) - 1));
  by = Math.max(by, placeFrom(end) - Math.max(...ends));
  for (const [i, { snet }] of free.entries()) {
    if (snet !== undefined) by = Math.max(by, placeOf(def, ganttDn(snet)) - starts[i]!);
  }
  return by;
}

/** The first day on which the links to the summaries above a task let it start. */
export function earliestStart(def: GanttDef, at: number): number {
  const { parent } = outlineOf(def.tasks);
  const places = placesOf(def.tasks);
  let first = NO_LIMIT;
  for (let up = parent[at]!; up >= 0; up = parent[up]!) {
    const incoming = def.links.filter(([, to]) => to === def.tasks[up]!.id);
    first = Math.max(first, limitsOf(def.opts, incoming, id => def.tasks[places.get(id)!]!).start);
  }
  return first;
}
