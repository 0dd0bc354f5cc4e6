/*
 * Turns the text of a plan into a chart in steps that build on each other. The task records are
 * read in the order of their IDs, then finishes that come out too long are shortened, and links
 * come after that, since a lag in percent is a share of its predecessor's final days.
 * `importedChart` puts the parts together, and `lostFrom` compares the result with the file to add
 * messages to `notes`. A task's id is its place in `tasks` plus one, and the links rely on that.
 */
import { rounded } from '../../../lib/round.ts';
import { parseXml } from '../../../lib/xml.ts';
import type { GanttDef, GanttLink, GanttTask } from '../definition.ts';
import { durDays, keepDays, runsThrough, setTaskDur } from '../duration.ts';
import { makeLink } from '../links.ts';
import { defaultOpts } from '../new-chart.ts';
import { isSummary } from '../outline.ts';
import { ganttDn, ganttIso, isIsoDate } from '../work-days.ts';
import { importedChart, type WorkingTime } from './imported-chart.ts';
import { endOfWork, LAG_PER_ELAPSED_DAY, LINK_TYPES } from './project-xml.ts';

/** Constraints that hold a start: it must be on a day, or not before it. */
const HELD: ReadonlySet<string> = new Set(['2', '4']);

/**
 * Matches `localName`, so a namespace prefix makes no difference, and looks at direct children
 * alone. An undefined element gives an empty list, which lets callers chain lookups through `[0]`
 * without a check.
 */
const childrenOf = (element: Element | undefined, name: string): Element[] =>
  [...(element?.children ?? [])].filter(({ localName }) => localName === name);

/**
 * A missing child and an empty one both read as '', which `Number` turns into 0.
 */
const field = (element: Element, name: string): string => childrenOf(element, name)[0]?.textContent?.trim() ?? '';

/** The records of one kind: the children of that name in a list of the project. */
const records = (project: Element, list: string, name: string): Element[] =>
  childrenOf(childrenOf(project, list)[0], name);

/**
 * Text that can't be parsed and XML with another root end the same way, so the caller has one case
 * to handle.
 */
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
    // Assignments to an unknown or nameless resource are skipped, so an entry in the map has at
    // least one name.
    if (name) byTask.set(task, [...(byTask.get(task) ?? []), name]);
  }
  return byTask;
}

/** When people work, as far as a project says so: the hours of a day, and whether a week has more than five days. */
function workingTime(project: Element): WorkingTime {
  // "08:00:00" gives 8 and "16:59:00" gives 17. Other minutes, as in "08:30", or a missing field
  // give NaN; the comparison of both hours below is then false and the defaults stay.
  const hour = (name: string) => {
    const [, hours, minutes] = /^(\d\d):(00|59)/.exec(field(project, name)) ?? [];
    return Number(hours) + (minutes === '59' ? 1 : 0);
  };
  const [hourFrom, hourTo] = [hour('DefaultStartTime'), hour('DefaultFinishTime')];
  // 2880 minutes a week at 480 a day are 6 days. Without these fields 0 / 0 is NaN, which matches
  // neither case below.
  const days = Number(field(project, 'MinutesPerWeek')) / Number(field(project, 'MinutesPerDay'));
  const holidays = holidaysOf(project);
  // Holds just the keys that the file settles, because it is spread over the default options and
  // would overwrite them.
  return {
    ...(holidays.length > 0 && { holidays }),
    ...(hourFrom < hourTo && { hourFrom, hourTo }),
    ...(days === 6 && { workDays: [1, 2, 3, 4, 5, 6] }),
    ...(days === 7 && { workDays: [0, 1, 2, 3, 4, 5, 6] }),
  };
}

/** How long a task of the file takes. */
interface Length {
  /**
   * The same object as in the list of tasks, so shortening it here changes the list too.
   */
  task: GanttTask;
  /**
   * In days of 24 hours if elapsed, otherwise in the plan's work days; may be a fraction.
   */
  days: number;
  /** They count nights and weekends. */
  isElapsed: boolean;
  /** It begins or ends within a day, and so touches one more. */
  isPartDay: boolean;
}

/** Days on which the calendars of a project make an exception of their week. */
interface FreeDays {
  from: string;
  to: string;
  /** Each of these days is free for the whole project. */
  isKnown: boolean;
}

/** The kind of an exception that names a period, not days that come again. */
const ONCE = '1';

function freeDays(project: Element): FreeDays[] {
  const own = field(project, 'CalendarUID');
  return records(project, 'Calendars', 'Calendar').flatMap(calendar => {
    const exceptions = [
      ...childrenOf(childrenOf(calendar, 'Exceptions')[0], 'Exception'),
      ...childrenOf(childrenOf(calendar, 'WeekDays')[0], 'WeekDay'),
    ];
    // Without the check for '', a project that names no calendar would match a calendar without a
    // UID.
    const isOwn = own !== '' && field(calendar, 'UID') === own;
    return exceptions.flatMap(exception => {
      const [period] = childrenOf(exception, 'TimePeriod');
      if (!period || field(exception, 'DayWorking') === '1') return [];
      const [from, to] = ['FromDate', 'ToDate'].map(name => field(period, name).slice(0, 10)) as [string, string];
      // An exception without a type counts as a single period. One of another type, or from
      // another calendar, is still returned, so that `lostFrom` can report it.
      const isKnown = isOwn && (field(exception, 'Type') || ONCE) === ONCE && isIsoDate(from) && isIsoDate(to);
      return [{ from, to, isKnown }];
    });
  });
}

/** More free days than these are none that people celebrate. */
const MOST_HOLIDAYS = 2000;

function holidaysOf(project: Element): string[] {
  const days = new Set<number>();
  for (const { from, to, isKnown } of freeDays(project)) {
    if (!isKnown) continue;
    // Both ends count. The set keeps overlapping periods from counting twice, and its size limits
    // the days of all periods together, so a very long period can't make the loop run on.
    for (let day = ganttDn(from); day <= ganttDn(to) && days.size < MOST_HOLIDAYS; day++) days.add(day);
  }
  return [...days].sort((a, b) => a - b).map(ganttIso);
}

/** What a plan says that its chart can't. */
function lostFrom(project: Element, { tasks, opts }: GanttDef, lengths: readonly Length[]): string[] {
  const lost: string[] = [];
  const leaves = lengths.filter(({ task }) => !task.ms && !isSummary(tasks, tasks.indexOf(task)));
  // ISO dates sort as text in the order of time. The list must not be empty, which the caller
  // makes sure of before it builds the chart.
  const [from, to] = [
    tasks.map(({ start }) => start).sort()[0]!,
    tasks
      .map(({ finish }) => finish)
      .sort()
      .at(-1)!,
  ];
  // Free days outside the span of the chart change nothing in it and aren't reported.
  const isLost = (days: FreeDays) => !days.isKnown && days.from <= to && days.to >= from;
  if (freeDays(project).some(isLost)) lost.push("Holidays of the plan's calendar aren't known here.");
  const elapsed = leaves.filter(({ isElapsed }) => isElapsed);
  if (elapsed.length > 0 && !runsThrough(opts)) {
    const names = elapsed.map(({ task }) => `"${task.name}"`);
    lost.push(
      `Elapsed days count as work days here: ${names[0]}${names.length > 1 ? ` and ${names.length - 1} more` : ''}.`,
    );
  }
  const shares = records(project, 'Tasks', 'Task')
    .flatMap(task => childrenOf(task, 'PredecessorLink'))
    .filter(isShare);
  if (shares.length > 0) lost.push('Lags in percent are days now.');
  return lost;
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
  const lengths: Length[] = [];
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
    // "PT16H0M0S" gives 960 minutes. A duration that can't be read stays undefined, apart from 0,
    // which makes the task a milestone below.
    const [, hours, minutes] = /^PT(\d+)H(\d+)M/.exec(field(element, 'Duration')) ?? [];
    const length = hours === undefined ? undefined : Number(hours) * 60 + Number(minutes);
    const isDayOver = (field(element, 'Finish') || field(element, 'Start')).slice(11) >= endOfWork(opts);
    if (field(element, 'Milestone') === '1' || length === 0) {
      task.ms = true;
      // Without a finish the length decides: 1200 minutes at 480 a day are 2.5, rounded to 3 days,
      // and at least one.
      if (isDayOver) task.late = true;
    } else if (!isIsoDate(finish) && length) setTaskDur(opts, task, Math.max(1, Math.round(length / minutesPerDay)));
    if (!isDayOver) partDay.add(task.id);
    if (length) {
      const isElapsed = runsThroughNights(field(element, 'DurationFormat'));
      const isPartDay = !isDayOver || Number(field(element, 'Start').slice(11, 13)) > opts.hourFrom;
      // 4320 minutes are 3 elapsed days, but 9 work days of 480 minutes.
      lengths.push({ task, isElapsed, isPartDay, days: length / (isElapsed ? 1440 : minutesPerDay) });
    }
    const held = HELD.has(field(element, 'ConstraintType')) ? field(element, 'ConstraintDate').slice(0, 10) : undefined;
    if (isIsoDate(held)) task.snet = held;
    // Level 1 of the file is the top, which a chart expresses by leaving `level` out.
    const level = Number(field(element, 'OutlineLevel')) - 1;
    if (level > 0) task.level = level;
    const names = resources.get(uid);
    if (names) task.res = names.join(', ');
    const remarks = field(element, 'Notes');
    if (remarks) task.notes = remarks;
    tasks.push(task);
    // Must grow in step with `tasks`: `linksOf` takes a place in this list plus one as the task's
    // id.
    read.push({ element, uid });
  }
  if (tasks.length === 0) return null;
  for (const { task, days, isElapsed, isPartDay } of lengths) {
    // A task of 2.5 days may cover 3 days, or 4 if it begins or ends within one. If its dates
    // cover more, it is cut to 3.
    const isLonger = durDays(opts, task) > Math.ceil(days) + (isPartDay ? 1 : 0);
    if (isLonger && !isElapsed) keepDays(opts, task, Math.ceil(days));
  }
  const links = linksOf(read, minutesPerDay, id => durDays(opts, tasks[id - 1]!));
  const has = { pct: tasks.some(({ pct }) => pct > 0), res: tasks.some(({ res }) => res) };
  // `every` is true for an empty list, hence the check of its length.
  if (lengths.length > 0 && lengths.every(({ isElapsed }) => isElapsed)) time.durFmt = 'ed';
  const chart = importedChart({ tasks, links, partDay, cols: [], has, time }, notes);
  notes.push(...lostFrom(project, chart, lengths));
  return chart;
}

/** Whether a unit of the file counts nights and weekends. Numbers above 32 are the same units, estimated. */
const runsThroughNights = (unit: string): boolean => {
  // 39 becomes 7, which is odd and so work time; 40 becomes 8 and counts nights. An empty unit
  // gives 0, which is out of range.
  const number = Number(unit) % 32;
  return number >= 4 && number <= 20 && number % 2 === 0;
};

const [PERCENT, ELAPSED_PERCENT] = [19, 20];

const isShare = (link: Element): boolean => [PERCENT, ELAPSED_PERCENT].includes(Number(field(link, 'LagFormat')) % 32);

/** How many days a link waits, after a task that takes so many. */
function lagOf(link: Element, minutesPerDay: number, days: number): { lag: number; inWorkDays: boolean } {
  const lag = Number(field(link, 'LinkLag')) || 0;
  const inWorkDays = !runsThroughNights(field(link, 'LagFormat') || '7');
  const perDay = inWorkDays ? 10 * minutesPerDay : LAG_PER_ELAPSED_DAY;
  // With 480 minutes a day, a `LinkLag` of 9600 is 9600 / 4800 = 2 work days. As a percentage, 50
  // after a task of 5 days is 2.5.
  return { lag: rounded(isShare(link) ? (lag / 100) * days : lag / perDay, 2), inWorkDays };
}

function linksOf(
  read: readonly { element: Element; uid: string }[],
  minutesPerDay: number,
  daysOf: (task: number) => number,
): GanttLink[] {
  const ids = new Map(read.map(({ uid }, i) => [uid, i + 1]));
  return read.flatMap(({ element }, i) =>
    childrenOf(element, 'PredecessorLink').flatMap(link => {
      const from = ids.get(field(link, 'PredecessorUID'));
      // Predecessors that were left out of the chart have no id, and a task can't wait for itself.
      if (from === undefined || from === i + 1) return [];
      // The text "0" is truthy, so type 0 is kept and just a missing type becomes 1.
      const type = LINK_TYPES[Number(field(link, 'Type') || 1)] ?? 'FS';
      const { lag, inWorkDays } = lagOf(link, minutesPerDay, daysOf(from));
      return [makeLink(from, i + 1, type, lag, inWorkDays)];
    }),
  );
}
