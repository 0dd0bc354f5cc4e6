/*
 * Draws what lies behind the cells and bars of a chart: the two heading rows of the timescale, the
 * grid, tinted summaries and free days, and the line of today. Numbers and drawing are kept apart:
 * frameData turns a definition and its layout into places and labels, and the generator registered
 * below turns those into paths and text. The generator works everything out again from the
 * definition at each drawing and stores nothing, so the line of today follows the clock.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Segments, TextItem } from '../../core/types/index.ts';
import { fillPath, strokePath } from '../../generators/colored-paths.ts';
import { captioned } from '../../generators/drawing.ts';
import { letterScale } from '../../generators/letter-scale.ts';
import type { GanttDef } from './definition.ts';
import { type GanttLayout, layoutOf, todayX, xOf } from './layout.ts';
import { isSummary } from './outline.ts';
import { CELL_SIZE } from './parts.ts';
import { ganttDef } from './sound-definition.ts';
import { nextUnit, timescaleLabel, unitStart } from './timescale.ts';
import { isWorkDay } from './work-days.ts';

type Cell = [x: number, w: number, label: string];

/** What is drawn behind the cells and bars of a chart, in inches of its box. */
export interface FrameData {
  headH: number;
  rowH: number;
  /**
   * At least 1, as in the layout's height, so that a chart without tasks still has one empty row.
   */
  rows: number;
  /** Where the timescale begins and how wide it is. */
  x: number;
  w: number;
  /** The edges of the table's columns. */
  cols: number[];
  minor: Cell[];
  major: Cell[];
  /** Runs of days on which nobody works. */
  shaded: [x: number, w: number][];
  /**
   * Missing when the option is off and also when the timescale doesn't show today.
   */
  today?: number;
  /** Rows of summaries. */
  sums: number[];
}

/**
 * Ends the loop over major units on very long timescales; beyond it the upper row has no further
 * cells.
 */
const MAX_MAJOR = 600;

/** Letters may be so many times larger than usual. */
export function frameData(def: GanttDef, layout: GanttLayout, letters = 1): FrameData {
  const { opts, tasks } = def;
  const { bounds, x: left, scaleW, unitW } = layout;
  // The last bound only closes the last unit and gets no cell. Dividing the width by the letter
  // scale makes larger letters count as less room: a unit of 0.25 inches at scale 2 is labelled as
  // if it were 0.125 wide.
  const minor = bounds
    .slice(0, -1)
    .map((day, i): Cell => [left + i * unitW, unitW, timescaleLabel(day, opts.minor, false, opts, unitW / letters)]);
  const today = opts.today ? todayX(layout) : undefined;
  return {
    headH: layout.headH,
    rowH: layout.rowH,
    rows: Math.max(1, tasks.length),
    x: left,
    w: scaleW,
    cols: [0, ...layout.cols.map(({ x, w }) => x + w)],
    minor,
    major: majorCells(def, layout, letters),
    shaded: opts.shade && opts.minor === 'days' ? shadedRuns(def, layout) : [],
    ...(today !== undefined && { today }),
    sums: tasks.flatMap((_, i) => (isSummary(tasks, i) ? i : [])),
  };
}

/** Major units begin on their own days, which may lie within a minor one. */
function majorCells({ opts }: GanttDef, layout: GanttLayout, letters: number): Cell[] {
  const { bounds, x: left, scaleW } = layout;
  const cells: Cell[] = [];
  // This day can lie before the first bound, as when a month began in the week before. xOf then
  // gives a place left of the timescale, which is why both edges are clipped below.
  let day = unitStart(bounds[0]!, opts.major, opts.weekStart);
  while (day < bounds.at(-1)! && cells.length < MAX_MAJOR) {
    const next = nextUnit(day, opts.major);
    const x = Math.max(left, xOf(layout, day));
    const w = Math.min(left + scaleW, xOf(layout, next)) - x;
    // A unit of which only a sliver shows at an end is not named: the letter would be taken for that of the next one.
    const isCut = day < bounds[0]! || next > bounds.at(-1)!;
    const name = timescaleLabel(day, opts.major, true, opts, w / letters);
    if (w > 1e-6) cells.push([x, w, isCut && name.length < 3 ? '' : name]);
    day = next;
  }
  return cells;
}

/**
 * Joins neighbouring free days into one band, so a Saturday and Sunday of 0.25 inches each become
 * a single run of 0.5. It counts each unit as one day, so it is of use only when the minor unit is
 * days. A run is open only after one was pushed, so the last entry exists when it is widened.
 */
function shadedRuns({ opts }: GanttDef, { bounds, x, unitW }: GanttLayout): [number, number][] {
  const runs: [number, number][] = [];
  let isOpen = false;
  for (const [i, day] of bounds.slice(0, -1).entries()) {
    const isFree = !isWorkDay(opts, day);
    if (isFree && isOpen) runs.at(-1)![1] += unitW;
    else if (isFree) runs.push([x + i * unitW, unitW]);
    isOpen = isFree;
  }
  return runs;
}

const { rect, line } = PATH_KIT;

const across = (x1: number, x2: number, y: number): Segments => line({ x: x1, y }, { x: x2, y });
const down = (x: number, y1: number, y2: number): Segments => line({ x, y: y1 }, { x, y: y2 });

GENERATORS.ganttFrame = (shape, w, h) => {
  const def = ganttDef(shape);
  // Without a definition there is no layout to draw, so the shape is just a white box of its size.
  if (!def) return captioned([fillPath(rect(0, 0, w, h), '#ffffff', true, true)], w, h, []);
  // The timescale has room for letters twice as large.
  const letters = Math.min(2, letterScale(shape, CELL_SIZE));
  // Places inside come from the layout and the outer edges from w and h, so the two fit only while
  // the shape has the size that the layout gives.
  const frame = frameData(def, layoutOf(def), letters);
  const { headH, rowH, rows, x, cols, minor, major, shaded, today, sums } = frame;
  const right = x + frame.w;
  const half = headH / 2;

  const light: Segments = [];
  for (let row = 1; row < rows; row++) light.push(...across(0, w, headH + row * rowH));
  const dark: Segments = [...across(x, right, half), ...across(0, w, headH)];
  // The first unit is left out because its left edge is the table's right edge, which is drawn
  // with the columns.
  for (const [at] of minor.slice(1)) {
    light.push(...down(at, headH, h));
    dark.push(...down(at, half, headH));
  }
  for (const at of [...cols.slice(1), ...major.slice(1).map(([at]) => at)]) dark.push(...down(at, 0, h));

  const summaries = sums.flatMap(row => rect(0, headH + row * rowH, x, rowH));
  const free = shaded.flatMap(([at, width]) => rect(at, headH, width, h - headH));
  // Later paths cover earlier ones: tints come first, then the grid, then today, and the outline
  // last so that nothing cuts into it.
  const paths = [
    fillPath(rect(0, 0, w, h), '#ffffff'),
    fillPath(rect(0, 0, w, headH), '#e7ecf4'),
    ...(summaries.length > 0 ? [fillPath(summaries, '#f3f5f9')] : []),
    ...(free.length > 0 ? [fillPath(free, '#f0f0f0')] : []),
    strokePath(light, '#e2e2e2', 0.5),
    strokePath(dark, '#a6a6a6', 0.5),
    ...(today === undefined ? [] : [strokePath(down(today, headH, h), '#d63b2f', 1.25, 2)]),
    strokePath(rect(0, 0, w, h), '#8c8c8c', 0.75),
  ];
  // Returns a function for map: major labels fill the upper half of the heading and minor ones the
  // lower half.
  const label = (y: number, bold: boolean, color: string) => {
    return ([at, width, text]: Cell): TextItem => ({
      x: at,
      y,
      w: width,
      h: half,
      text,
      size: 7 * letters,
      align: 'center',
      color,
      ...(bold && { bold }),
    });
  };
  const items = [...major.map(label(0, true, '#262626')), ...minor.map(label(half, false, '#404040'))];
  return captioned(paths, w, h, [], items);
};
