import { copyHooks, pasteHooks } from '../../canvas/clipboard/copied-parts.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import type { GanttDef, GanttLink, GanttTask } from './definition.ts';
import { levelOf } from './outline.ts';
import { barKey, readPartKey } from './parts.ts';
import { editGantt, hasChart, selectedChart } from './selected-chart.ts';
import { ganttDef } from './sound-definition.ts';

/** What the bar of a task takes along when it is copied. */
export interface CopiedTasks {
  /** The id of the chart. */
  chart: string;
  /** Where in the outline the task stood. */
  row: number;
  /** It and all below it. */
  tasks: GanttTask[];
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
  const row = part?.is === 'bar' && def ? def.tasks.findIndex(({ id }) => id === part.task) : -1;
  if (!def || row < 0) return;
  const end = def.tasks.findIndex((task, at) => at > row && levelOf(task) <= levelOf(def.tasks[row]!));
  const tasks = def.tasks.slice(row, end < 0 ? undefined : end);
  const ids = new Set(tasks.map(({ id }) => id));
  const links = def.links.filter(([from, to]) => ids.has(from) || ids.has(to));
  copy.sol = { ...copy.sol, copiedTasks: deepCopy({ chart: parent!, row, tasks, links }) };
});

/** What the clipboard holds may come from anywhere: only sound tasks get into a chart. */
function soundTasks(chart: Shape, def: GanttDef, { sol }: Shape): CopiedTasks | undefined {
  const held = sol?.copiedTasks;
  if (!held || !Array.isArray(held.tasks) || !Array.isArray(held.links)) return undefined;
  const { tasks, links } = held;
  const found = ganttDef({ ...chart, sol: { ganttDef: { ...def, tasks, links } } });
  return found?.tasks.length
    ? {
        ...deepCopy({ tasks: found.tasks, links: found.links }),
        chart: held.chart,
        row: Math.max(0, Math.trunc(Number(held.row)) || 0),
      }
    : undefined;
}

/** Puts copied tasks into a chart: those that were cut from it as they were, others as new ones. Gives their ids. */
function addTasks(def: GanttDef, copied: readonly CopiedTasks[], isSameChart: (id: string) => boolean): number[] {
  const present = new Set(def.tasks.map(({ id }) => id));
  const ids = new Map<number, number>();
  const added: number[] = [];
  for (const { chart, row, tasks } of copied) {
    // One that is below another copied one came with that.
    if (ids.has(tasks[0]!.id)) continue;
    const wasCut = isSameChart(chart) && tasks.every(({ id }) => !present.has(id) && id < def.next);
    const original = isSameChart(chart) ? def.tasks.findIndex(({ id }) => id === tasks[0]!.id) : -1;
    const at = wasCut ? row : original >= 0 ? original + tasks.length : def.tasks.length;
    const top = levelOf(tasks[0]!);
    const most = at > 0 && def.tasks.length > 0 ? levelOf(def.tasks[Math.min(at, def.tasks.length) - 1]!) + 1 : 0;
    const less = Math.max(0, top - most);
    for (const task of tasks) {
      const id = wasCut ? task.id : def.next++;
      ids.set(task.id, id);
      task.id = id;
      if (less > 0) task.level = levelOf(task) - less;
    }
    def.tasks.splice(at, 0, ...tasks);
    added.push(tasks[0]!.id);
  }
  const all = new Set(def.tasks.map(({ id }) => id));
  const isThere = new Set(def.links.map(([from, to]) => `${from} ${to}`));
  for (const [from, to, ...rest] of copied.flatMap(({ links }) => links)) {
    // A task that came back is linked to others as it was; a new one only to those that were copied with it.
    const isBack = (id: number) => ids.get(id) === id;
    const [a, b] = [ids.get(from) ?? from, ids.get(to) ?? to];
    const isWanted = (ids.has(from) && ids.has(to)) || isBack(from) || isBack(to);
    if (!isWanted || !all.has(a) || !all.has(b) || isThere.has(`${a} ${b}`)) continue;
    isThere.add(`${a} ${b}`);
    def.links.push([a, b, ...rest] as GanttLink);
  }
  return added;
}

pasteHooks.push(payload => {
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
  const copied = target && def ? bars.flatMap(bar => soundTasks(target, def, bar) ?? []) : [];
  if (copied.length === 0) return false;
  copied.sort((a, b) => a.row - b.row);
  const isSameChart = (id: string) => payload.docId === store.doc.id && id === target!.id;
  editGantt('Paste', next => addTasks(next, copied, isSameChart).map(barKey), target);
  return true;
});
