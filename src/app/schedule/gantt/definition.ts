/** Days, days and hours (the same), weeks, hours, or elapsed days: those that count weekends too. */
export type DurFormat = 'd' | 'dh' | 'w' | 'h' | 'ed';
export type DateFormat = 'mdy' | 'dmy' | 'ymd' | 'mmmd';
export type TimescaleUnit = 'days' | 'weeks' | 'months' | 'quarters' | 'years';
export type LinkType = 'FS' | 'SS' | 'FF' | 'SF';

export interface GanttTask {
  /** Unique in the chart; never given again. */
  id: number;
  name: string;
  /** Days; the finish is the last one, included. */
  start: string;
  finish: string;
  /** Percent complete. */
  pct: number;
  /** Depth in the outline, 0 when absent. A task with a deeper one after it is a summary of those. */
  level?: number;
  /** A milestone. */
  ms?: boolean;
  /** Of a milestone: it stands at the end of its day, and what follows begins on the next. */
  late?: boolean;
  /**
   * How many days the task takes between two dates in the plan that it is from, whose holidays aren't known here. It holds for
   * as long as the task has these dates.
   */
  given?: [start: string, finish: string, days: number];
  /** Names of resources, separated by commas. */
  res?: string;
  notes?: string;
  /** The user set this start: a link doesn't pull the task before it. */
  snet?: string;
  /** Texts of the user's own columns by their keys. */
  u?: Record<string, string>;
  /** Of a summary: what it was while it had no subtasks. */
  alone?: Pick<GanttTask, 'start' | 'finish' | 'pct' | 'ms' | 'late' | 'snet'> & {
    links?: GanttLink[];
    /** Those that stood beside it and are below it now. */
    taken?: number[];
  };
}

/**
 * From one task to another; finish to start without a lag when nothing else is said. The lag counts days of the calendar, or
 * with 'work' those on which people work.
 */
export type GanttLink = [from: number, to: number, type?: LinkType, lag?: number, days?: 'work'];

export interface GanttColumn {
  /** "id", "name", "start", "finish", "dur", "pct", "res", "notes", or "u" and a number. */
  key: string;
  title: string;
  /** Inches. */
  w: number;
  hidden?: boolean;
  type?: 'num';
}

/** Forms at the ends of a bar, and the columns that label it. */
export interface BarLook {
  start: string;
  finish: string;
  left: string;
  right: string;
  inside: string;
}

export interface GanttOptions {
  major: TimescaleUnit;
  minor: TimescaleUnit;
  /** The days that the timescale shows. */
  from: string;
  to: string;
  /** Width of a minor unit and height of a row, in inches. */
  unitW: number;
  rowH: number;
  durFmt: DurFormat;
  dateFmt: DateFormat;
  /** Weekdays from 0, Sunday; every day when there are none. */
  workDays: number[];
  /** Holidays of the plan that the chart was read from, in their order: nobody works then. */
  holidays?: string[];
  /** Whole hours. */
  hourFrom: number;
  hourTo: number;
  /** The weekday on which weeks begin. */
  weekStart: number;
  bar: BarLook;
  ms: { shape: string; left: string; right: string };
  sum: BarLook;
  /** Lines of links: around corners, straight down, or none. */
  links: 's' | 'c' | 'none';
  today: boolean;
  shade: boolean;
}

/** How wide a minor unit and how high a row can be, in inches. */
export const SIZE_LIMITS = { unitW: { min: 0.1, max: 3 }, rowH: { min: 0.15, max: 1 } } as const;

/** A Gantt chart: everything that its shapes are made from. */
export interface GanttDef {
  v: 2;
  /** The id of the next new task. */
  next: number;
  tasks: GanttTask[];
  links: GanttLink[];
  cols: GanttColumn[];
  opts: GanttOptions;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Of a group: the chart that its members show. */
    ganttDef?: GanttDef;
    /** Of a member of a chart: which part it is, such as "b:3", the bar of task 3. */
    gk?: string;
  }
}

/** The columns that a task has by itself, each as it is first shown. */
export const COLS: readonly GanttColumn[] = [
  { key: 'id', title: 'ID', w: 0.35 },
  { key: 'name', title: 'Task Name', w: 1.6 },
  { key: 'start', title: 'Start', w: 0.85 },
  { key: 'finish', title: 'Finish', w: 0.85 },
  { key: 'dur', title: 'Duration', w: 0.7 },
  { key: 'pct', title: '% Complete', w: 0.8 },
  { key: 'res', title: 'Resource Names', w: 1.2 },
  { key: 'notes', title: 'Notes', w: 1.5 },
];

/** A new record of one of these columns. */
export const builtInColumn = (key: string): GanttColumn => ({ ...COLS.find(col => col.key === key)! });

export const defaultCols = (): GanttColumn[] => ['id', 'name', 'start', 'finish', 'dur'].map(builtInColumn);

export const isUserColumn = ({ key }: Pick<GanttColumn, 'key'>): boolean => /^u\d+$/.test(key);
