import { isEqual } from '../../core/equal.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { parseDelimited } from '../../lib/tables/delimited.ts';
import { taskCellText } from './column-text.ts';
import type { GanttDef } from './definition.ts';
import { enterCell, enterRows, finishTask, moveTasks, removeTasks, startTask } from './edit-task.ts';
import { barGeometry, dayAt, type GanttLayout, layoutOf, unitBounds } from './layout.ts';
import { DATA_COLUMNS, type PartOf } from './parts.ts';
import { ganttDn, ganttIso } from './work-days.ts';

/** What an edit did to the shapes of a chart. */
export interface PartEdits {
  /** The chart's own width. */
  width: number;
  changed: { part: PartOf; shape: Shape; was: Shape }[];
  deleted: PartOf[];
}

const LEAST_UNITS = 4;
const LEAST_COLUMN = 0.25;
const MOST_COLUMN = 6;
const NEAR = 1e-4;

/** Brings into a chart what the user did to its shapes; gives what to tell about what can't be. Changes a plain copy. */
export function syncGanttEdits(def: GanttDef, { width, changed, deleted }: PartEdits): string | undefined {
  const layout = layoutOf(def);
  if (Math.abs(width - layout.w) > 0.005) {
    setUnits(def, Math.max(LEAST_UNITS, Math.round((width - layout.tableW) / def.opts.unitW)));
    return undefined;
  }
  const before = deepCopy(def);
  const dropped = new Set<number>();
  const emptied: { task: number; column: string }[] = [];
  for (const part of deleted) {
    if (part.is === 'cell' && part.column !== 'name') emptied.push(part);
    else if (part.is === 'cell' || part.is === 'bar') dropped.add(part.task);
    else if (part.is === 'link') def.links = def.links.filter(([from, to]) => from !== part.from || to !== part.to);
    else hideColumn(def, part.column);
  }
  for (const task of cutNumbers(changed)) dropped.add(task);
  let why = dropped.size > 0 ? removeTasks(def, dropped) : undefined;

  const rows = new Map(before.tasks.map(({ id }, row) => [id, row]));
  const places = new Map(def.tasks.map(({ id }, at) => [id, at]));
  const headings: Shape[] = [];
  const moves = new Map<number, number>();
  for (const { task, column } of emptied) {
    const at = places.get(task);
    if (at !== undefined) why = enterCell(def, at, column, '') ?? why;
  }
  for (const { part, shape, was } of changed) {
    if (part.is === 'heading') {
      headings.push(shape);
      editHeading(def, part.column, shape, was);
      continue;
    }
    if (part.is === 'link') continue;
    const at = places.get(part.task);
    const row = rows.get(part.task);
    if (at === undefined || row === undefined) continue;
    const enter = (column: string, text: string) => {
      // What the cell shows already means nothing new.
      if (text !== taskCellText(before, before.tasks[row]!, row, column)) why = enterCell(def, at, column, text) ?? why;
    };
    if (part.is === 'cell') {
      const text = plainTextOf(shape);
      if (isEqual(shape.text, was.text)) continue;
      if (areRows(text, part.column)) why = enterRows(def, at, part.column, parseDelimited(text, '\t')) ?? why;
      else enter(part.column, text);
      continue;
    }
    // Whoever types on a bar names its task.
    const name = plainTextOf(shape);
    if (name.trim()) enter('name', name);
    if (!isEqual(shape.data, was.data)) {
      for (const [key, , column] of DATA_COLUMNS) {
        const field = shape.data?.find(field => field.key === key);
        if (field) enter(column, String(field.value));
      }
    }
    moveBar(def, before, layout, at, row, shape, moves);
  }
  moveTasks(def, moves);
  if (headings.length > 0) orderColumns(def, layout, changed);
  return why;
}

/** The tasks whose numbers were cut, and nothing else of them: a number can't be empty, so it is the task that goes. */
function cutNumbers(changed: PartEdits['changed']): number[] {
  const tasks = changed.flatMap(({ part, shape, was }) =>
    part.is === 'cell' && part.column === 'id' && !shape.text && was.text ? part.task : [],
  );
  return tasks.length === changed.length ? tasks : [];
}

/** Whether a text for a cell comes from several cells of a spreadsheet. Notes have lines of their own. */
const areRows = (text: string, column: string): boolean =>
  text.includes('\t') || (column !== 'notes' && text.trim().includes('\n'));

/** Lets the timescale show so many minor units. */
function setUnits(def: GanttDef, count: number): void {
  const { opts } = def;
  const to = unitBounds({ opts: { ...opts, to: '9999-12-31' } })[count];
  if (to !== undefined) opts.to = ganttIso(to - 1);
}

function hideColumn({ cols }: GanttDef, key: string): void {
  const column = cols.find(col => col.key === key);
  if (column && key !== 'name') column.hidden = true;
}

function editHeading({ cols }: GanttDef, key: string, shape: Shape, was: Shape): void {
  const column = cols.find(col => col.key === key);
  if (!column) return;
  const title = plainTextOf(shape).split('\n')[0]!.trim();
  if (title && !isEqual(shape.text, was.text)) column.title = title;
  if (Math.abs(shape.w - column.w) > NEAR) column.w = Math.max(LEAST_COLUMN, Math.min(MOST_COLUMN, shape.w));
}

/** Puts the visible columns in the order in which the middles of their headings stand now; hidden ones come last. */
function orderColumns(def: GanttDef, { cols }: GanttLayout, changed: PartEdits['changed']): void {
  const middles = new Map(cols.map(({ key, x, w }) => [key, x + w / 2]));
  let isMoved = false;
  for (const { part, shape } of changed) {
    if (part.is !== 'heading') continue;
    const middle = middles.get(part.column);
    const width = cols.find(({ key }) => key === part.column)?.w;
    // A column that is stretched stays where it is.
    if (middle === undefined || Math.abs(shape.w - width!) > NEAR || Math.abs(shape.x - middle) <= 0.05) continue;
    middles.set(part.column, shape.x);
    isMoved = true;
  }
  if (!isMoved) return;
  const place = ({ key }: { key: string }) => middles.get(key) ?? Number.POSITIVE_INFINITY;
  def.cols = [...def.cols].sort((a, b) => place(a) - place(b) || 0);
}

/** Gives a task the dates that its bar stands at; one that was moved as a whole is added to `moves` with its days. */
function moveBar(
  def: GanttDef,
  before: GanttDef,
  layout: GanttLayout,
  at: number,
  row: number,
  shape: Shape,
  moves: Map<number, number>,
): void {
  const bar = barGeometry(before, layout, before.tasks[row]!, row);
  if (!bar) return;
  const [left, right] = [shape.x - shape.w / 2, shape.x + shape.w / 2];
  const [dx, dw] = [left - bar.x, right - bar.x - bar.w];
  if (Math.abs(dx) < NEAR && Math.abs(dw) < NEAR) return;
  if (Math.abs(dx - dw) < NEAR || bar.kind !== 'task') {
    const middle = bar.x + bar.w / 2;
    const by = Math.round(dayAt(layout, middle + (dx + dw) / 2) - dayAt(layout, middle));
    if (by !== 0) moves.set(at, by);
    return;
  }
  if (Math.abs(dw) >= NEAR) finishTask(def, at, Math.round(dayAt(layout, right)) - 1);
  if (Math.abs(dx) < NEAR) return;
  const last = ganttDn(def.tasks[at]!.finish);
  startTask(def, at, Math.min(last, Math.round(dayAt(layout, left))));
  finishTask(def, at, last);
}
