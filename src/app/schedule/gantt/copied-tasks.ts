import { pasteHooks } from '../../canvas/clipboard/copied-parts.ts';
import { copyHooks } from '../../canvas/clipboard/copy-hooks.ts';
import { wayIntoBox } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { fmtDate } from './date-text.ts';
import type { GanttDef, GanttLink, GanttTask } from './definition.ts';
import { durDays, moveTask, setTaskDur, startDay } from './duration.ts';
import { moveTasks } from './edit-task.ts';
import { barGeometry, dayAt, layoutOf } from './layout.ts';
import { levelOf } from './outline.ts';
import { barKey, readPartKey } from './parts.ts';
import { editGantt, hasChart, selectedChart, selectedTasks } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';
import { ganttDn, ganttIso } from './work-days.ts';

/** What the bar of a task takes along when it is copied. */
export interface CopiedTasks {
  /** The id of the chart. */
  chart: string;
  /** Where in the outline the task stood. */
  row: number;
  /** It and all below it. */
  tasks: GanttTask[];
  /** How many days each takes in the calendar of its chart. */
  days?: number[];
  /** All that begin or end at these. */
  links: GanttLink[];
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Of a bar that was copied out of its chart: the task that it can be again. */
    copiedTasks?: CopiedTasks;
  }
}

copyHooks.push((page, { parent, sol }, copy) => {
  const def = ganttDef(page.shapes[parent ?? '']);
  const part = readPartKey(sol?.gk);
  const isTask = part?.is === 'bar' || (part?.is === 'cell' && part.column === 'id');
  const row = isTask && def ? def.tasks.findIndex(({ id }) => id === part.task) : -1;
  if (!def || row < 0) return;
  const end = def.tasks.findIndex((task, at) => at > row && levelOf(task) <= levelOf(def.tasks[row]!));
  const tasks = def.tasks.slice(row, end < 0 ? undefined : end);
  const days = tasks.map(task => durDays(def.opts, task));
  const ids = new Set(tasks.map(({ id }) => id));
  const links = def.links.filter(([from, to]) => ids.has(from) || ids.has(to));
  copy.sol = { ...copy.sol, copiedTasks: deepCopy({ chart: parent!, row, tasks, days, links }) };
});

/** What the clipboard holds may come from anywhere: only sound tasks get into a chart. */
function soundTasks(chart: Shape, def: GanttDef, { sol }: Shape): CopiedTasks | undefined {
  const held = sol?.copiedTasks;
  if (!held || !Array.isArray(held.tasks) || !Array.isArray(held.links)) return undefined;
  const { tasks, links, days } = held;
  const found = ganttDef({ ...chart, sol: { ganttDef: { ...def, tasks, links } } });
  return found?.tasks.length
    ? {
        ...deepCopy({ tasks: found.tasks, links: found.links }),
        chart: held.chart,
        ...(Array.isArray(days) && days.length === found.tasks.length && { days: days.map(Number) }),
        row: Math.max(0, Math.trunc(Number(held.row)) || 0),
      }
    : undefined;
}

/**
 * Brings tasks of another chart to where this one begins, when they lie wholly before or after what it shows. Gives the day.
 */
function bringIn({ opts, tasks: present }: GanttDef, copied: readonly CopiedTasks[]): string | undefined {
  const tasks = copied.flatMap(({ tasks }) => tasks);
  const [first] = tasks.map(({ start }) => start).sort();
  const isBeyond = tasks.every(({ start, finish }) => start > opts.to || finish < opts.from);
  if (!isBeyond) return undefined;
  const shown = present.map(({ start }) => start).filter(day => day >= opts.from && day <= opts.to);
  const begin = startDay(opts, ganttDn(shown.sort()[0] ?? opts.from));
  const by = begin - ganttDn(first!);
  for (const task of tasks) {
    task.start = ganttIso(ganttDn(task.start) + by);
    task.finish = ganttIso(ganttDn(task.finish) + by);
    delete task.snet;
    delete task.late;
  }
  return fmtDate(opts, ganttIso(begin));
}

/** What was selected right after tasks had been taken out: the one that moved up, which nobody chose. */
let rest: readonly string[] | undefined;

/** To be called when tasks were deleted. */
export function noteRest(): void {
  rest = store.sel;
}

/** The place of the task that the user has selected since something was cut. */
function chosenPlace({ tasks }: GanttDef): number | undefined {
  const selected = store.sel === rest ? new Set<number>() : selectedTasks();
  const at = tasks.findIndex(({ id }) => selected.has(id));
  return at < 0 ? undefined : at;
}

/** Whether some links lead from one task to another through tasks that have come back. */
function leadsThrough(links: readonly GanttLink[], back: ReadonlySet<number>, [from, to]: GanttLink): boolean {
  const reached = new Set(links.flatMap(([a, b]) => (a === from && back.has(b) ? b : [])));
  for (const id of reached) for (const [a, b] of links) if (a === id && back.has(b)) reached.add(b);
  return links.some(([a, b]) => reached.has(a) && b === to);
}

/**
 * Puts copied tasks into a chart: those that were cut from it as they were, before the task at `chosen` if there is one,
 * others as new ones. Gives their ids.
 */
function addTasks(
  def: GanttDef,
  copied: readonly CopiedTasks[],
  isSameChart: (id: string) => boolean,
  chosen: number | undefined,
): number[] {
  let target = chosen;
  const present = new Set(def.tasks.map(({ id }) => id));
  const ids = new Map<number, number>();
  const back = new Set<number>();
  const added: number[] = [];
  for (const { chart, row, tasks, days } of copied) {
    // One that is below another copied one came with that.
    if (ids.has(tasks[0]!.id)) continue;
    const wasCut = isSameChart(chart) && tasks.every(({ id }) => !present.has(id) && id < def.next);
    const original = isSameChart(chart) ? def.tasks.findIndex(({ id }) => id === tasks[0]!.id) : -1;
    const at = wasCut ? (target ?? row) : original >= 0 ? original + tasks.length : def.tasks.length;
    const top = levelOf(tasks[0]!);
    const most = at > 0 && def.tasks.length > 0 ? levelOf(def.tasks[Math.min(at, def.tasks.length) - 1]!) + 1 : 0;
    const beside = wasCut && target !== undefined ? def.tasks[target] : undefined;
    const less = beside ? top - levelOf(beside) : Math.max(0, top - most);
    for (const task of tasks) {
      const id = wasCut ? task.id : def.next++;
      ids.set(task.id, id);
      if (wasCut) back.add(id);
      task.id = id;
      if (less !== 0) task.level = levelOf(task) - less;
    }
    // Another chart may have other work days.
    if (days && !isSameChart(chart)) for (const [i, task] of tasks.entries()) fitTask(def.opts, task, days[i]!);
    def.tasks.splice(at, 0, ...tasks);
    if (wasCut && target !== undefined) target += tasks.length;
    added.push(tasks[0]!.id);
  }
  const all = new Set(def.tasks.map(({ id }) => id));
  // What was joined while they were away leads through them again.
  const held = copied.flatMap(({ links }) => links);
  def.links = def.links.filter(link => link.length > 2 || !leadsThrough(held, back, link));
  const isThere = new Set(def.links.map(([from, to]) => `${from} ${to}`));
  for (const [from, to, ...rest] of copied.flatMap(({ links }) => links)) {
    // A task that came back is linked to others as it was; a new one only to those that were copied with it.
    const [a, b] = [ids.get(from) ?? from, ids.get(to) ?? to];
    const isWanted = (ids.has(from) && ids.has(to)) || back.has(from) || back.has(to);
    if (!isWanted || !all.has(a) || !all.has(b) || isThere.has(`${a} ${b}`)) continue;
    isThere.add(`${a} ${b}`);
    def.links.push([a, b, ...rest] as GanttLink);
  }
  return added;
}

function fitTask(opts: GanttDef['opts'], task: GanttTask, days: number): void {
  if (!Number.isFinite(days)) return;
  moveTask(opts, task, ganttDn(task.start));
  setTaskDur(opts, task, days);
}

/** Moves tasks that were just added by as many days as their bars were put away from those that they are copies of. */
function moveAdded(chart: Shape, shown: GanttDef, def: GanttDef, added: readonly number[], by: Point): void {
  const layout = layoutOf(shown);
  const { x } = wayIntoBox(store.docPage, chart, by);
  const days = new Map<number, number>();
  for (const [row, task] of def.tasks.entries()) {
    const bar = added.includes(task.id) ? barGeometry(def, layout, task, row) : null;
    if (!bar) continue;
    const middle = bar.x + bar.w / 2;
    const way = Math.round(dayAt(layout, middle + x) - dayAt(layout, middle));
    if (way !== 0) days.set(row, way);
  }
  moveTasks(def, days);
}

pasteHooks.push((payload, by) => {
  const shapes = payload.root.map(id => payload.shapes[id]!);
  const bars = shapes.filter(({ sol }) => sol?.copiedTasks);
  if (bars.length === 0 || !shapes.every(({ sol }) => readPartKey(sol?.gk))) return false;
  if (!hasChart()) {
    store.showToast('There is no Gantt chart on this page, so a bar is no task here.');
    return false;
  }
  const chart = store.docPage.shapes[bars[0]!.sol!.copiedTasks!.chart];
  const isBack = payload.docId === store.doc.id && payload.pageId === store.pageId && ganttDef(chart) !== undefined;
  const target = isBack && !store.selShapes.some(({ sol }) => sol?.gk || sol?.ganttDef) ? chart : selectedChart();
  const def = ganttDef(target);
  if (!target || !def) return false;
  bars.sort((a, b) => a.sol!.copiedTasks!.row - b.sol!.copiedTasks!.row);
  const copied = bars.flatMap(bar => soundTasks(target, def, bar) ?? []);
  if (copied.length === 0) return false;
  const isSameChart = (id: string) => payload.docId === store.doc.id && id === target!.id;
  const day = copied.some(({ chart }) => isSameChart(chart)) ? undefined : bringIn(def, copied);
  const chosen = chosenPlace(def);
  editGantt(
    by ? 'Duplicate' : 'Paste',
    next => {
      const added = addTasks(next, copied, isSameChart, chosen);
      if (by) moveAdded(target, def, next, added, by);
      return added.map(barKey);
    },
    target,
  );
  if (day) store.showToast(`The chart doesn't show the days of what was copied: it starts on ${day} here.`);
  return true;
});
