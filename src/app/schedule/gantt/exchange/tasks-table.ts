import { rounded } from '../../../lib/round.ts';
import { type GanttDef, type GanttLink, isUserColumn } from '../definition.ts';
import { fmtDur } from '../duration.ts';
import { countsWorkDays, linkLag, linkTypeOf, placesOf } from '../links.ts';
import { levelOf } from '../outline.ts';

/** A link as the task that follows names it: the row of the other task, such as "3", "3SS", "3FS+2d" or "3FS+2ed". */
export function linkText(link: GanttLink, row: number): string {
  const type = linkTypeOf(link);
  const lag = linkLag(link);
  const shownType = type === 'FS' && lag === 0 ? '' : type;
  return `${row}${shownType}${lag === 0 ? '' : `${lag > 0 ? '+' : ''}${lag}${countsWorkDays(link) ? 'd' : 'ed'}`}`;
}

const HEADER = [
  'ID',
  'Task Name',
  'Start',
  'Finish',
  'Duration',
  '% Complete',
  'Resource Names',
  'Outline Level',
  'Predecessors',
  'Notes',
];

/** All tasks of a chart as the rows of a table, the first being its header. */
export function tasksTable(def: GanttDef): string[][] {
  const { tasks, links, cols, opts } = def;
  const places = placesOf(tasks);
  const before = tasks.map((): string[] => []);
  for (const link of links) {
    const [from, to] = [places.get(link[0]), places.get(link[1])];
    if (from !== undefined && to !== undefined) before[to]!.push(linkText(link, from + 1));
  }
  const own = cols.filter(isUserColumn);
  const rows = tasks.map((task, i) => [
    String(i + 1),
    task.name,
    task.start,
    task.finish,
    fmtDur(opts, task),
    String(rounded(task.pct, 0)),
    task.res ?? '',
    String(levelOf(task) + 1),
    before[i]!.join(','),
    task.notes ?? '',
    ...own.map(({ key }) => task.u?.[key] ?? ''),
  ]);
  return [[...HEADER, ...own.map(({ title }) => title)], ...rows];
}
