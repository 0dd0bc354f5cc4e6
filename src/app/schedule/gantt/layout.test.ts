/*
 * Checks where things land on the timescale: days and their places, bars cut at its edges, the
 * corners of link lines, the line of today and the heading cells. Definitions are built in code
 * and measured through layoutOf, barGeometry, linkRoute and frameData; only the test of today
 * needs a real shape in a document. Expected numbers rest on days that are 0.25 inches wide.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { shapeGeometry } from '../../core/style/geometry.ts';
import { drawing } from '../../core/testing/drawing.ts';
import './bar-form.ts';
import { addGanttChart } from './chart-shape.ts';
import type { LinkType, TimescaleUnit } from './definition.ts';
import { frameData } from './frame.ts';
import { barGeometry, dayAt, layoutOf, xOf } from './layout.ts';
import { linkRoute } from './link-ways.ts';
import { newGanttDef, sampleGanttDef } from './new-chart.ts';

// The test of today replaces the clock, which would otherwise stay replaced for the tests after
// it.
afterEach(() => void vi.useRealTimers());

test.each<[TimescaleUnit, TimescaleUnit]>([
  ['weeks', 'days'],
  ['months', 'weeks'],
  ['quarters', 'months'],
  ['years', 'quarters'],
])('in %s and %s every day has its place, also beyond both ends', (major, minor) => {
  const layout = layoutOf(newGanttDef({ start: '2027-02-01', major, minor }));
  // Begins 40 days before the first bound and ends 40 after the last, where xOf and dayAt carry on
  // at the scale of the outermost unit. A bar that begins or ends outside needs such places before
  // it is cut.
  for (let day = layout.bounds[0]! - 40; day < layout.bounds.at(-1)! + 40; day += 7) {
    // The two functions must undo each other, also for units of unequal length such as months.
    expect(dayAt(layout, xOf(layout, day))).toBeCloseTo(day);
    // A later day must lie further right, or bars could get no width or a negative one.
    expect(xOf(layout, day + 1)).toBeGreaterThan(xOf(layout, day));
  }
});

test('bars end at the edges of the timescale, and are left out beyond them', () => {
  const def = sampleGanttDef('2027-01-04');
  // Narrows the timescale to seven days, so that tasks fall before, across, inside and after it.
  Object.assign(def.opts, { from: '2027-01-10', to: '2027-01-16' });
  const layout = layoutOf(def);
  const spans = def.tasks.map((task, row) => {
    const bar = barGeometry(def, layout, task, row);
    return (
      bar &&
      [bar.kind, (bar.x - layout.x) / 0.25, bar.w / 0.25]
        .map(part => (typeof part === 'number' ? Math.round(part) : part))
        .join(' ')
    );
  });
  // Each text gives kind, first day and length in days. "task 0 4" fills the 10th to the 13th, and
  // "task 4 3" begins on the 14th and reaches the right edge. Tasks wholly outside give null.
  expect(spans).toEqual([null, null, null, 'sum 0 7', 'task 0 4', 'task 4 3', null, null]);
});

test.each<[LinkType, string]>([
  ['FS', 'down right'],
  ['SS', 'left down right'],
  ['FF', 'right down left'],
  ['SF', 'left down right down left'],
])('the line of a link of type %s goes %s', (type, expected) => {
  const def = sampleGanttDef('2027-01-04');
  const layout = layoutOf(def);
  const [from, to] = [1, 2].map(row => barGeometry(def, layout, def.tasks[row]!, row)!);
  const route = linkRoute(def, from!, to!, layout, type);
  // Names the direction from each corner to the next. Since y grows downwards, a larger y is
  // "down"; differences below 1e-9 count as none.
  const ways = route.slice(1).map((p, i) => {
    const { x, y } = route[i]!;
    return Math.abs(p.y - y) > 1e-9 ? (p.y > y ? 'down' : 'up') : p.x > x ? 'right' : 'left';
  });
  expect(ways.join(' ')).toBe(expected);
});

test('a line goes straight down to the milestone on the last day of its task', () => {
  const def = sampleGanttDef('2027-01-04');
  const layout = layoutOf(def);
  const [from, to] = [6, 7].map(row => barGeometry(def, layout, def.tasks[row]!, row)!);
  const xs = linkRoute(def, from!, to!, layout, 'FS').map(({ x }) => x);
  // Exactly two corners at the middle of the milestone: no sideways step is allowed.
  expect(xs).toEqual([to!.x + to!.w / 2, to!.x + to!.w / 2]);
});

test('the line from a milestone keeps off the date beside it', () => {
  const def = newGanttDef({ start: '2027-01-04', tasks: 2 });
  def.tasks[0]!.ms = true;
  const layout = layoutOf(def);
  const [from, to] = def.tasks.map((task, row) => barGeometry(def, layout, task, row)!);
  const route = linkRoute(def, from!, to!, layout, 'FS');
  // The date is written to the right of the milestone, so no corner may lie beyond its right edge.
  expect(Math.max(...route.map(({ x }) => x))).toBeLessThanOrEqual(from!.x + from!.w);
});

test('a chart shows today where it is when it is looked at', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 5, 12) });
  const doc = drawing({});
  const def = sampleGanttDef('2027-01-04');
  def.opts.today = true;
  const chart = addGanttChart(doc, doc.pages[0]!, def, { x: 0, y: 0 });
  // Finds the line by its colour and reads the x of its first point. The shape is generated anew
  // at each call, so the clock alone moves it.
  const line = () => shapeGeometry(doc, chart).paths.find(({ strokeColor }) => strokeColor === '#d63b2f')?.segs[0]?.[1];
  const before = line()!;
  vi.setSystemTime(new Date(2027, 0, 12, 12));
  // From the 5th to the 12th are 7 days, or 1.75 inches.
  expect(line()! - before).toBeCloseTo(7 * 0.25);
  // Months count from 0, so this is 1 June, past the end of the timescale.
  vi.setSystemTime(new Date(2027, 5, 1));
  expect(line()).toBeUndefined();
});

test('the units of the upper row fill the timescale, and free days are shaded', () => {
  const def = newGanttDef({ start: '2027-01-04', major: 'months', minor: 'weeks' });
  const weeks = frameData(def, layoutOf(def));
  // The months at both ends are cut off, but their names have three letters and so are kept.
  expect(weeks.major.map(([, , label]) => label)).toEqual(['Dec', 'January 2027', 'February 2027', 'Mar']);
  expect(weeks.major.reduce((sum, [, w]) => sum + w, 0)).toBeCloseTo(weeks.w);
  expect(weeks.shaded).toEqual([]);
  const days = newGanttDef({ start: '2027-01-04' });
  // The second run is two days wide: neighbouring free days are one band, not two.
  expect(frameData(days, layoutOf(days)).shaded.map(([, w]) => w / 0.25)).toEqual([1, 2]);
});
