import { rounded } from '../../../lib/round.ts';
import { parseXml } from '../../../lib/xml.ts';
import type { GanttDef, GanttLink, GanttTask } from '../definition.ts';
import { durDays, setTaskDur } from '../duration.ts';
import { makeLink } from '../links.ts';
import { defaultOpts } from '../new-chart.ts';
import { isIsoDate } from '../work-days.ts';
import { importedChart, type WorkingTime } from './imported-chart.ts';
import { endOfWork, LAG_PER_DAY, LINK_TYPES } from './project-xml.ts';

/** Tenths of minutes in a day of lag that runs through the night. */
const LAG_PER_ELAPSED_DAY = 14_400;

/** Constraints that hold a start: it must be on a day, or not before it. */
const HELD: ReadonlySet<string> = new Set(['2', '4']);

const childrenOf = (element: Element | undefined, name: string): Element[] =>
  [...(element?.children ?? [])].filter(({ localName }) => localName === name);

const field = (element: Element, name: string): string => childrenOf(element, name)[0]?.textContent?.trim() ?? '';

/** The records of one kind: the children of that name in a list of the project. */
const records = (project: Element, list: string, name: string): Element[] =>
  childrenOf(childrenOf(project, list)[0], name);

function projectOf(text: string): Element | undefined {
  try {
    const root = parseXml(text).documentElement;
    return root.localName === 'Project' ? root : undefined;
  } catch {
    return undefined;
  }
}

/** Names of the resources of each task, by its UID. */
function resourcesOf(project: Element): Map<string, string[]> {
  const names = new Map(
    records(project, 'Resources', 'Resource').map(item => [field(item, 'UID'), field(item, 'Name')]),
  );
  const byTask = new Map<string, string[]>();
  for (const item of records(project, 'Assignments', 'Assignment')) {
    const name = names.get(field(item, 'ResourceUID'));
    const task = field(item, 'TaskUID');
    if (name) byTask.set(task, [...(byTask.get(task) ?? []), name]);
  }
  return byTask;
}

/** When people work, as far as a project says so: the hours of a day, and whether a week has more than five days. */
function workingTime(project: Element): WorkingTime {
  const hour = (name: string) => {
    const [, hours, minutes] = /^(\d\d):(00|59)/.exec(field(project, name)) ?? [];
    return Number(hours) + (minutes === '59' ? 1 : 0);
  };
  const [hourFrom, hourTo] = [hour('DefaultStartTime'), hour('DefaultFinishTime')];
  const days = Number(field(project, 'MinutesPerWeek')) / Number(field(project, 'MinutesPerDay'));
  return {
    ...(hourFrom < hourTo && { hourFrom, hourTo }),
    ...(days === 6 && { workDays: [1, 2, 3, 4, 5, 6] }),
    ...(days === 7 && { workDays: [0, 1, 2, 3, 4, 5, 6] }),
  };
}

/** The chart of a Microsoft Project XML file; null when it is none or has no tasks. */
export function tasksFromProjectXml(text: string, notes: string[] = []): GanttDef | null {
  const project = projectOf(text);
  if (!project) return null;
  const minutesPerDay = Number(field(project, 'MinutesPerDay')) || 480;
  const resources = resourcesOf(project);
  const elements = records(project, 'Tasks', 'Task').sort((a, b) => Number(field(a, 'ID')) - Number(field(b, 'ID')));
  const time = workingTime(project);
  const opts = { ...defaultOpts(), ...time };
  const tasks: GanttTask[] = [];
  const partDay = new Set<number>();
  const read: { element: Element; uid: string }[] = [];
  for (const element of elements) {
    const [name, start] = [field(element, 'Name'), field(element, 'Start').slice(0, 10)];
    const isLeftOut = field(element, 'OutlineLevel') === '0' || field(element, 'IsNull') === '1';
    if (isLeftOut || !name || !isIsoDate(start)) continue;
    const finish = field(element, 'Finish').slice(0, 10);
    const uid = field(element, 'UID');
    const percent = Number(field(element, 'PercentComplete')) || 0;
    const task: GanttTask = {
      id: tasks.length + 1,
      name,
      start,
      finish: isIsoDate(finish) ? finish : start,
      pct: percent,
    };
    const [, hours, minutes] = /^PT(\d+)H(\d+)M/.exec(field(element, 'Duration')) ?? [];
    const length = hours === undefined ? undefined : Number(hours) * 60 + Number(minutes);
    const isDayOver = (field(element, 'Finish') || field(element, 'Start')).slice(11) >= endOfWork(opts);
    if (field(element, 'Milestone') === '1' || length === 0) {
      task.ms = true;
      if (isDayOver) task.late = true;
    } else if (!isIsoDate(finish) && length) setTaskDur(opts, task, Math.max(1, Math.round(length / minutesPerDay)));
    if (!isDayOver) partDay.add(task.id);
    const held = HELD.has(field(element, 'ConstraintType')) ? field(element, 'ConstraintDate').slice(0, 10) : undefined;
    if (isIsoDate(held)) task.snet = held;
    const level = Number(field(element, 'OutlineLevel')) - 1;
    if (level > 0) task.level = level;
    const names = resources.get(uid);
    if (names) task.res = names.join(', ');
    const remarks = field(element, 'Notes');
    if (remarks) task.notes = remarks;
    tasks.push(task);
    read.push({ element, uid });
  }
  if (tasks.length === 0) return null;
  const links = linksOf(read, id => durDays(opts, tasks[id - 1]!));
  const has = { pct: tasks.some(({ pct }) => pct > 0), res: tasks.some(({ res }) => res) };
  return importedChart({ tasks, links, partDay, cols: [], has, time }, notes);
}

/** How many days of the calendar a link waits, after a task that takes so many. */
function lagOf(link: Element, days: number): number {
  const lag = Number(field(link, 'LinkLag')) || 0;
  // Numbers above 32 are the same units, estimated.
  const unit = Number(field(link, 'LagFormat')) % 32;
  if (unit === 19 || unit === 20) return rounded((lag / 100) * days, 2);
  const isElapsed = unit >= 4 && unit <= 12 && unit % 2 === 0;
  return rounded(lag / (isElapsed ? LAG_PER_ELAPSED_DAY : LAG_PER_DAY), 2);
}

function linksOf(read: readonly { element: Element; uid: string }[], daysOf: (task: number) => number): GanttLink[] {
  const ids = new Map(read.map(({ uid }, i) => [uid, i + 1]));
  return read.flatMap(({ element }, i) =>
    childrenOf(element, 'PredecessorLink').flatMap(link => {
      const from = ids.get(field(link, 'PredecessorUID'));
      if (from === undefined || from === i + 1) return [];
      const type = LINK_TYPES[Number(field(link, 'Type') || 1)] ?? 'FS';
      return [makeLink(from, i + 1, type, lagOf(link, daysOf(from)))];
    }),
  );
}
