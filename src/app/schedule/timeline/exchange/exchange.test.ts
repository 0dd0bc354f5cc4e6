/*
 * Tests the way from imported data to a drawn timeline and back to a table. Rows or project tasks
 * are first turned into items with an optional period, then makeImportedTimeline draws these on an
 * empty page, and the checks read the resulting shapes, their table or the areas they take up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import { addDays } from '../../../lib/days.ts';
import { type Part, partsOn } from '../marker-parts.ts';
import { makeImportedTimeline } from './imported-timeline.ts';
import { timelineItemsFromRows, timelineItemsFromTasks } from './items.ts';
import { timelineTable } from './table.ts';

// The clock stands at 21 January 2027, as months count from 0 here, so that whatever reads the
// current day gives the same result on each run.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 0, 21) }));
afterEach(() => void vi.useRealTimers());

// 13/2/27 can only have the day first, so 01/02/2027 is read as 1 February and 5/2/27 as 5
// February.
test('a table gives milestones, intervals and the period; one date with the day first makes all so', () => {
  const notes: string[] = [];
  const found = timelineItemsFromRows(
    [
      ['Kind', 'Task Name', 'Date', 'Due'],
      ['Timeline', 'Plan', '01/02/2027', '01/02/2027'],
      ['', 'Build', '5/2/27', '13/2/27'],
      ['Milestone', 'Done', '14/2/27', '20/2/27'],
      ['interval', '', '2027-03-01T08:00', ''],
      ['', 'Some time', 'soon', ''],
    ],
    notes,
  );
  // The Timeline row sets the period instead of giving an item; its finish equals its start, and
  // the expected end lies 90 days later. The milestone drops its Due date, and the interval
  // without a name or a finish gets a default text and ends on the day it starts. "soon" is the
  // one date that goes into the notes.
  expect(found).toEqual({
    items: [
      { text: 'Build', start: '2027-02-05', end: '2027-02-13' },
      { text: 'Done', start: '2027-02-14' },
      { text: 'Interval', start: '2027-03-01', end: '2027-03-01' },
    ],
    period: { start: '2027-02-01', end: '2027-05-02' },
  });
  expect(notes).toEqual(["1 date couldn't be read."]);
  // Without a column for dates there are no items, even though a cell holds a date.
  expect(timelineItemsFromRows([['Name'], ['2027-01-01']])).toEqual({ items: [] });
});

/**
 * Dates are given as month and day. The ms key is added only for milestones, because spreading
 * false adds nothing.
 */
const task = (name: string, level: number, start: string, finish: string, ms = false) => ({
  id: 0,
  name,
  start: `2027-${start}`,
  finish: `2027-${finish}`,
  pct: 0,
  level,
  ...(ms && { ms }),
});

test('a timeline of a project shows tasks down to a level, and saves what it shows', () => {
  const tasks = [
    task('Plan', 0, '02-01', '02-20'),
    task('Draw', 1, '02-01', '02-10'),
    task('Sketch', 2, '02-01', '02-03'),
    task('Ready', 0, '02-21', '02-21', true),
  ];
  // Two levels take in tasks of level 0 and 1, so Sketch at level 2 is left out. Plan is a summary
  // because Draw lies under it.
  const found = timelineItemsFromTasks(tasks, 2);
  expect(found.items.map(({ text, isSummary }) => (isSummary ? `${text}:` : text))).toEqual(['Plan:', 'Draw', 'Ready']);
  // With one level Draw goes too, yet Signed stays although it lies at level 1: milestones are
  // kept from below the limit.
  const board = timelineItemsFromTasks([...tasks, task('Signed', 1, '02-24', '02-24', true)], 1);
  expect(board.items.map(({ text }) => text)).toEqual(['Plan', 'Ready', 'Signed']);
  const doc = drawing({});
  const page = doc.pages[0]!;
  const timeline = makeImportedTimeline(doc, page, found);
  const heights = Object.values(page.shapes).map(shape => [plainTextOf(shape), shape.h]);
  expect(heights).toEqual([
    ['', 0.6],
    ['Plan', 0.6],
    ['Draw', 0.5],
    ['Ready', 1],
  ]);
  // The items bring no period, so it comes from their days with 7 days of air: 1 February less 7
  // is 25 January, and 21 February plus 7 is 28 February.
  expect(timelineTable(page, timeline)).toEqual([
    ['Type', 'Description', 'Start', 'Finish'],
    ['Timeline', 'Timeline', '2027-01-25', '2027-02-28'],
    ['Interval', 'Plan', '2027-02-01', '2027-02-20'],
    ['Interval', 'Draw', '2027-02-01', '2027-02-10'],
    ['Milestone', 'Ready', '2027-02-21', ''],
  ]);
});

test('whatever overlaps on an imported timeline can be read: nothing covers a text, on either side of the bar', () => {
  const milestones = Array.from({ length: 4 }, (_, i) => ({ text: `Step ${i}`, start: addDays('2027-02-03', 13 * i) }));
  // Each task lasts 9 days and the next begins after 6, so neighbours overlap: the first runs from
  // 10 to 19 January, the second starts on the 16th.
  const tasks = Array.from({ length: 40 }, (_, i) => {
    const start = addDays('2027-01-10', 6 * i);
    return { text: `Prepare part ${i}`, start, end: addDays(start, 9), level: 1 };
  });
  const phases = [0, 1, 2].map(i => {
    const start = addDays('2027-01-10', 80 * i);
    // Each begins on the last day of the one before it.
    return { text: `Phase ${i}`, start, end: addDays(start, 80), level: 0 };
  });
  const doc = drawing({});
  const page = doc.pages[0]!;
  const timeline = makeImportedTimeline(doc, page, { items: [...tasks, ...phases, ...milestones] });
  const ids = page.root.filter(id => id !== timeline.id);
  const intervals = ids.map(id => page.shapes[id]!).filter(({ sol }) => sol?.kind === 'interval');
  expect(new Set(intervals.map(({ geom }) => geom?.t === 'gen' && geom.p?.style))).toEqual(new Set([0]));
  // Only the three phases stay on the bar. They are at level 0 while the tasks are deeper, so they
  // are placed first and the tasks have to stand off.
  expect(intervals.filter(({ sol }) => !sol?.lift)).toHaveLength(3);
  // The expected set has no 0, so no interval may share the y of the timeline itself.
  const sides = intervals.map(({ y }) => Math.sign(y - timeline.y));
  expect(new Set(sides)).toEqual(new Set([-1, 1]));

  // Parts marked as air are left out, since only what is drawn can hide a text.
  const parts = ids.map(id => partsOn(page, timeline, [id]).filter(({ is }) => is !== 'air'));
  const nameOf = (i: number) => plainTextOf(page.shapes[ids[i]!]);
  // Compares the texts of each marker with all remaining parts of every other marker, lines
  // included. Collecting names rather than a count makes a failure say which marker covers which.
  const covered = parts.flatMap((own, i) => {
    const texts = own.filter(({ is }) => is === 'text');
    const above = parts.flatMap((other, k) =>
      k !== i && other.some(part => texts.some(text => doOverlap(text, part))) ? k : [],
    );
    return above.map(k => `${nameOf(k)} covers ${nameOf(i)}`);
  });
  expect(covered).toEqual([]);
});

/**
 * Parts that touch, or overlap by less than 0.002, do not count: one ending at 1 and another
 * beginning at 0.999 are apart, as 0.999 is not below 0.998. Defining this after the tests works
 * because their bodies run once the module has loaded.
 */
const doOverlap = (a: Part, b: Part) =>
  a.from < b.to - 0.002 && b.from < a.to - 0.002 && a.bottom < b.top - 0.002 && b.bottom < a.top - 0.002;
