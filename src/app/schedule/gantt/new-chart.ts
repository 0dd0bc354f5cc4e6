/*
 * Builds the definitions of new charts: either a number of equal one-day tasks or a small sample
 * project. Both take their options from defaultOpts, place their tasks on work days and end with
 * fitTimescale, which replaces the provisional first and last day of the timescale in place. The
 * sample goes through schedule before that, so the range is measured on the dates that scheduling
 * leaves.
 */
import { store } from '../../core/store/store.ts';
import { regionDates } from '../../lib/region.ts';
import {
  builtInColumn,
  type DurFormat,
  defaultCols,
  type GanttDef,
  type GanttOptions,
  type GanttTask,
  type TimescaleUnit,
} from './definition.ts';
import { setTaskDur } from './duration.ts';
import { schedule } from './schedule.ts';
import { MINOR_UNIT_W, nextUnit, TIMESCALE_RANK, TIMESCALE_UNITS, unitStart } from './timescale.ts';
import { ganttDn, ganttIso, isIsoDate, nextWorkDay, todayDn, workDayAt, workIndex } from './work-days.ts';

const DUR_FORMATS: readonly string[] = ['d', 'dh', 'w', 'h', 'ed'] satisfies DurFormat[];

/** The options of a new chart that begins on a day, today when none is given. */
export function defaultOpts(start?: string, finish?: string): GanttOptions {
  const { order, firstWeekday } = regionDates();
  // The timescale begins with the week of the start, up to six days before it. A start that isn't
  // an ISO date counts as none.
  const from = unitStart(isIsoDate(start) ? ganttDn(start) : todayDn(), 'weeks', firstWeekday);
  const wanted = String(store.settings.unitDuration);
  const ends = { start: 'none', finish: 'none' };
  // Without a valid finish the range is four weeks: both ends count, so from + 27 makes 28 days.
  return {
    major: 'weeks',
    minor: 'days',
    from: ganttIso(from),
    to: isIsoDate(finish) ? finish : ganttIso(from + 27),
    unitW: MINOR_UNIT_W.days,
    rowH: 0.25,
    durFmt: DUR_FORMATS.includes(wanted) ? (wanted as DurFormat) : 'd',
    dateFmt: order,
    workDays: [1, 2, 3, 4, 5],
    hourFrom: 8,
    hourTo: 17,
    weekStart: firstWeekday,
    bar: { ...ends, left: '', right: 'res', inside: '' },
    ms: { shape: 'diamond', left: '', right: 'start' },
    sum: { start: 'triDown', finish: 'triDown', left: '', right: '', inside: '' },
    links: 'c',
    today: false,
    shade: true,
  };
}

/** The major unit, which always ranks above the minor one. */
export function majorAbove(major: TimescaleUnit, minor: TimescaleUnit): TimescaleUnit {
  // The same rank isn't enough: weeks over weeks gives way to the last listed unit that ranks
  // above weeks. When none does, the result is years.
  if (TIMESCALE_RANK[major] > TIMESCALE_RANK[minor]) return major;
  return TIMESCALE_UNITS.findLast(([unit]) => TIMESCALE_RANK[unit] > TIMESCALE_RANK[minor])?.[0] ?? 'years';
}

export interface NewGantt {
  /** How many tasks, 5 when missing. */
  tasks?: number;
  start?: string;
  finish?: string;
  major?: TimescaleUnit;
  minor?: TimescaleUnit;
  durFmt?: DurFormat;
}

/** A chart with tasks of one day each. */
export function newGanttDef({ tasks = 5, start, finish, major, minor, durFmt }: NewGantt = {}): GanttDef {
  const opts = defaultOpts(start, finish);
  // The width belongs to the minor unit, so the two change together. The major unit is checked
  // against the minor one and has to come after.
  if (minor) Object.assign(opts, { minor, unitW: MINOR_UNIT_W[minor] });
  opts.major = majorAbove(major ?? opts.major, opts.minor);
  if (durFmt) opts.durFmt = durFmt;
  // 2.6 gives 3, -3 gives 1 and 500 gives 200. What isn't a number, or rounds to 0, gives 5.
  const count = Math.max(1, Math.min(200, Math.round(Number(tasks)) || 5));
  const day = ganttIso(nextWorkDay(opts, ganttDn(isIsoDate(start) ? start : opts.from)));
  const def: GanttDef = {
    v: 2,
    next: count + 1,
    tasks: Array.from({ length: count }, (_, i) => ({
      id: i + 1,
      name: `Task ${i + 1}`,
      start: day,
      finish: day,
      pct: 0,
    })),
    links: [],
    cols: defaultCols(),
    opts,
  };
  fitTimescale(def);
  return def;
}

/**
 * The offset counts work days from the beginning of the project, so weekends don't have to be
 * planned for.
 */
type Sample = readonly [name: string, level: number, offset: number, days: number, pct?: number, res?: string];

const SAMPLE: readonly Sample[] = [
  ['Planning', 0, 0, 1],
  ['Gather requirements', 1, 0, 3, 100, 'Maya'],
  ['Approve scope', 1, 3, 1, 100, 'Jonas'],
  ['Build', 0, 4, 1],
  ['Design', 1, 4, 4, 60, 'Priya'],
  ['Develop', 1, 8, 7, 20, 'Priya, Tom'],
  ['Test', 1, 15, 4, 0, 'Tom'],
  ['Launch', 0, 19, 0],
];

/** A small project that begins on a day. */
export function sampleGanttDef(start?: string): GanttDef {
  const opts = defaultOpts(start);
  const first = workIndex(opts, isIsoDate(start) ? ganttDn(start) : todayDn());
  const tasks = SAMPLE.map(([name, level, offset, days, pct = 0, res], i): GanttTask => {
    // From a Monday, offset 4 is the Friday of that week and offset 8 the Thursday of the next.
    const day = ganttIso(workDayAt(opts, first + offset));
    const task: GanttTask = {
      id: i + 1,
      name,
      start: day,
      finish: day,
      pct,
      ...(level && { level }),
      ...(res && { res }),
    };
    setTaskDur(opts, task, days);
    return task;
  });
  // Links name tasks by id, which is the row in SAMPLE counted from 1: [2, 3] leads from the
  // requirements to the approval. A row put in between shifts the ids behind it.
  const def: GanttDef = {
    v: 2,
    next: tasks.length + 1,
    tasks,
    links: [
      [2, 3],
      [3, 5],
      [5, 6],
      [6, 7],
      [7, 8],
    ],
    cols: [...defaultCols(), builtInColumn('pct')],
    opts,
  };
  schedule(def);
  fitTimescale(def);
  return def;
}

export type Spans = readonly Pick<GanttTask, 'start' | 'finish'>[];

/** The first start and the last finish of all tasks, as day numbers; nothing without tasks. */
export function spanOf({ tasks }: { tasks: Spans }): { from: number; to: number } | undefined {
  if (tasks.length === 0) return undefined;
  // ISO dates sort as text in the order of time. The sorted arrays are copies, so the tasks keep
  // their order.
  const starts = tasks.map(({ start }) => start).sort();
  const finishes = tasks.map(({ finish }) => finish).sort();
  return { from: ganttDn(starts[0]!), to: ganttDn(finishes.at(-1)!) };
}

/** The last day of the unit that a day lies in. */
export const unitEnd = (day: number, unit: TimescaleUnit, weekStart: number): number =>
  nextUnit(unitStart(day, unit, weekStart), unit) - 1;

const LEAST_UNITS = 10;

/** Lets the timescale show all tasks, in whole major units. */
export function fitTimescale(def: { opts: GanttOptions; tasks: Spans }): void {
  const span = spanOf(def);
  // Without tasks the range in the options stays as it is.
  if (!span) return;
  const { major, minor, weekStart } = def.opts;
  const from = unitStart(span.from, major, weekStart);
  let to = unitEnd(span.to, major, weekStart);
  let units = 0;
  // Counts ten minor units from the beginning and moves the end when they reach beyond it. With
  // weeks over days, tasks within one week give from + 6, and the tenth day makes it from + 9.
  for (let day = unitStart(from, minor, weekStart); units < LEAST_UNITS; day = nextUnit(day, minor)) {
    units++;
    to = Math.max(to, nextUnit(day, minor) - 1);
  }
  Object.assign(def.opts, { from: ganttIso(from), to: ganttIso(to) });
}
