import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { drawing } from '../../../core/testing/drawing.ts';
import { addDays } from '../../../lib/days.ts';
import { makeImportedTimeline } from './imported-timeline.ts';
import { timelineItemsFromRows, timelineItemsFromTasks } from './items.ts';
import { timelineTable } from './table.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 0, 21) }));
afterEach(() => void vi.useRealTimers());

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
  expect(found).toEqual({
    items: [
      { text: 'Build', start: '2027-02-05', end: '2027-02-13' },
      { text: 'Done', start: '2027-02-14' },
      { text: 'Interval', start: '2027-03-01', end: '2027-03-01' },
    ],
    period: { start: '2027-02-01', end: '2027-05-02' },
  });
  expect(notes).toEqual(["1 date couldn't be read."]);
  expect(timelineItemsFromRows([['Name'], ['2027-01-01']])).toEqual({ items: [] });
});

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
  const found = timelineItemsFromTasks(tasks, 2);
  expect(found.items.map(({ text, isSummary }) => (isSummary ? `${text}:` : text))).toEqual(['Plan:', 'Draw', 'Ready']);
  const doc = drawing({});
  const page = doc.pages[0]!;
  const timeline = makeImportedTimeline(doc, page, found);
  const heights = Object.values(page.shapes).map(shape => [plainTextOf(shape), shape.h]);
  expect(heights).toEqual([
    ['', 0.6],
    ['Plan', 1.6],
    ['Draw', 0.6],
    ['Ready', 1.85],
  ]);
  expect(timelineTable(page, timeline)).toEqual([
    ['Type', 'Description', 'Start', 'Finish'],
    ['Timeline', 'Timeline', '2027-01-25', '2027-02-28'],
    ['Interval', 'Plan', '2027-02-01', '2027-02-20'],
    ['Interval', 'Draw', '2027-02-01', '2027-02-10'],
    ['Milestone', 'Ready', '2027-02-21', ''],
  ]);
});

test('whatever overlaps on an imported timeline can be read: names stand above each other', () => {
  const shown = (count: number) => {
    const items = Array.from({ length: count }, (_, i) => ({
      text: `Part ${i}`,
      start: addDays('2027-02-01', i),
      end: addDays('2027-02-20', i),
    }));
    const doc = drawing({});
    const page = doc.pages[0]!;
    makeImportedTimeline(doc, page, { items, period: { start: '2027-01-01', end: '2027-12-31' } });
    return Object.values(page.shapes).filter(({ sol }) => sol?.kind === 'interval');
  };
  const few = shown(3);
  const types = few.map(({ geom, sol }) => [geom?.t === 'gen' && geom.p?.style, sol!.showDate]);
  expect(types).toEqual([
    [0, undefined],
    [1, undefined],
    [1, undefined],
  ]);
  const texts = few.map(({ h }) => h);
  expect(texts).toEqual([...new Set(texts)].sort());
  // Without room for all dates, only the names are there.
  const many = shown(5);
  expect(new Set(many.map(({ h }) => h)).size).toBe(5);
  expect(many.every(({ sol }) => sol!.showDate === false)).toBe(true);
});
