/*
 * Writes a chart as the text of a Microsoft Project XML file, built from the inside out as nested
 * strings. Tasks carry their links and start constraints, while resources are gathered from the
 * names in the tasks and tied to them by assignments. Identifiers are what holds the parts
 * together: links and assignments refer to tasks by id, and assignments to resources by their
 * place in one shared list. The chart is only read and its dates are written as they stand, so it
 * has to be scheduled beforehand.
 */
import { xmlText } from '../../../lib/xml.ts';
import type { GanttDef, GanttOptions, GanttTask } from '../definition.ts';
import { durDays, runsThrough } from '../duration.ts';
import { countsWorkDays, linkLag, linkTypeOf } from '../links.ts';
import { spanOf } from '../new-chart.ts';
import { isSummary, levelOf, outlineOf } from '../outline.ts';
import { daysPerWeek, ganttIso, hoursPerDay } from '../work-days.ts';

const PROJECT_NAMESPACE = 'http://schemas.microsoft.com/project';

/** What the file calls the types of links, by their numbers. */
export const LINK_TYPES = ['FF', 'FS', 'SF', 'SS'] as const;

/** Tenths of minutes in a day of lag that runs through the night. */
export const LAG_PER_ELAPSED_DAY = 14_400;

/** How the file says in which days a lag or a duration counts. */
const [WORK_DAYS, ELAPSED_DAYS] = [7, 8];

/**
 * The project refers to its calendar by this UID, so CalendarUID and the calendar's own UID must
 * both use it.
 */
const CALENDAR = 1;

/**
 * The content goes in as it is, since it's often markup already. Text that a user typed has to go
 * through textElement instead.
 */
const element = (name: string, content: string | number): string => `<${name}>${content}</${name}>`;
const textElement = (name: string, text: string): string => element(name, xmlText(text));

/** The names in a list of resources. */
const namesIn = (text = ''): string[] => [...new Set(text.split(/[,;]/).flatMap(name => name.trim() || []))];

/** Counts the tasks of an outline: "1", "1.1", "1.2", "2". */
function outlineNumbers({ tasks }: GanttDef): string[] {
  // One counter for each level down to the current task; levels 0, 1, 1, 0 give "1", "1.1", "1.2",
  // "2".
  const counters: number[] = [];
  return tasks.map(task => {
    const level = levelOf(task);
    // Dropping the deeper counters makes the subtasks of the next summary begin at 1 again.
    counters.length = Math.min(counters.length, level + 1);
    // Where the outline skips a level, the gap is filled with 1: a task at level 2 right below the
    // first at level 0 becomes "1.1.1".
    while (counters.length < level) counters.push(1);
    counters[level] = (counters[level] ?? 0) + 1;
    return counters.join('.');
  });
}

const timeOf = (hour: number): string => `${String(hour).padStart(2, '0')}:00:00`;

/** When a work day ends. No day has a 24th hour. */
export const endOfWork = ({ hourTo }: Pick<GanttOptions, 'hourTo'>): string =>
  hourTo === 24 ? '23:59:00' : timeOf(hourTo);

/**
 * The days before which tasks may not start, by their place. A planner that is told nothing moves a task that no link
 * places to the first day of all.
 */
function heldStarts({ tasks, links }: GanttDef): (string | undefined)[] {
  const followers = new Set(links.map(([, to]) => to));
  const { parent } = outlineOf(tasks);
  return tasks.map(({ id, start, snet }, i) => {
    if (snet !== undefined || followers.has(id) || isSummary(tasks, i)) return snet;
    // Looks for the nearest summary above that a link leads to. If the task starts with it, that
    // link already places the task and no constraint is needed. If the summary starts on the 11th
    // and the task on the 13th, the task is held on the 13th.
    let above = parent[i]!;
    while (above >= 0 && !followers.has(tasks[above]!.id)) above = parent[above]!;
    return above >= 0 && tasks[above]!.start === start ? undefined : start;
  });
}

/** The calendar of the whole project: without one a planner works on holidays, too. */
function calendarXml(opts: GanttOptions): string {
  // When fewer hours are worked than lie between start and end, there is a break in the fifth
  // hour: eight hours from 8 to 17 give the bounds 8, 12, 13 and 17, thus 8 to 12 and 13 to 17.
  const times = hoursPerDay(opts) < opts.hourTo - opts.hourFrom ? [4, 5] : [];
  const bounds = [timeOf(opts.hourFrom), ...times.map(hours => timeOf(opts.hourFrom + hours)), endOfWork(opts)];
  const working = bounds.flatMap((to, i) =>
    i % 2 === 1 ? element('WorkingTime', element('FromTime', bounds[i - 1]!) + element('ToTime', to)) : [],
  );
  const week = [0, 1, 2, 3, 4, 5, 6].map(day => {
    // An empty list of work days means that work goes on all week. DayType counts from 1, the
    // chart's days from 0.
    const isWorked = opts.workDays.length === 0 || opts.workDays.includes(day);
    const hours = isWorked ? element('WorkingTimes', working.join('')) : '';
    return element('WeekDay', element('DayType', day + 1) + element('DayWorking', isWorked ? 1 : 0) + hours);
  });
  const exceptions = (opts.holidays ?? []).map(day => {
    const period = element('FromDate', `${day}T00:00:00`) + element('ToDate', `${day}T23:59:00`);
    const kind = element('Occurrences', 1) + element('Type', 1) + element('DayWorking', 0);
    return element('Exception', element('TimePeriod', period) + kind);
  });
  const parts = [
    element('UID', CALENDAR),
    element('Name', 'Standard'),
    element('IsBaseCalendar', 1),
    element('WeekDays', week.join('')),
    element('Exceptions', exceptions.join('')),
  ];
  return element('Calendars', element('Calendar', parts.join('')));
}

/** A chart as a Microsoft Project XML file. */
export function projectXml(def: GanttDef, title: string): string {
  const { tasks, links, opts } = def;
  const perDay = hoursPerDay(opts);
  const begins = (day: string) => `${day}T${timeOf(opts.hourFrom)}`;
  const ends = (day: string) => `${day}T${endOfWork(opts)}`;
  const held = heldStarts(def);
  const span = spanOf(def);
  const numbers = outlineNumbers(def);
  // The place in this list plus one is a resource's UID. Assignments look names up here, so they
  // must split them with namesIn, too.
  const names = [...new Set(tasks.flatMap(({ res }) => namesIn(res)))];

  /** Elapsed days run from the morning of the first to the evening of the last. */
  const hoursOf = (task: GanttTask) => {
    const days = durDays(opts, task);
    // Three days from 8 to 17 are 24 * 2 + 9 = 57 elapsed hours, or 24 working hours at eight a
    // day. Zero days take the second way, since the first would give a negative duration.
    return runsThrough(opts) && days > 0 ? 24 * (days - 1) + opts.hourTo - opts.hourFrom : days * perDay;
  };

  const taskXml = tasks.map((task, i) => {
    const { id, start, finish, ms, late, pct, notes } = task;
    // A late task starts on the evening of its day. Milestones use this for their finish as well,
    // so that start and finish are the same moment.
    const starts = late ? ends : begins;
    const parts = [
      element('UID', id),
      element('ID', i + 1),
      textElement('Name', task.name),
      element('Type', 0),
      element('WBS', numbers[i]!),
      element('OutlineNumber', numbers[i]!),
      element('OutlineLevel', levelOf(task) + 1),
      element('Start', starts(start)),
      element('Finish', ms ? starts(finish) : ends(finish)),
      element('Duration', `PT${hoursOf(task)}H0M0S`),
      element('DurationFormat', runsThrough(opts) ? ELAPSED_DAYS : WORK_DAYS),
      element('Milestone', ms ? 1 : 0),
      element('Summary', isSummary(tasks, i) ? 1 : 0),
      element('PercentComplete', Math.round(pct)),
      ...(held[i] ? [element('ConstraintType', 4), element('ConstraintDate', starts(held[i]))] : []),
      ...(notes ? [textElement('Notes', notes)] : []),
    ];
    // The file keeps a link with the task that waits, so those that end at this task are picked
    // out here.
    for (const link of links) {
      if (link[1] !== id) continue;
      const lag = linkLag(link);
      // Lags are in tenths of minutes, 600 to the hour: two work days of eight hours are 9600, two
      // elapsed days 28800. Negative lags and parts of days work alike, and a lag of zero is left
      // out.
      const [perLagDay, format] = countsWorkDays(link)
        ? [perDay * 600, WORK_DAYS]
        : [LAG_PER_ELAPSED_DAY, ELAPSED_DAYS];
      const more = lag ? element('LinkLag', Math.round(lag * perLagDay)) + element('LagFormat', format) : '';
      // The place in LINK_TYPES is the number in the file, such as 1 for FS, so the order of that
      // list must stay.
      const type = element('Type', LINK_TYPES.indexOf(linkTypeOf(link)));
      parts.push(element('PredecessorLink', element('PredecessorUID', link[0]) + type + more));
    }
    return element('Task', parts.join(''));
  });
  const resources = names.map((name, i) =>
    element('Resource', element('UID', i + 1) + element('ID', i + 1) + textElement('Name', name)),
  );
  // Runs on over all tasks, because an assignment needs a UID of its own in the whole file.
  let count = 0;
  const assignments = tasks.flatMap(({ id, res }) =>
    namesIn(res).map(name => {
      const resource = element('ResourceUID', names.indexOf(name) + 1);
      return element('Assignment', element('UID', ++count) + element('TaskUID', id) + resource + element('Units', 1));
    }),
  );
  const project = [
    textElement('Name', `${title}.xml`),
    textElement('Title', title),
    element('ScheduleFromStart', 1),
    element('StartDate', begins(span ? ganttIso(span.from) : opts.from)),
    element('FinishDate', ends(span ? ganttIso(span.to) : opts.to)),
    ...(opts.holidays ? [element('CalendarUID', CALENDAR)] : []),
    element('DefaultStartTime', timeOf(opts.hourFrom)),
    element('DefaultFinishTime', endOfWork(opts)),
    element('MinutesPerDay', perDay * 60),
    element('MinutesPerWeek', perDay * 60 * daysPerWeek(opts)),
    element('DaysPerMonth', 20),
    ...(opts.holidays ? [calendarXml(opts)] : []),
    element('Tasks', taskXml.join('')),
    element('Resources', resources.join('')),
    element('Assignments', assignments.join('')),
  ];
  const declaration = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
  // The declaration promises UTF-8, so whoever saves this string has to encode it that way.
  return `${declaration}\r\n<Project xmlns="${PROJECT_NAMESPACE}">${project.join('')}</Project>\r\n`;
}
