/*
 * Makes a complete Gantt chart with sample tasks and loose parts such as rows, columns and
 * milestones. The chart is drawn by a generator from the tasks in `sol`, whose dates `sampleTasks`
 * counts from the current day. The loose parts are simple paths that share `SHEET`, so they look
 * like pieces of one table.
 */
import {
  genGeom,
  type MasterOptions,
  makeMaster,
  pathGeom,
  presetGeom,
  TEXT_ONLY_STYLE,
} from '../../../core/catalogue/master.ts';
import type { CharStyle, Geom, Master, Style } from '../../../core/types/index.ts';
import { addDays, todayIso } from '../../../lib/days.ts';
import { textBelow } from '../master-parts.ts';

const CHAR: CharStyle = { size: 8, color: '@dk1' };

const SHEET: Style = {
  fill: { type: 'solid', color: '#ffffff' },
  line: { color: '#8c8c8c', weight: 0.5 },
  char: CHAR,
};

const gantt = (key: string, name: string, geom: Geom, w: number, h: number, options?: MasterOptions): Master =>
  makeMaster(`gantt.${key}`, name, geom, w, h, { kw: `gantt schedule project ${name.toLowerCase()}`, ...options });

/** Days of the sample tasks, counted from today. */
const TASKS: [name: string, start: number, end: number, pct?: number][] = [
  ['Plan', 0, 6, 100],
  ['Design', 5, 16, 60],
  ['Build', 14, 35, 20],
  ['Test', 30, 42],
];

/**
 * Runs whenever the masters are made, so the dates follow the day of that call. Plan runs from day
 * 0 to day 6 and Design starts on day 5, so they overlap. Test has no percentage and gets no `pct`
 * key at all. Launch starts and ends on day 43, the day after Test.
 */
function sampleTasks() {
  const day = (n: number) => addDays(todayIso(), n);
  return [
    ...TASKS.map(([name, start, end, pct]) => ({
      name,
      start: day(start),
      end: day(end),
      ...(pct !== undefined && { pct }),
    })),
    { name: 'Launch', start: day(43), end: day(43), milestone: true },
  ];
}

/**
 * Text areas end at the drawn lines: x 3 of 10 in Row gives 0.3, and y 1 of 6 in Column gives
 * 0.167.
 */
export const ganttShapes = (): Master[] => [
  gantt(
    'row',
    'Row',
    pathGeom(10, 2, 'M0 0H10V2H0Z', 'M3 0V2', { d: 'M5.5 0.6H9V1.4H5.5Z', tone: 'darker' }),
    2.4,
    0.25,
    { textRect: [0, 0, 0.3, 1], style: { ...SHEET, para: { align: 'left' } } },
  ),
  gantt('milestone', 'Milestone', presetGeom('diamond'), 0.2, 0.2, {
    quick: { c: 7, s: 3 },
    ...textBelow({ char: CHAR }),
  }),
  gantt('column', 'Column', pathGeom(2, 6, 'M0 0H2V6H0Z', 'M0 1H2'), 0.7, 1.8, {
    textRect: [0, 0, 1, 0.167],
    style: SHEET,
  }),
  gantt('title', 'Title', presetGeom('rect'), 4, 0.5, {
    text: 'Project Schedule',
    style: { ...TEXT_ONLY_STYLE, char: { size: 20, bold: true, color: '@dk2' } },
    beh: { isTextBox: true },
  }),
  gantt('legend', 'Legend', genGeom('ganttLegend'), 2.2, 1, { style: SHEET }),
  gantt('chart', 'Gantt Chart', genGeom('gantt'), 9.5, 3.5, {
    quick: { c: 0, s: 2 },
    style: { line: { color: '@dk1+60', weight: 0.5 }, char: { color: '@dk1' } },
    sol: { gantt: { tasks: sampleTasks() } },
  }),
];
