/*
 * Changes a chart's options and its working time from values that may have any type, and opens the
 * dialogs when no record of values is given. `applyOptions` tests each value against `CHECKS` and
 * passes over what fails, so one bad value doesn't stop the rest. `workingTime`, in contrast,
 * takes its days and hours together or not at all, since the tasks are laid out anew by them.
 */
import { store } from '../../../core/store/store.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { BAR_MARKS, MILESTONE_SHAPES } from '../bar-form.ts';
import { COLS, type GanttDef, type GanttOptions, isUserColumn, SIZE_LIMITS } from '../definition.ts';
import { durDays, setTaskDur } from '../duration.ts';
import { majorAbove } from '../new-chart.ts';
import { editGantt, hasChart, selectedParts } from '../selected-chart.ts';
import { TIMESCALE_RANK } from '../timescale.ts';
import { ganttDn, ganttIso, isIsoDate, nextWorkDay } from '../work-days.ts';

type Check = (value: unknown) => boolean;

const isOneOf =
  (...values: readonly unknown[]): Check =>
  value =>
    values.includes(value);
/**
 * Both limits are allowed; NaN fails the comparisons and is refused.
 */
const isWithin =
  (low: number, high: number): Check =>
  value =>
    typeof value === 'number' && value >= low && value <= high;
/**
 * Only the key is looked at, so a label may name a column that the chart doesn't have.
 */
const isLabel: Check = value =>
  value === '' || COLS.some(({ key }) => key === value) || isUserColumn({ key: String(value) });
/**
 * Asks for own keys, which keeps out inherited names such as `toString`.
 */
const isUnit: Check = value => Object.hasOwn(TIMESCALE_RANK, String(value));

const BAR: Record<string, Check> = {
  start: isOneOf(...BAR_MARKS),
  finish: isOneOf(...BAR_MARKS),
  left: isLabel,
  right: isLabel,
  inside: isLabel,
};

/** What each option may be; of a record the parts. */
const CHECKS: { [K in keyof GanttOptions]?: Check | Record<string, Check> } = {
  major: isUnit,
  minor: isUnit,
  from: isIsoDate,
  to: isIsoDate,
  unitW: isWithin(SIZE_LIMITS.unitW.min, SIZE_LIMITS.unitW.max),
  rowH: isWithin(SIZE_LIMITS.rowH.min, SIZE_LIMITS.rowH.max),
  durFmt: isOneOf('d', 'dh', 'w', 'h', 'ed'),
  dateFmt: isOneOf('mdy', 'dmy', 'ymd', 'mmmd'),
  bar: BAR,
  sum: BAR,
  ms: { shape: isOneOf(...MILESTONE_SHAPES), left: isLabel, right: isLabel },
  links: isOneOf('s', 'c', 'none'),
  today: isOneOf(true, false),
  shade: isOneOf(true, false),
};

/** Takes over what is valid of some options. */
export function applyOptions({ opts }: GanttDef, given: Record<string, unknown>): void {
  for (const [key, check] of Object.entries(CHECKS)) {
    const value = given[key];
    if (typeof check === 'function') {
      if (check(value)) Object.assign(opts, { [key]: value });
    } else if (isRecord(value)) {
      // The key is looked up before its check is called, so an unknown part is dropped and doesn't
      // throw.
      const parts = Object.entries(value).filter(
        ([part, wanted]) => Object.hasOwn(check, part) && check[part]!(wanted),
      );
      // Laid over the parts that are there: `{ left: 'name' }` for the bars leaves their right and
      // inside labels alone.
      Object.assign(opts, { [key]: { ...(opts[key as keyof GanttOptions] as object), ...Object.fromEntries(parts) } });
    }
  }
  // These two rules join pairs of options, so they wait until all values are in. ISO dates compare
  // as text in the order of time: if `from` moves to 2027-03-01 while `to` is 2027-02-01, `to`
  // becomes 2027-03-01 too.
  opts.major = majorAbove(opts.major, opts.minor);
  if (opts.to < opts.from) opts.to = opts.from;
}

def('ganttOptions', {
  label: 'Chart Options',
  icon: 'settings',
  tip: 'Choose the days and units that the chart shows, and how bars and dates look.',
  enabled: hasChart,
  run: (arg?: unknown) => {
    if (isRecord(arg)) editGantt('Chart Options', chart => applyOptions(chart, arg));
    else store.openDialog('ganttOptions', arg === 'format' ? { tab: 'format' } : {});
  },
});

def('ganttLinkStyle', {
  label: 'Link Lines',
  enabled: hasChart,
  needs: 'argument',
  run: (style?: unknown) => {
    // Tested here as well, so that an unknown style doesn't begin an edit that changes nothing.
    if (isOneOf('s', 'c', 'none')(style)) editGantt('Link Lines', chart => applyOptions(chart, { links: style }));
  },
});

/** Work days, and the hours between which people work; nothing when they make no sense. */
function workingTime(arg: Record<string, unknown>, opts: GanttOptions) {
  // What is left out keeps its present value, so the days can be changed without the hours.
  const { workDays = opts.workDays, hourFrom = opts.hourFrom, hourTo = opts.hourTo } = arg;
  const isWeekday = (day: unknown) => Number.isInteger(day) && isWithin(0, 6)(day);
  if (!Array.isArray(workDays) || workDays.length === 0 || !workDays.every(isWeekday)) return undefined;
  if (!Number.isInteger(hourFrom) || !Number.isInteger(hourTo)) return undefined;
  const [from, to] = [hourFrom as number, hourTo as number];
  // The end may be 24, for midnight, and must be later than the start: 22 to 24 passes, 8 to 8
  // doesn't.
  if (from < 0 || from > 23 || to <= from || to > 24) return undefined;
  // Repeated days are dropped, so `[5, 1, 1]` becomes `[1, 5]`. The default sort compares texts,
  // which is right for single digits.
  return { workDays: [...new Set(workDays as number[])].sort(), hourFrom: from, hourTo: to };
}

def('ganttWorkingTime', {
  label: 'Configure Working Time',
  icon: 'clock',
  tip: 'Choose the days and hours on which people work.',
  enabled: hasChart,
  run: (arg?: unknown) => {
    if (!isRecord(arg)) {
      store.openDialog('ganttWorkingTime');
      return;
    }
    editGantt('Configure Working Time', chart => {
      const time = workingTime(arg, chart.opts);
      if (!time) return false;
      // Measured before the options change, because the same dates hold another number of working
      // days afterwards. A task from Thursday 14 to Friday 22 January 2027 has seven; when Fridays
      // become free it keeps the seven and ends on Tuesday 26.
      const lengths = chart.tasks.map(task => durDays(chart.opts, task));
      Object.assign(chart.opts, time);
      for (const [i, task] of chart.tasks.entries()) {
        // With durations in `ed` a start may stay on a free day; otherwise it moves to a working
        // day before the length is set from there.
        if (chart.opts.durFmt !== 'ed') task.start = ganttIso(nextWorkDay(chart.opts, ganttDn(task.start)));
        setTaskDur(chart.opts, task, lengths[i]!);
      }
    });
  },
});

/** The task and the column of the selected cell with a date. */
function selectedDate(): { task: number; column: 'start' | 'finish' } | undefined {
  // The first date cell among the selected parts counts; bars and cells of other columns are
  // passed over.
  for (const part of selectedParts()) {
    if (part.is === 'cell' && (part.column === 'start' || part.column === 'finish')) {
      return { task: part.task, column: part.column };
    }
  }
  return undefined;
}

def('ganttEditDate', {
  label: 'Edit Date',
  icon: 'calendar',
  // Switched on by the same lookup that fills the dialog, so the dialog is given a task and a
  // column.
  enabled: () => selectedDate() !== undefined,
  run: () => store.openDialog('ganttEditDate', selectedDate()),
});
