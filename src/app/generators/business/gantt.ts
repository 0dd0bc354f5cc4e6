/*
 * Draws a Gantt chart as one shape, and a legend for its symbols. The chart's generator takes the
 * tasks from the shape's solution data and limits how far its letters may grow. `drawGantt` then
 * settles the span of days first, because the place of each tick and bar derives from it, and lets
 * `drawTask` turn each row into a bar or a diamond. The legend uses fixed samples and shares no
 * data with the chart.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { ResolvedGeom, ResolvedPath, Segments, TextItem } from '../../core/types/index.ts';
import { addDays, daysBetween, todayIso } from '../../lib/days.ts';
import { fillPath, strokePath } from '../colored-paths.ts';
import { captioned } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { enlarged } from '../magnified.ts';
import { fittingSize, inOneLine, textWidth } from '../text-width.ts';
import { knownDay } from './date-format.ts';
import { timelineTicks } from './timeline-scale.ts';

/** A bar of a chart that is drawn as one shape. */
export interface DrawnTask {
  name: string;
  /** Days; the end is included. */
  start: string;
  end: string;
  /** Percent complete. */
  pct?: number;
  /**
   * Drawn as a diamond at `start`; `end` then only helps to set the span of the chart.
   */
  milestone?: boolean;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** The tasks of a Gantt chart that is one shape. */
    gantt?: { tasks: DrawnTask[] };
  }
}

const { rect, rrect, line } = PATH_KIT;

const HEADER = 0.4;
const LEAST_ROW = 0.2;

GENERATORS.gantt = (shape, w, h) => {
  const tasks = shape.sol?.gantt?.tasks ?? [];
  // Letters may grow until the header and the lowest rows fill the height: five tasks in a height
  // of 2.8 give 2.8 / (0.4 + 5 * 0.2) = 2. The limit is at least 1, so many tasks alone do not
  // shrink the letters.
  const most = h / (HEADER + LEAST_ROW * Math.max(1, tasks.length));
  const scale = Math.min(letterScale(shape, 12), Math.max(1, most));
  return enlarged((w, h) => drawGantt(tasks, w, h), scale, w, h);
};

function drawGantt(given: readonly DrawnTask[], w: number, h: number): ResolvedGeom {
  const sample = { name: 'Task 1', start: todayIso(), end: addDays(todayIso(), 7) };
  const tasks = (given.length ? given : [sample]).map(task => {
    const start = knownDay(task.start);
    return { ...task, start, end: task.end ? knownDay(task.end) : start };
  });
  // Sorting as text finds the earliest day only while days are written year first with padded
  // numbers. The sample keeps the list from being empty.
  const [start] = tasks.map(task => task.start).sort() as [string];
  // `start` takes part, so an end before it cannot make the span negative: `days` is at least 1
  // and `xOf` can divide by it.
  const end = [start, ...tasks.map(task => task.end)].sort().at(-1)!;
  const names = Math.min(2.2, 0.3 * w);
  const rowH = Math.max(LEAST_ROW, (h - HEADER) / tasks.length);
  const days = daysBetween(start, end) + 1;
  // The left edge of a day: with `w` 10 the names take 2.2, and in a span of 10 days the fourth
  // begins at 2.2 + 7.8 * 3 / 10 = 4.54.
  const xOf = (day: string) => names + ((w - names) * daysBetween(start, day)) / days;

  const item = { size: 8, align: 'left', color: '@dk1' } as const;
  const items: TextItem[] = [{ ...item, x: 0.05, y: 0, w: names - 0.1, h: HEADER, text: 'Task Name', bold: true }];
  const bars: ResolvedPath[] = [];
  const lines: Segments = line({ x: names, y: 0 }, { x: names, y: h });
  const ticks = timelineTicks({ start, end });
  // A label needs 0.6 of width: 20 ticks in 7.8 are 0.39 apart, so every second one may have a
  // label. The others keep their line.
  const every = Math.max(1, Math.ceil(0.6 / Math.max(0.01, (w - names) / Math.max(1, ticks.length))));
  ticks.forEach(({ day, label }, i) => {
    const x = xOf(day);
    lines.push(...line({ x, y: HEADER }, { x, y: h }));
    // The last label may have no room.
    if (i % every > 0 || x + textWidth(label) > w) return;
    items.push({ ...item, x: x + 0.02, y: 0, w: 0.9, h: HEADER, text: label, size: 7 });
  });
  tasks.forEach((task, i) => {
    const y = HEADER + i * rowH;
    lines.push(...line({ x: 0, y: y + rowH }, { x: w, y: y + rowH }));
    items.push({
      ...item,
      x: 0.05,
      y,
      w: names - 0.1,
      h: rowH,
      text: inOneLine(task.name, 8, names - 0.1),
      oneLine: true,
    });
    // The end is included, so the bar runs to the left edge of the day after it.
    bars.push(...drawTask(task, xOf(task.start), xOf(addDays(task.end, 1)), y, rowH, w - xOf(task.start)));
  });
  const paths = [
    fillPath(rect(0, 0, w, h), '#ffffff', true, true),
    fillPath(rect(0, 0, w, HEADER), '@var+70', true, true),
    ...bars,
    strokePath(lines, '#bfbfbf', 0.5),
  ];
  return captioned(paths, w, h, [], items);
}

function drawTask(
  { milestone, pct }: DrawnTask,
  x: number,
  end: number,
  y: number,
  h: number,
  room: number,
): ResolvedPath[] {
  if (milestone) {
    // Near the right edge the diamond shrinks to the room left there, but not below 0.05.
    const r = Math.min(0.3 * h, Math.max(0.05, room));
    const middle = y + h / 2;
    const corners = line({ x, y: middle - r }, { x: x + r, y: middle }, { x, y: middle + r }, { x: x - r, y: middle });
    return [fillPath([...corners, [3]], '@accent2')];
  }
  const bar = (length: number, color: string) =>
    fillPath(rrect(x, y + 0.25 * h, Math.max(0.02, length), 0.5 * h, 0.03), color);
  // A missing or unreadable percentage counts as 0, and more than 100 as 100. At 40 percent, a bar
  // 3 long gets a second one of 1.2 over it.
  const done = Math.min(1, (Number(pct) || 0) / 100);
  return [bar(end - x, '@var+40'), ...(done > 0 ? [bar((end - x) * done, '@var')] : [])];
}

/**
 * `drawLegend` places its symbols by row number, so this order must match theirs.
 */
const KINDS = ['Task', 'Progress', 'Milestone', 'Summary'];

GENERATORS.ganttLegend = (shape, w, h) => enlarged(drawLegend, letterScale(shape, 8), w, h);

function drawLegend(w: number, h: number): ResolvedGeom {
  const s = Math.min(0.6, 0.3 * w);
  const rowH = h / KINDS.length;
  const q = Math.min(0.14, 0.5 * rowH);
  const left = 0.12;
  const middle = (i: number) => (i + 0.5) * rowH;
  const bar = (c: number) => fillPath(rrect(left, c - q / 2, s, q, 0.02), '@accent1');
  const diamond = (x: number, y: number, r: number): Segments => [
    ...line({ x, y: y - r }, { x: x + r, y }, { x, y: y + r }, { x: x - r, y }),
    [3],
  ];
  const hook = (x: number, c: number): Segments => [
    ...line({ x: x - 0.35 * q, y: c - 0.35 * q }, { x: x + 0.35 * q, y: c - 0.35 * q }, { x, y: c + 0.55 * q }),
    [3],
  ];
  const last = middle(3);
  const paths = [
    fillPath(rect(0, 0, w, h), '#ffffff', true, true),
    bar(middle(0)),
    bar(middle(1)),
    fillPath(rect(left, middle(1) - 0.18 * q, 0.6 * s, 0.36 * q), '@accent1-35'),
    fillPath(diamond(left + s / 2, middle(2), 0.7 * q), '@dk1'),
    fillPath(rect(left, last - 0.35 * q, s, 0.4 * q), '@dk1'),
    fillPath(hook(left, last), '@dk1'),
    fillPath(hook(left + s, last), '@dk1'),
  ];
  const items = KINDS.map(
    (text, i): TextItem => ({
      x: left + 0.12 + s,
      y: i * rowH,
      w: w - s - 0.3,
      h: rowH,
      text,
      size: fittingSize(text, 8, w - s - 0.3, rowH),
      align: 'left',
      color: '#262626',
    }),
  );
  return captioned(paths, w, h, undefined, items);
}
