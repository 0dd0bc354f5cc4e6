import type { GanttTask } from './definition.ts';

export const levelOf = ({ level = 0 }: GanttTask): number => level;

/** For each task of an outline, by its place: the place of the summary above it (-1 for none), and where its subtasks end. */
export interface Outline {
  parent: Int32Array;
  /** The place after the last subtask; the one after the task itself when it has none. */
  end: Int32Array;
}

export function outlineOf(tasks: readonly GanttTask[]): Outline {
  const parent = new Int32Array(tasks.length).fill(-1);
  const end = new Int32Array(tasks.length);
  const open: number[] = [];
  for (let i = 0; i <= tasks.length; i++) {
    const level = i < tasks.length ? levelOf(tasks[i]!) : -1;
    while (open.length > 0 && levelOf(tasks[open.at(-1)!]!) >= level) end[open.pop()!] = i;
    if (i === tasks.length) break;
    parent[i] = open.at(-1) ?? -1;
    open.push(i);
  }
  return { parent, end };
}

export const isSummary = (tasks: readonly GanttTask[], at: number): boolean =>
  at + 1 < tasks.length && levelOf(tasks[at + 1]!) > levelOf(tasks[at]!);

/** The place after the last subtask of a task. */
export function endOfSubtasks(tasks: readonly GanttTask[], at: number): number {
  let end = at + 1;
  while (end < tasks.length && levelOf(tasks[end]!) > levelOf(tasks[at]!)) end++;
  return end;
}

/** Places of the tasks below one that are no summaries; none for a task without subtasks. */
export function leavesOf(tasks: readonly GanttTask[], at: number): number[] {
  const leaves: number[] = [];
  const end = endOfSubtasks(tasks, at);
  for (let i = at + 1; i < end; i++) if (!isSummary(tasks, i)) leaves.push(i);
  return leaves;
}
