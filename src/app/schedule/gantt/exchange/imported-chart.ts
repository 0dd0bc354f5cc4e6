import {
  builtInColumn,
  defaultCols,
  type GanttColumn,
  type GanttDef,
  type GanttLink,
  type GanttOptions,
  type GanttTask,
} from '../definition.ts';
import { layoutOf } from '../layout.ts';
import { countsWorkDays, linkLag, linkTypeOf } from '../links.ts';
import { defaultOpts, fitTimescale } from '../new-chart.ts';
import { isSummary } from '../outline.ts';
import { type Settle, schedule } from '../schedule.ts';
import { loopMessage } from '../sync-hook.ts';
import { MINOR_UNIT_W, TIMESCALE_UNITS } from '../timescale.ts';
import { ganttDn, isWorkDay, weekdayOf } from '../work-days.ts';

/** The widest timescale of an imported chart, in inches. */
const MAX_SCALE_W = 15;

/** Chooses the finest neighbouring units with which all tasks are shown in a width that can be read and printed. */
function chooseUnits(def: GanttDef): void {
  for (let at = TIMESCALE_UNITS.length - 1; at > 0; at--) {
    const minor = TIMESCALE_UNITS[at]![0];
    Object.assign(def.opts, { minor, major: TIMESCALE_UNITS[at - 1]![0], unitW: MINOR_UNIT_W[minor] });
    fitTimescale(def);
    if (layoutOf(def).scaleW <= MAX_SCALE_W) return;
  }
}

export type WorkingTime = Partial<Pick<GanttOptions, 'workDays' | 'holidays' | 'hourFrom' | 'hourTo' | 'durFmt'>>;

export interface Imported {
  tasks: GanttTask[];
  links: GanttLink[];
  /** Tasks for which the file has no start: their links alone say when they begin. */
  undated?: ReadonlySet<number>;
  /** Tasks that end within a day: what follows them may begin on it. */
  partDay?: ReadonlySet<number>;
  /** Lags in work days may be meant as days of the calendar, where the dates say so. */
  hasPlainLags?: boolean;
  /** Columns beside those that a new chart has. */
  cols: GanttColumn[];
  has: { pct: boolean; res: boolean };
  /** When people work, where the file says so. */
  time?: WorkingTime;
}

/**
 * Lets tasks of a file keep their dates. Where the links put a task by themselves, it goes on following them; only one
 * that starts later than they ask is held there.
 */
function keepDates({ tasks, undated, partDay, hasPlainLags }: Imported): Settle {
  const finishes = new Map(tasks.map(({ id, finish }) => [id, finish]));
  return (task, links, start) => {
    if (undated?.has(task.id)) return;
    if (ganttDn(task.start) > start) task.snet = task.start;
    if (ganttDn(task.start) >= start) return;
    for (const link of links) {
      if (hasPlainLags && countsWorkDays(link)) link.length = 4;
      const [from] = link;
      const isSameDay = partDay?.has(from) && finishes.get(from) === task.start;
      if (isSameDay && linkTypeOf(link) === 'FS') link.splice(2, 2, 'FS', Math.min(-1, linkLag(link)));
    }
  };
}

/** Says which tasks begin later than in their file, since what they wait for isn't over then. */
function delayMessage({ tasks }: GanttDef, starts: ReadonlyMap<number, string>): string | undefined {
  const [late, ...others] = tasks.filter(
    ({ id, start }, at) => !isSummary(tasks, at) && start > (starts.get(id) ?? start),
  );
  const more = others.length > 0 ? ` and ${others.length} more` : '';
  return late && `"${late.name}"${more} can't begin as early as in the file: what must come first isn't over then.`;
}

/** A chart of tasks that were read from a file; they keep their dates. Messages for the user are added to `notes`. */
export function importedChart(imported: Imported, notes: string[]): GanttDef {
  const { tasks, links, undated, cols, has, time } = imported;
  const opts = { ...defaultOpts(tasks[0]!.start), ...time };
  const followers = new Set(links.map(([, to]) => to));
  const workDays = new Set(opts.workDays);
  for (const task of tasks) {
    if (!followers.has(task.id)) delete task.snet;
    if (!followers.has(task.id) || undated?.has(task.id)) continue;
    // Where linked tasks begin on Saturdays, people work on Saturdays.
    const day = ganttDn(task.start);
    if (!task.ms && !isWorkDay(opts, day)) workDays.add(weekdayOf(day));
  }
  opts.workDays = [...workDays].sort();
  const def: GanttDef = {
    v: 2,
    next: 1,
    tasks,
    links,
    cols: [
      ...defaultCols(),
      ...cols,
      ...(has.pct ? [builtInColumn('pct')] : []),
      ...(has.res ? [builtInColumn('res')] : []),
    ],
    opts,
  };
  const starts = new Map(tasks.flatMap(({ id, start }) => (undated?.has(id) ? [] : [[id, start]])));
  const looping = loopMessage(def, schedule(def, keepDates(imported)));
  const delayed = delayMessage(def, starts);
  notes.push(...[looping, delayed].filter(note => note !== undefined));
  chooseUnits(def);
  return def;
}
