/*
 * Registers the commands that add, delete, indent, outdent, link, unlink and edit tasks of a Gantt
 * chart, and decides what deleting does to selected parts of one. A command takes the selection or
 * its argument first, then hands editGantt a label and a callback that changes the chart in place.
 * The callback returns false where it changed nothing, and part keys where certain parts are the
 * outcome. Messages for the user are kept until the edit is over.
 */
import { store } from '../../../core/store/store.ts';
import { deepCopy } from '../../../core/update.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def, deleteHooks } from '../../../ui/commands.ts';
import { noteRest } from '../copied-tasks.ts';
import type { GanttDef, GanttLink, LinkType } from '../definition.ts';
import { setTaskDur } from '../duration.ts';
import { enterCell, finishTask, insertTask, removeTasks, startTask } from '../edit-task.ts';
import { countsWorkDays, linksReach, makeLink, placesOf } from '../links.ts';
import { endOfSubtasks, isSummary, levelOf } from '../outline.ts';
import { barKey, cellKey } from '../parts.ts';
import { editGantt, hasChart, hasTasks, selectedParts, selectedTasks, showSelected } from '../selected-chart.ts';
import { ganttDn, isIsoDate } from '../work-days.ts';

def('ganttNewTask', {
  label: 'New',
  icon: 'plus',
  tip: 'Add a task above the selected one, or at the end.',
  enabled: hasChart,
  run: (kind?: unknown) => {
    const selected = selectedTasks();
    editGantt('New Task', chart => {
      // With nothing selected this is -1, so `below` is undefined and the task goes to the end
      // without a copied date or level.
      const at = chart.tasks.findIndex(({ id }) => selected.has(id));
      const below = chart.tasks[at];
      const task = insertTask(chart, at < 0 ? chart.tasks.length : at, {
        ...(kind === 'milestone' && { name: 'Milestone', ms: true }),
        ...(below && { start: below.start, finish: below.start, level: levelOf(below) }),
      });
      return [cellKey(task.id, 'name')];
    });
    showSelected();
  },
});

def('ganttDeleteTask', {
  label: 'Delete',
  icon: 'trash',
  tip: 'Delete the selected tasks with everything below them.',
  enabled: hasTasks,
  run: deleteSelected,
});

function deleteSelected(): void {
  deleteTasks(selectedTasks());
}

function deleteTasks(selected: ReadonlySet<number>): void {
  // Taken before the edit, while the deleted part still exists; its column is where the selection
  // goes on.
  const [first] = selectedParts();
  let told: string | undefined;
  editGantt('Delete Task', chart => {
    // Must be found before the removal: afterwards the same index holds the task that moved up. If
    // the last of five goes, index 4 is empty and the new last one is used.
    const at = chart.tasks.findIndex(({ id }) => selected.has(id));
    told = removeTasks(chart, selected);
    // The user goes on from the task that has moved up.
    const next = (chart.tasks[at] ?? chart.tasks.at(-1))?.id;
    if (next === undefined) return [];
    return [first?.is === 'cell' ? cellKey(next, first.column) : barKey(next)];
  });
  // Has to follow the edit, as it remembers the selection that the edit left. Pasting compares
  // with it, so that cut tasks return to their old row and not to the one that moved up.
  noteRest();
  if (told) store.showToast(told);
}

/** Delete on the name or the number of a task, or on its bar, removes it; any other cell is emptied. */
deleteHooks.push(ids => {
  const parts = selectedParts();
  const cells = parts.filter(part => part.is === 'cell');
  const bars = parts.filter(part => part.is === 'bar');
  // Returns false, leaving the deletion to others, as soon as something other than cells and bars
  // is selected.
  if (parts.length === 0 || cells.length + bars.length !== ids.length) return false;
  // A number stands for its task only if no other column is selected: the ID cell of task 3 alone
  // removes the task, but together with its start cell both are just emptied.
  const areNumbers = cells.every(({ column }) => column === 'id');
  const named = cells.filter(({ column }) => column === 'name' || areNumbers);
  const tasks = new Set([...bars, ...named].map(({ task }) => task));
  if (tasks.size > 0) deleteTasks(tasks);
  else emptyCells(cells);
  return true;
});

function emptyCells(cells: readonly { task: number; column: string }[]): void {
  let told: string | undefined;
  editGantt('Delete', chart => {
    const places = placesOf(chart.tasks);
    for (const { task, column } of cells) told ??= enterCell(chart, places.get(task)!, column, '');
  });
  if (told) store.showToast(told);
}

/** Notes what tasks are that become summaries, and gives it back to those that are none any more. */
function keepAlone(def: GanttDef, before: GanttDef): void {
  // Compares by position, so both charts must hold the same tasks in the same order; only levels
  // may differ.
  for (const [at, task] of def.tasks.entries()) {
    const [was, is] = [isSummary(before.tasks, at), isSummary(def.tasks, at)];
    if (was === is) continue;
    if (is) {
      const { start, finish, pct, ms, late, snet } = task;
      const links = before.links.filter(([from, to]) => from === task.id || to === task.id);
      task.alone = { start, finish, pct, ...(ms && { ms }), ...(late && { late }), ...(snet && { snet }), links };
      task.alone.taken = def.tasks.slice(at + 1, endOfSubtasks(def.tasks, at)).map(({ id }) => id);
    } else if (task.alone) {
      // `links` and `taken` are split off because they are no fields of a task and must not be
      // assigned to it.
      const { links = [], taken: _, ...own } = task.alone;
      Object.assign(task, own);
      delete task.alone;
      const ids = new Set(def.tasks.map(({ id }) => id));
      const isThere = ([from, to]: GanttLink) => def.links.some(([a, b]) => a === from && b === to);
      // A link comes back only if both its tasks still exist and no link joins them in that
      // direction already.
      def.links.push(...links.filter(link => ids.has(link[0]) && ids.has(link[1]) && !isThere(link)));
    }
  }
}

/** Moves the selected tasks one level in or out, each with its subtasks. */
function changeLevel(label: string, by: 1 | -1): void {
  const selected = selectedTasks();
  editGantt(label, chart => {
    const { tasks } = chart;
    // Levels are changed in place, so keepAlone needs a copy of the old outline to compare with.
    const before = deepCopy(chart);
    let hasMoved = false;
    for (let at = 0; at < tasks.length; at++) {
      if (!selected.has(tasks[at]!.id)) continue;
      const level = levelOf(tasks[at]!);
      const end = endOfSubtasks(tasks, at);
      // A task can go in only if the one above is at least as deep, so no level is skipped. That
      // one may have moved in this same pass: A and B below X, all at 0, both become subtasks of
      // X.
      const mayMove = by < 0 ? level > 0 : at > 0 && level <= levelOf(tasks[at - 1]!);
      // Those that only stood beside it before it moved out are beside it again.
      const taken = new Set(tasks[at]!.alone?.taken);
      // Take A and B side by side at level 1. Moving A out puts B below it and into `taken`;
      // moving A in again then shifts A alone, and B stays at 1 beside it.
      const isBack = by > 0 && taken.size > 0 && tasks.slice(at + 1, end).every(({ id }) => taken.has(id));
      const moved = tasks.slice(at, isBack ? at + 1 : end);
      if (mayMove) for (const task of moved) task.level = levelOf(task) + by;
      hasMoved ||= mayMove;
      // Goes on after the subtasks, so that a selected one among them isn't moved a second time.
      at = end - 1;
    }
    keepAlone(chart, before);
    return hasMoved ? undefined : false;
  });
}

def('ganttIndent', {
  label: 'Indent',
  icon: 'indent',
  tip: 'Make the selected tasks subtasks of the one above.',
  enabled: hasTasks,
  run: () => changeLevel('Indent', 1),
});

def('ganttOutdent', {
  label: 'Outdent',
  icon: 'outdent',
  tip: 'Move the selected tasks one level up.',
  enabled: hasTasks,
  run: () => changeLevel('Outdent', -1),
});

def('ganttLink', {
  label: 'Link',
  icon: 'link',
  tip: 'Let each selected task begin when the one before it is done.',
  enabled: () => selectedTasks().size > 1,
  run: () => {
    const selected = selectedTasks();
    editGantt('Link Tasks', chart => {
      // The chain follows the order of the outline, not the order of selecting.
      const chain = chart.tasks.filter(({ id }) => selected.has(id));
      const count = chart.links.length;
      // The index counts from 0 in the sliced list, so chain[i] is the task before this one: 4, 7
      // and 9 give the links 4 to 7 and 7 to 9.
      for (const [i, { id }] of chain.slice(1).entries()) {
        const before = chain[i]!.id;
        const isLinked = chart.links.some(([from, to]) => from === before && to === id);
        // Asks for a way back from the later task to the earlier one, as the new link would close
        // a circle then.
        if (!isLinked && !linksReach(chart, id, before)) chart.links.push([before, id]);
      }
      return chart.links.length > count ? undefined : false;
    });
  },
});

def('ganttUnlink', {
  label: 'Unlink',
  icon: 'unlink',
  tip: 'Remove the links between the selected tasks, or all links of one task.',
  enabled: hasTasks,
  run: () => {
    const selected = selectedTasks();
    editGantt('Unlink Tasks', chart => {
      // For links 1 to 2, 2 to 3 and 3 to 4: with 2 and 3 selected only the middle one goes, with
      // 2 alone the first two go.
      const left = chart.links.filter(([from, to]) =>
        selected.size > 1 ? !selected.has(from) || !selected.has(to) : !selected.has(from) && !selected.has(to),
      );
      if (left.length === chart.links.length) return false;
      chart.links = left;
    });
  },
});

const isBetween = (value: unknown, low: number, high: number): value is number =>
  typeof value === 'number' && value >= low && value <= high;

def('ganttSetTask', {
  label: 'Set Task',
  needs: 'argument',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return;
    const { task: id, name, start, finish, dur, pct } = arg;
    editGantt('Edit Task', chart => {
      const at = chart.tasks.findIndex(task => task.id === id);
      const task = chart.tasks[at];
      if (!task) return false;
      if (typeof name === 'string') task.name = name;
      // Of a summary only the name can be set here. The name may have changed by now, so this
      // doesn't return false.
      if (isSummary(chart.tasks, at)) return;
      if (isIsoDate(start)) startTask(chart, at, ganttDn(start));
      if (isIsoDate(finish)) finishTask(chart, at, ganttDn(finish));
      // A duration out of range is ignored, not cut to the limit.
      if (isBetween(dur, 0, 20_000)) setTaskDur(chart.opts, task, Math.round(dur));
      if (isBetween(pct, 0, 100)) task.pct = pct;
    });
  },
});

const MAX_LAG = 3650;
/**
 * Typed as unknown so that `includes` accepts an unchecked argument.
 */
const TYPES: readonly unknown[] = ['FS', 'SS', 'FF', 'SF'];

def('ganttLinkSet', {
  label: 'Task Dependency',
  needs: 'argument',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return;
    const { from, to, type, lag } = arg;
    const isLink = ([a, b]: readonly unknown[]) => a === from && b === to;
    // Any type but these four, also a missing one, means that the link is to be removed.
    if (!TYPES.includes(type)) {
      editGantt('Unlink Tasks', chart => {
        if (!chart.links.some(isLink)) return false;
        chart.links = chart.links.filter(link => !isLink(link));
      });
      return;
    }
    editGantt('Task Dependency', chart => {
      const at = chart.links.findIndex(isLink);
      const link = chart.links[at];
      if (!link) return false;
      // What is no number counts as 0, and hundredths are kept: 1.236 becomes 1.24, and 5000
      // becomes 3650.
      const days = Math.max(-MAX_LAG, Math.min(MAX_LAG, Math.round((Number(lag) || 0) * 100) / 100));
      // The argument doesn't say which days the lag counts, so that is carried over from the old
      // link.
      chart.links[at] = makeLink(link[0], link[1], type as LinkType, days, countsWorkDays(link));
    });
  },
});
