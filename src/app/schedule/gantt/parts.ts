/*
 * Turns the definition of a chart into the shapes that it consists of: headings, cells, lines of
 * links and bars, each with a key that readPartKey can take apart again. partsOf keeps the result
 * for each definition, and makeParts takes over what hasn't changed from the chart shown before,
 * so the same object means an unchanged shape. Bars are made first with their labels where the
 * options want them; drawing the links may then move labels, which gives other parts without
 * touching the first ones.
 */
import { isEqual } from '../../core/equal.ts';
import { pointsBounds } from '../../core/geometry/rect.ts';
import type { Behavior, DataField, Geom, ParaStyle, Point, Protection, Shape } from '../../core/types/index.ts';
import type { BarLabels, BarParams } from './bar-form.ts';
import { taskCellText } from './column-text.ts';
import type { GanttColumn, GanttDef, GanttLink, GanttTask } from './definition.ts';
import { type Bar, barGeometry, type GanttLayout, layoutOf } from './layout.ts';
import { drawLinks } from './link-lines.ts';
import { isSummary, levelOf } from './outline.ts';

/** A shape that a chart consists of. */
export interface Part {
  /**
   * Built from ids and column keys, not from rows, so a task keeps its keys when it moves up or
   * down.
   */
  key: string;
  /** What the chart decides each time it is drawn. */
  fields: Partial<Shape> & Pick<Shape, 'kind' | 'name' | 'x' | 'y' | 'w' | 'h'>;
  /** What it says. */
  text?: string;
  /** What the chart gives it once; the user may change it. */
  look: Pick<Shape, 'style' | 'quick'>;
}

export const headingKey = (column: string): string => `h:${column}`;
export const cellKey = (task: number, column: string): string => `c:${task}:${column}`;
export const barKey = (task: number): string => `b:${task}`;
const linkKey = (from: number, to: number): string => `l:${from}:${to}`;

/** What a part stands for. */
export type PartOf =
  | { is: 'heading'; column: string }
  | { is: 'cell'; task: number; column: string }
  | { is: 'bar'; task: number }
  | { is: 'link'; from: number; to: number };

/**
 * Reads "c:12:name" as the cell of task 12 in the column "name". Pieces after the third are
 * dropped, so a column key must not contain a colon. What isn't text, or begins with another
 * letter, gives undefined.
 */
export function readPartKey(key: string | undefined): PartOf | undefined {
  const [kind, a = '', b = ''] = typeof key === 'string' ? key.split(':') : [];
  switch (kind) {
    case 'h':
      return { is: 'heading', column: a };
    case 'c':
      return { is: 'cell', task: Number(a), column: b };
    case 'b':
      return { is: 'bar', task: Number(a) };
    case 'l':
      return { is: 'link', from: Number(a), to: Number(b) };
    default:
      return undefined;
  }
}

const RECT: Geom = { t: 'preset', p: 'rect' };
const ONE_LINE: Behavior = { oneLine: 'only', noAutoConnect: true };
const NOTES: Behavior = { oneLine: 'first', noAutoConnect: true };
const PLAIN: Behavior = { noAutoConnect: true };
const CELL_PROT: Protection = { x: true, y: true, width: true, height: true, rotate: true };
const HEADING_PROT: Protection = { y: true, height: true, rotate: true };
const TASK_BAR_PROT: Protection = { y: true, height: true, rotate: true };
/**
 * Only the bar of a plain task can be made wider or narrower; summaries and milestones have a
 * locked width too. None of them locks x, so bars can move sideways.
 */
const BAR_PROT: Protection = { ...TASK_BAR_PROT, width: true };
const LINE_PROT: Protection = { begin: true, end: true };

const INDENT = 9;
/** Points. */
export const CELL_SIZE = 8;
const RIGHT = new Set(['start', 'finish', 'dur', 'pct']);

/**
 * Shapes are placed by their centre, layouts by a corner: x 2 with a width of 1 becomes 2.5.
 */
const box = (x: number, y: number, w: number, h: number) => ({ x: x + w / 2, y: y + h / 2, w, h });

function heading({ key, title, x, w }: GanttColumn & { x: number }, headH: number): Part {
  return {
    key: headingKey(key),
    fields: {
      kind: 'shape',
      name: 'Column Heading',
      ...box(x, 0, w, headH),
      geom: RECT,
      prot: HEADING_PROT,
      beh: ONE_LINE,
    },
    text: title,
    look: { style: cellStyle({ align: 'center' }, true) },
  };
}

const cellStyle = (para: ParaStyle, bold: boolean): Shape['style'] => ({
  fill: { type: 'none' },
  line: { pattern: 0 },
  char: { size: CELL_SIZE, color: '#262626', ...(bold && { bold }) },
  para,
  block: { marginL: 3, marginR: 3, vAlign: 'middle' },
});

/**
 * Rows lie below the heading: with a headH of 0.5 and a rowH of 0.25, row 2 begins at 1.0 and has
 * its centre at 1.125. The text of a summary is bold, which depends on the task in the next row.
 */
function cell(def: GanttDef, layout: GanttLayout, column: GanttColumn & { x: number }, row: number): Part {
  const { key, title, x, w, type } = column;
  const task = def.tasks[row]!;
  const align = key === 'id' ? 'center' : RIGHT.has(key) || type === 'num' ? 'right' : 'left';
  // Only names show the outline; a task of level 2 is indented by 18.
  const indentLeft = key === 'name' ? INDENT * levelOf(task) : 0;
  return {
    key: cellKey(task.id, key),
    fields: {
      kind: 'shape',
      name: title,
      ...box(x, layout.headH + row * layout.rowH, w, layout.rowH),
      geom: RECT,
      prot: CELL_PROT,
      beh: key === 'notes' ? NOTES : ONE_LINE,
    },
    text: taskCellText(def, task, row, key),
    look: { style: cellStyle({ align, ...(indentLeft && { indentLeft }) }, isSummary(def.tasks, row)) },
  };
}

const BAR_NAMES = { task: 'Task Bar', sum: 'Summary Bar', ms: 'Milestone' } as const;

/** The fields of shape data that a bar has, and the columns that they show. */
export const DATA_COLUMNS: readonly (readonly [key: string, label: string, column: string])[] = [
  ['TaskName', 'Task Name', 'name'],
  ['Start', 'Start', 'start'],
  ['Finish', 'Finish', 'finish'],
  ['Duration', 'Duration', 'dur'],
  ['PercentComplete', '% Complete', 'pct'],
  ['ResourceNames', 'Resource Names', 'res'],
  ['ID', 'ID', 'id'],
];

function bar(def: GanttDef, row: number, { kind, x, y, w, h }: Bar): Part {
  const task = def.tasks[row]!;
  const { opts } = def;
  // Labels and shape data take their text from the same place as the cells, so they agree with the
  // table.
  const textIn = (column: string) => taskCellText(def, task, row, column);
  // A side for which no column is set gets no entry at all. Milestones have no setting for the
  // inside.
  const labelsIn = ({ left, right, inside = '' }: { left: string; right: string; inside?: string }): BarLabels => {
    const labels: BarLabels = {};
    if (left) labels.l = textIn(left);
    if (right) labels.r = textIn(right);
    if (inside) labels.i = textIn(inside);
    return labels;
  };
  // A milestone uses neither of these: its shape and labels come from opts.ms.
  const ends = kind === 'sum' ? opts.sum : opts.bar;
  const params: BarParams =
    kind === 'ms'
      ? { kind, shape: opts.ms.shape }
      : { kind, st: ends.start, fn: ends.finish, ...(kind === 'task' && { pct: task.pct }) };
  const data = DATA_COLUMNS.map(
    ([key, label, column]): DataField => ({ key, label, type: 'string', value: textIn(column) }),
  );
  return {
    key: barKey(task.id),
    fields: {
      kind: 'shape',
      name: BAR_NAMES[kind],
      ...box(x, y, w, h),
      geom: { t: 'gen', g: 'ganttBar', p: params },
      prot: kind === 'task' ? TASK_BAR_PROT : BAR_PROT,
      beh: PLAIN,
      sol: { gk: barKey(task.id), lbl: labelsIn(kind === 'ms' ? opts.ms : ends) },
      data,
    },
    text: '',
    look: { quick: { c: kind === 'task' ? 1 : 7, s: 3 }, style: { char: { size: 7 } } },
  };
}

/** Bars with their labels in another place, by those that have them where the chart wants them. */
const moved = new WeakMap<Part, Part>();

/**
 * Returns the part itself when its labels stay where they were, which is told by the same object.
 * Otherwise it makes a copy, since the row keeps the first part and the next drawing begins again
 * from the wanted labels.
 */
function withLabels(bar: Part, lbl: BarLabels): Part {
  const { fields } = bar;
  if (fields.sol!.lbl === lbl) return bar;
  // Without this memory each drawing would make a new part for a moved label, and the bar would
  // look changed. Only the latest placing is remembered for a bar.
  const last = moved.get(bar);
  if (last && isEqual(last.fields.sol!.lbl, lbl)) return last;
  const next = { ...bar, fields: { ...fields, sol: { ...fields.sol, lbl } } };
  moved.set(bar, next);
  return next;
}

/**
 * The route needs at least one point, as its first and last become the ends of the line.
 */
function linkLine(key: string, route: Point[]): Part {
  return {
    key,
    fields: {
      kind: 'line',
      name: 'Link',
      ...pointsBounds(route),
      begin: route[0]!,
      end: route.at(-1)!,
      route,
      conn: { route: 'straight', dynamic: false, poly: true },
      prot: LINE_PROT,
      beh: PLAIN,
    },
    look: { style: { line: { color: '#404040', weight: 0.75, endArrow: 4, endArrowSize: 1 } } },
  };
}

/**
 * Kept for the next chart to compare with. A task counts as unchanged only when it is the same
 * object, so an edit has to replace the task.
 */
interface Row {
  task: GanttTask;
  isGroup: boolean;
  cells: Part[];
  /** Missing where the timescale doesn't show the task. */
  place?: Bar;
  /**
   * Has the labels where the options want them; the part in the chart's set may be a copy with
   * others.
   */
  bar?: Part;
}

export interface ChartParts {
  layout: GanttLayout;
  /** All shapes of the chart, back to front. */
  parts: ReadonlySet<Part>;
  rows: Row[];
  /**
   * By the link object itself, so a line is found again only while an edit leaves that object in
   * place.
   */
  links: Map<GanttLink, Part>;
}

/**
 * Definitions are held weakly: the parts can go when nothing else refers to the chart. A
 * definition changed in place would still get its old parts.
 */
const kept = new WeakMap<GanttDef, ChartParts>();

/**
 * The shapes of a chart. What is the same as in the chart that was shown before is the same part: an edit changes few of
 * thousands. To be asked about charts that nobody changes any more.
 */
export function partsOf(def: GanttDef, shown?: GanttDef): ChartParts {
  let known = kept.get(def);
  if (!known) {
    // Cells and headings depend on the columns and options, so old parts are used only when these
    // are the same. The shown chart is asked for without one before it, which keeps this from
    // going back through the whole history.
    known = makeParts(def, shown && shown !== def && hasSameForm(shown, def) ? partsOf(shown) : undefined);
    kept.set(def, known);
  }
  return known;
}

/** Whether two charts differ in nothing but their tasks, their links and the days that they show. */
const hasSameForm = (a: GanttDef, b: GanttDef): boolean =>
  a.cols === b.cols &&
  Object.entries(a.opts).every(([key, value]) => key === 'from' || key === 'to' || value === b.opts[key as 'major']);

function makeParts(def: GanttDef, old: ChartParts | undefined): ChartParts {
  const layout = layoutOf(def);
  const { tasks, opts } = def;
  // Headings come first in the old set, so its first parts, one for each column, are the headings.
  // This relies on the order in which the set is filled below.
  const headings = old
    ? [...old.parts].slice(0, layout.cols.length)
    : layout.cols.map(column => heading(column, layout.headH));
  const rows = tasks.map((task, at): Row => {
    const isGroup = isSummary(tasks, at);
    // Compared with the same row, not with the same task elsewhere, because the row decides where
    // cells and bar lie. A task inserted at the top therefore makes the rows below it anew.
    const last = old?.rows[at];
    // Whether a task is a summary can change without the task itself, when the next one is
    // indented.
    const isSame = last?.task === task && last.isGroup === isGroup;
    const place = barGeometry(def, layout, task, at) ?? undefined;
    if (isSame && isEqual(last.place, place)) return last;
    // When only the place differs, as after a shift of the timescale, the cells are taken over and
    // just the bar is made again.
    return {
      task,
      isGroup,
      cells: isSame ? last.cells : layout.cols.map(column => cell(def, layout, column, at)),
      ...(place && { place, bar: bar(def, at, place) }),
    };
  });
  let bars = rows.map(({ bar }) => bar);
  const links = new Map<GanttLink, Part>();
  if (opts.links !== 'none') {
    // Rows without a bar stay in the list as gaps, so that the labels that come back match the
    // rows by index.
    const shown = rows.map(({ place, bar }) => place && { place, labels: bar!.fields.sol!.lbl! });
    const { routes, labels } = drawLinks(def, layout, shown);
    bars = rows.map(({ bar }, i) => bar && withLabels(bar, labels[i]!));
    for (const [link, route] of routes) {
      // Moving one bar can send other lines another way, so the route is compared even for a link
      // that is the same.
      const last = old?.links.get(link);
      links.set(link, last && isEqual(last.fields.route, route) ? last : linkLine(linkKey(link[0], link[1]), route));
    }
  }
  // The order of adding is the order of drawing: links lie over the cells and under the bars.
  const parts = new Set(headings);
  for (const { cells } of rows) for (const part of cells) parts.add(part);
  for (const part of links.values()) parts.add(part);
  for (const bar of bars) if (bar) parts.add(bar);
  return { layout, parts, rows, links };
}
