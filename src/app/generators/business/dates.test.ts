/*
 * Checks how days are written, how timelines are divided and how calendar layouts are sized, with
 * the clock held at the afternoon of 30 November 2026. Cases that give no date, or one that can't
 * be read, rest on that clock, so moving it changes what they expect.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addDays } from '../../lib/days.ts';
import { dayViewLayout, monthLayout, weekLayout } from './calendar-layout.ts';
import { fmtDateAs, TL_DATE_FORMATS } from './date-format.ts';
import { timelineFraction, timelineScale, timelineTicks } from './timeline-scale.ts';

// A Monday.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 10, 30, 15) }));
afterEach(() => void vi.useRealTimers());

test('days are written in every form, unknown forms and days as today', () => {
  // In the order of the keys of `FORMS`, so a new form needs its text at the same position.
  const texts = [
    ...['11/30/2026', '11/30', 'Nov 30', 'Nov 30, 2026', 'Nov 2026', 'November', '30/11/2026', '30/11', '30 Nov'],
    ...['2026-11-30', 'Monday, November 30, 2026', '2026', 'Q4 2026'],
  ];
  expect(TL_DATE_FORMATS.map(code => fmtDateAs('2026-11-30', code))).toEqual(texts);
  // Plain objects inherit `constructor`, so a bare lookup in `FORMS` would find a function;
  // `Object.hasOwn` leads to `mdy` instead.
  expect([fmtDateAs('2026-11-30', 'constructor'), fmtDateAs('soon')]).toEqual(['11/30/2026', '11/30/2026']);
});

test.each([
  [21, 'day'],
  [22, 'week'],
  [121, 'month'],
  [801, 'quarter'],
  [2201, 'year'],
])('a timeline of %d days has marks for each %s', (days, scale) => {
  const period = { start: '2026-03-04', end: addDays('2026-03-04', days) };
  expect(timelineScale(period)).toBe(scale);
});

test('marks stand where weeks and months begin; the first and each January name the year', () => {
  const labels = (start: string, end: string, more = {}) =>
    timelineTicks({ start, end, ...more }).map(({ label, major }) => (major ? `*${label}` : label));
  const months = ['Nov 2026', 'Dec', '*Jan 2027', 'Feb'];
  expect(labels('2026-10-15', '2027-02-20', { scale: 'month' })).toEqual(months);
  expect(labels('2026-11-25', '2026-12-20', { scale: 'week' })).toEqual(['11/30', '*12/7', '12/14']);
  // Weeks from Sunday begin on 29 November, and the end of the period, itself a Sunday, still gets
  // a mark.
  expect(labels('2026-11-25', '2026-12-20', { scale: 'week', weekStart: 0 })).toEqual([
    '11/29',
    '*12/6',
    '12/13',
    '12/20',
  ]);
  // Of `endFmt` the marks take the order of day and month, but not its year.
  expect(labels('2026-11-25', '2026-12-10', { scale: 'week', endFmt: 'dmy' })).toEqual(['30/11', '*7/12']);
  expect(labels('2026-01-01', '2027-12-31', { scale: 'day' })).toHaveLength(730);
});

test('days lie at their share of the timeline', () => {
  const period = { start: '2026-03-01', end: '2026-03-11' };
  // 5 of 10 days give 0.5 and 20 give 2: days beyond the end aren't held back at 1.
  expect(['2026-03-06', '2026-03-21'].map(day => timelineFraction(period, day))).toEqual([0.5, 2]);
  // Plain division would give -5 / -10 = 0.5 for this reversed period.
  expect(timelineFraction({ start: period.end, end: period.start }, '2026-03-06')).toBe(0);
});

test('months take the rows that they need', () => {
  const rows = (year: number, month: number, weekStart?: number) => {
    const { lead, rows } = monthLayout({ year, month, weekStart }, 7, 6);
    return [lead, rows];
  };
  // Months count from 0. February 2026 begins on a Sunday and fills four rows; August begins on a
  // Saturday, so 6 + 31 = 37 cells need six.
  expect(rows(2026, 1)).toEqual([0, 4]);
  expect(rows(2026, 7)).toEqual([6, 6]);
  expect(rows(2026, 7, 1)).toEqual([5, 6]);
  expect(monthLayout({}, 7, 5)).toMatchObject({ year: 2026, month: 10, titleH: 0.5, dayH: 0.3, cw: 1, top: 0.8 });
  expect(monthLayout({ title: false }, 7, 5)).toMatchObject({ titleH: 0, top: 0.3 });
});

test('weeks show one to fourteen days, this week unless told otherwise', () => {
  const week = (start?: string, end?: string) => {
    const layout = weekLayout({ start, end }, 7, 3);
    return [layout.start, layout.n];
  };
  // Without a start the week begins on the Sunday before the Monday of the clock.
  expect(week()).toEqual(['2026-11-29', 7]);
  expect(week('2026-03-02', '2026-03-01')).toEqual(['2026-03-02', 1]);
  expect(week('2026-03-02', '2026-03-22')).toEqual(['2026-03-02', 14]);
});

test('a day has at least one hour', () => {
  expect(dayViewLayout({ hourFrom: 23, hourTo: 10 }, 4, 6)).toMatchObject({ date: '2026-11-30', from: 23, to: 24 });
});
