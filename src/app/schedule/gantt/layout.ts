import { todayIso } from '../../lib/days.ts';
import type { GanttColumn, GanttDef, GanttTask } from './definition.ts';
import { isSummary } from './outline.ts';
import { nextUnit, unitStart } from './timescale.ts';
import { ganttDn } from './work-days.ts';

/** The height of the headings, in inches. */
const HEADING_H = 0.5;
const MAX_UNITS = 1500;

export interface PlacedColumn extends GanttColumn {
  x: number;
}

/** Where the parts of a chart lie in its own box, in inches. */
export interface GanttLayout {
  /** Visible columns from the left. */
  cols: PlacedColumn[];
  tableW: number;
  headH: number;
  rowH: number;
  /** Where the timescale begins and how wide it is. */
  x: number;
  scaleW: number;
  unitW: number;
  /** The first days of its minor units, and of the one after the last. */
  bounds: number[];
  w: number;
  h: number;
}

/** The first days of the units that show the days between two. */
export function unitBounds({ opts }: Pick<GanttDef, 'opts'>): number[] {
  const { minor, weekStart } = opts;
  const to = ganttDn(opts.to);
  const bounds = [unitStart(ganttDn(opts.from), minor, weekStart)];
  while (bounds.length < MAX_UNITS && (bounds.length < 2 || bounds.at(-1)! <= to)) {
    bounds.push(nextUnit(bounds.at(-1)!, minor));
  }
  return bounds;
}

export function layoutOf(def: GanttDef): GanttLayout {
  const { unitW, rowH } = def.opts;
  let tableW = 0;
  const cols = def.cols.flatMap(col => {
    if (col.hidden) return [];
    const x = tableW;
    tableW += col.w;
    return { ...col, x };
  });
  const bounds = unitBounds(def);
  const scaleW = (bounds.length - 1) * unitW;
  return {
    cols,
    tableW,
    headH: HEADING_H,
    rowH,
    x: tableW,
    scaleW,
    unitW,
    bounds,
    w: tableW + scaleW,
    h: HEADING_H + Math.max(1, def.tasks.length) * rowH,
  };
}

/** The place of the unit that holds a day, or of the first or last one. */
function unitAt(bounds: readonly number[], day: number): number {
  let low = 0;
  let high = bounds.length - 2;
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (bounds[middle]! <= day) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** Where a day begins, from the left edge of the chart. */
export function xOf({ x, bounds, unitW }: GanttLayout, day: number): number {
  const unit = unitAt(bounds, day);
  const first = bounds[unit]!;
  return x + (unit + (day - first) / (bounds[unit + 1]! - first)) * unitW;
}

/** The day at a place, with its fraction. */
export function dayAt({ x, bounds, unitW }: GanttLayout, at: number): number {
  const units = (at - x) / unitW;
  const unit = Math.max(0, Math.min(bounds.length - 2, Math.floor(units)));
  const first = bounds[unit]!;
  return first + (units - unit) * (bounds[unit + 1]! - first);
}

export type BarKind = 'task' | 'sum' | 'ms';

export interface Bar {
  kind: BarKind;
  x: number;
  y: number;
  w: number;
  h: number;
  /** The middle of the row. */
  middle: number;
}

const LEAST_W = 0.02;

const rowMiddle = ({ headH, rowH }: GanttLayout, row: number): number => headH + (row + 0.5) * rowH;

/** The bar of a task; nothing when the timescale doesn't show its days. */
export function barGeometry(def: GanttDef, layout: GanttLayout, task: GanttTask, row: number): Bar | null {
  const middle = rowMiddle(layout, row);
  const { rowH, x: left, scaleW } = layout;
  const right = left + scaleW;
  const start = ganttDn(task.start);
  const isGroup = isSummary(def.tasks, row);
  if (task.ms && !isGroup) {
    const size = 0.62 * rowH;
    const x = xOf(layout, start + 0.5);
    if (x < left || x > right) return null;
    return { kind: 'ms', x: x - size / 2, y: middle - size / 2, w: size, h: size, middle };
  }
  const [from, to] = [Math.max(left, xOf(layout, start)), Math.min(right, xOf(layout, ganttDn(task.finish) + 1))];
  if (from >= to) return null;
  const h = 0.5 * rowH;
  return { kind: isGroup ? 'sum' : 'task', x: from, y: middle - h / 2, w: Math.max(LEAST_W, to - from), h, middle };
}

/** Where today begins; nothing when the timescale doesn't show it. */
export function todayX(layout: GanttLayout): number | undefined {
  const today = ganttDn(todayIso());
  const isShown = today >= layout.bounds[0]! && today < layout.bounds.at(-1)!;
  return isShown ? xOf(layout, today) : undefined;
}
