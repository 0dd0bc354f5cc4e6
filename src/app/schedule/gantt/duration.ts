import { numberText } from '../../lib/region.ts';
import { rounded } from '../../lib/round.ts';
import { typedNumber } from '../../lib/typed-number.ts';
import type { GanttOptions, GanttTask } from './definition.ts';
import {
  countWorkDays,
  daysPerWeek,
  ganttDn,
  ganttIso,
  hoursPerDay,
  nextWorkDay,
  workDayAt,
  workDaysEnd,
  workIndex,
} from './work-days.ts';

export type Calendar = Pick<GanttOptions, 'workDays' | 'holidays' | 'hourFrom' | 'hourTo' | 'durFmt'>;
type Dates = Pick<GanttTask, 'start' | 'finish' | 'ms' | 'given'>;

/** Elapsed days run through weekends. */
export const runsThrough = ({ durFmt }: Pick<GanttOptions, 'durFmt'>): boolean => durFmt === 'ed';

/** How many days a task takes: 0 for a milestone, else at least 1. */
export function durDays(opts: Calendar, { start, finish, ms, given }: Dates): number {
  if (ms) return 0;
  const [from, to] = [ganttDn(start), ganttDn(finish)];
  if (runsThrough(opts)) return Math.max(1, to - from + 1);
  if (given && given[0] === start && given[1] === finish) return given[2];
  return Math.max(1, countWorkDays(opts, from, to));
}

/** Lets a task keep its dates though it takes fewer days than lie between them: the others are holidays elsewhere. */
export function keepDays(opts: Calendar, task: Dates, days: number): void {
  if (days > 0 && days < durDays(opts, task)) task.given = [task.start, task.finish, days];
}

/** The last day of a task that begins on a day and takes so many. */
const lastDay = (opts: Calendar, day: number, days: number): number => {
  if (days <= 0) return day;
  return runsThrough(opts) ? day + days - 1 : workDaysEnd(opts, day, days);
};

/** The day on which a task of so many days has to start to end on a day. */
export function firstDay(opts: Calendar, end: number, days: number): number {
  if (days <= 0) return end;
  return runsThrough(opts) ? end - days + 1 : workDayAt(opts, workIndex(opts, end + 1) - days);
}

/** The day itself, or the first work day after it where tasks begin on work days only. */
export const startDay = (opts: Calendar, day: number): number => (runsThrough(opts) ? day : nextWorkDay(opts, day));

/** Lets a task start on a day, or on the next work day, and keeps how long it takes. */
export function moveTask(opts: Calendar, task: Dates, day: number): void {
  const days = durDays(opts, task);
  const start = startDay(opts, day);
  task.start = ganttIso(start);
  task.finish = ganttIso(lastDay(opts, start, days));
}

/** Lets a task take so many days; without any it is a milestone. */
export function setTaskDur(opts: Calendar, task: Dates, days: number): void {
  if (days <= 0) task.ms = true;
  else delete task.ms;
  task.finish = ganttIso(lastDay(opts, ganttDn(task.start), days));
}

/** What a duration is shown as, such as "1.5w". */
export function fmtDur(opts: Calendar, task: Dates): string {
  const days = durDays(opts, task);
  switch (opts.durFmt) {
    case 'w':
      return `${numberText(days / daysPerWeek(opts), 2)}w`;
    case 'h':
      return `${numberText(days * hoursPerDay(opts), 2)}h`;
    case 'ed':
      return `${days}ed`;
    default:
      return `${days}d`;
  }
}

const MAX_DAYS = 20_000;
const DURATION = /^\s*e?(\d[\d.,]*|[.,]\d+)\s*(\p{L}*)\.?\s*$/u;

/** The units of durations in English, German and French; an "e" before them lets days run through weekends. */
const UNITS = {
  minute: /^(e?min|minutes?|minuten)$/i,
  hour: /^e?(h|hrs?|hours?|std|stunden?|heures?)$/i,
  day: /^e?(d|days?|t|tage?|j|jours?)$/i,
  week: /^e?(w|wks?|weeks?|wochen?|sem|semaines?)$/i,
  month: /^e?(m|mo|mons?|months?|monate?|mois)$/i,
  year: /^e?(y|yrs?|years?|jahre?|ans?)$/i,
};

type Unit = keyof typeof UNITS;

const usualUnit = ({ durFmt }: Calendar): Unit => (durFmt === 'w' ? 'week' : durFmt === 'h' ? 'hour' : 'day');

/** A typed duration as a number of units; without a unit it has the usual one. */
function readDuration(text: string, usual: Unit): { count: number; unit: Unit } | null {
  const [, digits = '', word = ''] = DURATION.exec(text) ?? [];
  const count = typedNumber(digits);
  const unit = word ? (Object.keys(UNITS) as Unit[]).find(name => UNITS[name].test(word)) : usual;
  return count === null || !unit ? null : { count, unit };
}

/** The whole days that a typed duration means: 0 for a milestone, nothing when it can't be read. */
export function parseDur(opts: Calendar, text: string): number | null {
  const days = exactDur(opts, text);
  return days === null ? null : Math.min(MAX_DAYS, days > 0 && days < 1 ? 1 : Math.round(days));
}

/** The same, with parts of days. */
export function exactDur(opts: Calendar, text: string): number | null {
  const read = readDuration(text, usualUnit(opts));
  if (!read) return null;
  const perDay = hoursPerDay(opts);
  const perWeek = daysPerWeek(opts);
  const days = {
    minute: 1 / 60 / perDay,
    hour: 1 / perDay,
    day: 1,
    week: perWeek,
    month: 4 * perWeek,
    year: 52 * perWeek,
  };
  return read.count * days[read.unit];
}

/** How many days of the calendar a duration takes that names elapsed ones, such as "2ed"; nothing for others. */
export function elapsedDays(text: string): number | null {
  const read = /^[\s\d.,]*e/i.test(text) ? readDuration(text, 'day') : null;
  const days = { minute: 1 / 1440, hour: 1 / 24, day: 1, week: 7, month: 30, year: 365 };
  return read && rounded(read.count * days[read.unit], 2);
}
