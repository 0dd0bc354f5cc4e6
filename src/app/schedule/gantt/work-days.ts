import { dayNumber, isDay, isoDay, todayIso } from '../../lib/days.ts';
import type { GanttOptions } from './definition.ts';

/** Charts count in day numbers: whole days since 1970-01-01, a Thursday. */
export const weekdayOf = (day: number): number => (((day + 4) % 7) + 7) % 7;

export const todayDn = (): number => dayNumber(todayIso());

/** Tasks name the same few days again and again. */
const numbers = new Map<string, number>();
const texts = new Map<number, string>();
const MOST_KEPT = 20_000;

function kept<K, V>(known: Map<K, V>, key: K, find: (key: K) => V): V {
  let value = known.get(key);
  if (value === undefined) {
    value = find(key);
    if (known.size >= MOST_KEPT) known.clear();
    known.set(key, value);
  }
  return value;
}

/** The day that a text begins with; today when it begins with none. */
export function ganttDn(text: string): number {
  const day = kept(numbers, text, dayNumber);
  return Number.isNaN(day) ? todayDn() : day;
}

export const ganttIso = (day: number): string => kept(texts, day, isoDay);

export const isIsoDate = isDay;

export type WorkWeek = Pick<GanttOptions, 'workDays' | 'holidays'>;

interface Week {
  /** The weekdays on which people work, from Sunday on: all when none is named. */
  days: readonly number[];
  /** How many of them lie before each weekday. */
  before: readonly number[];
}

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];
const weeks = new WeakMap<readonly number[], Week>();

/** Asked many times for each task. Lists of work days are replaced, never changed. */
function weekOf({ workDays }: WorkWeek): Week {
  let week = weeks.get(workDays);
  if (!week) {
    const named = EVERY_DAY.filter(weekday => workDays.includes(weekday));
    const days = named.length > 0 ? named : EVERY_DAY;
    week = { days, before: EVERY_DAY.map(weekday => days.filter(day => day < weekday).length) };
    weeks.set(workDays, week);
  }
  return week;
}

const inWeek = ({ days, before }: Week, day: number): number => {
  const weekday = weekdayOf(day);
  return ((day + 4 - weekday) / 7) * days.length + before[weekday]!;
};

interface Holidays {
  week: Week;
  /** Those that would be work days, by the numbers that they would have: each once, in their order. */
  places: readonly number[];
}

const NONE: readonly number[] = [];
const known = new WeakMap<readonly string[], Holidays>();

function holidaysOf(opts: WorkWeek): readonly number[] {
  if (!opts.holidays?.length) return NONE;
  const week = weekOf(opts);
  let found = known.get(opts.holidays);
  if (found?.week !== week) {
    const free = opts.holidays.map(ganttDn).filter(day => week.days.includes(weekdayOf(day)));
    const places = [...new Set(free.map(day => inWeek(week, day)))].sort((a, b) => a - b);
    found = { week, places };
    known.set(opts.holidays, found);
  }
  return found.places;
}

export const daysPerWeek = (opts: WorkWeek): number => weekOf(opts).days.length;

export const isWorkDay = (opts: WorkWeek, day: number): boolean => workIndex(opts, day + 1) > workIndex(opts, day);

/** How many work days lie before a day, counted from the Sunday before day 0. Work days are numbered by it. */
export function workIndex(opts: WorkWeek, day: number): number {
  const place = inWeek(weekOf(opts), day);
  let free = 0;
  for (const holiday of holidaysOf(opts)) {
    if (holiday >= place) break;
    free++;
  }
  return place - free;
}

/** The work day of a number. */
export function workDayAt(opts: WorkWeek, index: number): number {
  const { days } = weekOf(opts);
  let place = index;
  for (const holiday of holidaysOf(opts)) {
    if (holiday > place) break;
    place++;
  }
  const week = Math.floor(place / days.length);
  return week * 7 + days[place - week * days.length]! - 4;
}

/** The first work day on or after a day. */
export const nextWorkDay = (opts: WorkWeek, day: number): number => workDayAt(opts, workIndex(opts, day));

/** The last work day on or before a day. */
export const prevWorkDay = (opts: WorkWeek, day: number): number => workDayAt(opts, workIndex(opts, day + 1) - 1);

/** The day on which the n-th work day falls, the first being on or after the given day. */
export const workDaysEnd = (opts: WorkWeek, day: number, n: number): number =>
  workDayAt(opts, workIndex(opts, day) + n - 1);

/** Work days between two days, both included. */
export const countWorkDays = (opts: WorkWeek, from: number, to: number): number =>
  Math.max(0, workIndex(opts, to + 1) - workIndex(opts, from));

/** Nine hours and more hold one of break. */
export function hoursPerDay({ hourFrom, hourTo }: Pick<GanttOptions, 'hourFrom' | 'hourTo'>): number {
  const hours = Math.max(1, hourTo - hourFrom);
  return hours >= 9 ? hours - 1 : hours;
}
