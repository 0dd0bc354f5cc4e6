/*
 * Checks the date arithmetic of the Gantt chart: reading and writing durations and dates, counting
 * work days with weekends and holidays, and the units and labels of the timescale. Most cases lie
 * around January 2027, where the 4th is a Monday. Work day functions are also compared with a
 * plain walk through the calendar.
 */
import { expect, test } from 'vitest';
import { fmtDate, parseDate } from './date-text.ts';
import type { DateFormat, GanttOptions } from './definition.ts';
import { durDays, fmtDur, parseDur } from './duration.ts';
import { defaultOpts } from './new-chart.ts';
import { nextUnit, prevUnit, timescaleLabel, unitStart } from './timescale.ts';
import { countWorkDays, ganttDn, ganttIso, hoursPerDay, nextWorkDay, prevWorkDay, workDaysEnd } from './work-days.ts';

const opts = (more: Partial<GanttOptions> = {}): GanttOptions => ({ ...defaultOpts('2027-01-04'), ...more });

// A bare number takes the unit of the chart. A week counts 5 days, a month 20 and a year 260; 12
// hours are one and a half days of 8 hours and become 2. Too long a duration is cut to 20000,
// while a negative one or trailing words give null.
test.each([
  ['3', 'd', 3],
  ['2w', 'd', 10],
  ['1.5h', 'd', 1],
  ['1,5 Wochen', 'd', 8],
  ['12 hours', 'd', 2],
  ['0', 'd', 0],
  ['e3d', 'd', 3],
  ['3 ed', 'd', 3],
  ['2m', 'd', 40],
  ['90 min', 'd', 1],
  ['1y', 'd', 260],
  ['2', 'w', 10],
  ['16', 'h', 2],
  ['99999', 'd', 20000],
  ['-1d', 'd', null],
  ['3 days later', 'd', null],
  ['', 'd', null],
] as const)('the duration "%s" in a chart of "%s" is %s days', (text, durFmt, days) => {
  expect(parseDur(opts({ durFmt }), text)).toBe(days);
});

// The format decides which part is the month, whatever the separator. An ISO day past the end of
// its month runs on into the next: February 30 is March 2.
test.each([
  ['1/5/2027', 'mdy', '2027-01-05'],
  ['1/5/27', 'dmy', '2027-05-01'],
  ['13/1', 'mdy', null],
  ['05.01.2027', 'mdy', '2027-01-05'],
  ['Tue Jan 5 2027', 'mdy', '2027-01-05'],
  ['5 Jan 2027', 'mdy', '2027-01-05'],
  ['2027-02-30', 'mdy', '2027-03-02'],
  ['soon', 'mdy', null],
] as const)('the date "%s" in a chart of "%s" is %s', (text, dateFmt, day) => {
  const found = parseDate({ dateFmt }, text);
  // Null passes through unchanged, so that unreadable texts can be compared too.
  expect(found && ganttIso(found)).toBe(day);
});

test('durations count work days, elapsed ones all days', () => {
  // Friday to Monday: two work days, but four elapsed ones.
  const friToMon = { start: '2027-01-08', finish: '2027-01-11' };
  expect(durDays(opts(), friToMon)).toBe(2);
  expect(durDays(opts({ durFmt: 'ed' }), friToMon)).toBe(4);
  // Monday to Tuesday of the next week is 7 work days, and 7 / 5 = 1.4.
  expect(fmtDur(opts({ durFmt: 'w' }), { start: '2027-01-04', finish: '2027-01-12' })).toBe('1.4w');
  expect(fmtDur(opts({ durFmt: 'h' }), { ...friToMon, ms: true })).toBe('0h');
  expect(
    [
      [9, 17],
      [8, 17],
      [6, 18],
    ].map(([hourFrom, hourTo]) => hoursPerDay({ hourFrom: hourFrom!, hourTo: hourTo! })),
  ).toEqual([8, 8, 11]);
});

test.each([
  ['Monday to Friday', [1, 2, 3, 4, 5]],
  ['weekends', [0, 6]],
  ['one day', [3]],
  ['every day', []],
])('work days are counted as a calendar shows them: %s', (_, workDays) => {
  const week = { workDays };
  // Day 0 is 1 January 1970, and 864e5 is the milliseconds of a day. UTC keeps the local time zone
  // out of the weekday.
  const isWork = (day: number) => workDays.length === 0 || workDays.includes(new Date(day * 864e5).getUTCDay());
  // Runs through both sides of day 0, as negative day numbers must work as well.
  for (let day = -20; day < 20; day++) {
    let next = day;
    while (!isWork(next)) next++;
    let previous = day;
    while (!isWork(previous)) previous--;
    expect([nextWorkDay(week, day), prevWorkDay(week, day)]).toEqual([next, previous]);
    const end = workDaysEnd(week, day, 9);
    // Counting has to undo workDaysEnd, even when the first day is a day off.
    expect(countWorkDays(week, day, end)).toBe(9);
    expect(isWork(end)).toBe(true);
  }
});

test('units of the timescale begin where a calendar has them', () => {
  const at = (day: string) => ganttDn(day);
  const starts = (['weeks', 'months', 'quarters', 'years'] as const).map(unit =>
    ganttIso(unitStart(at('2027-11-17'), unit, 0)),
  );
  expect(starts).toEqual(['2027-11-14', '2027-11-01', '2027-10-01', '2027-01-01']);
  // A quarter is added as three months from the given day, without going to the start of a
  // calendar quarter.
  expect(ganttIso(nextUnit(at('2027-11-01'), 'quarters'))).toBe('2028-02-01');
  expect(ganttIso(prevUnit(at('2027-01-01'), 'quarters', 0))).toBe('2026-10-01');
  const label = (unit: 'weeks' | 'days' | 'quarters', isMajor: boolean, width: number, dateFmt: DateFormat = 'mdy') =>
    timescaleLabel(at('2027-01-05'), unit, isMajor, { major: 'weeks', dateFmt }, width);
  expect([
    label('weeks', true, 2),
    label('weeks', true, 0.1),
    label('days', false, 0.25),
    label('quarters', true, 0.5),
  ]).toEqual(['Jan 5, 2027', '1/5', 'T', 'Q1 2027']);
  expect([label('weeks', true, 2, 'dmy'), label('weeks', false, 0.4, 'dmy')]).toEqual(['5 Jan 2027', '5/1']);
});

test('dates are written in the form of the chart', () => {
  const texts = (['mdy', 'dmy', 'ymd', 'mmmd'] as const).map(dateFmt => fmtDate({ dateFmt }, '2027-01-05'));
  expect(texts).toEqual(['1/5/2027', '5/1/2027', '2027-01-05', 'Jan 5, 2027']);
});

test('nobody works on holidays, wherever they lie in the week', () => {
  // The 28th is a Sunday and May 1 a Saturday: holidays on days off must not be subtracted twice.
  // From Wednesday the 24th, the third work day is therefore Tuesday the 30th.
  const easter = opts({ holidays: ['2027-03-26', '2027-03-28', '2027-03-29', '2027-05-01'] });
  const day = ganttDn('2027-03-24');
  const ends = [1, 2, 3, 4, 24].map(days => ganttIso(workDaysEnd(easter, day, days)));
  expect(ends).toEqual(['2027-03-24', '2027-03-25', '2027-03-30', '2027-03-31', '2027-04-28']);
  expect([1, 2, 3, 4, 24].map((_, i) => countWorkDays(easter, day, ganttDn(ends[i]!)))).toEqual([1, 2, 3, 4, 24]);
  const good = ganttDn('2027-03-26');
  expect([nextWorkDay, prevWorkDay].map(near => ganttIso(near(easter, good)))).toEqual(['2027-03-30', '2027-03-25']);
});
