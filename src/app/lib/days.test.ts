/*
 * Checks the calendar helpers at their edges: leap days, clock changes, rollover and midnight.
 * Time zone and clock are faked for each test and restored afterwards, so that no test depends on
 * where or when it runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addDays, dayNumber, dayOf, dayParts, dayStart, daysBetween, isDay, localDay, todayIso } from './days.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test('days are added and counted over months, leap years and the change to summer time', () => {
  vi.stubEnv('TZ', 'America/New_York');
  expect(addDays('2028-02-28', 2)).toBe('2028-03-01');
  // New York's clocks change on 8 March 2026, so one of these days has only 23 hours.
  expect(addDays('2026-03-07', 2)).toBe('2026-03-09');
  expect(daysBetween('2026-03-01', '2026-04-01')).toBe(31);
  expect(dayParts('2026-11-30')).toEqual({ year: 2026, month: 10, date: 30, weekday: 1 });
  // Month 12 rolls over to January 2027, and date 0 is the day before its first.
  expect(dayOf(2026, 12, 0)).toBe('2026-12-31');
  // Year 26 must not turn into 1926, as it would with the Date constructor.
  expect(dayOf(26, 0)).toBe('0026-01-01');
});

test('a text is a day only when the calendar has it', () => {
  const days = ['2026-02-28', '2026-02-29', '2026-2-8', '2026-02-28T10:00', '', undefined];
  expect(days.map(isDay)).toEqual([true, false, false, false, false, false]);
  expect(dayNumber('1970-01-02T10:00')).toBe(1);
  expect(dayNumber('soon')).toBeNaN();
});

test.each(['America/New_York', 'Pacific/Auckland', 'America/Santiago'])('a day in %s begins on that day', place => {
  vi.stubEnv('TZ', place);
  // In Santiago the clocks go from midnight to one.
  for (const day of ['2026-09-06', '2026-12-31']) expect(localDay(dayStart(day))).toBe(day);
});

test('today changes at local midnight, both ways', () => {
  vi.stubEnv('TZ', 'America/New_York');
  // The second moment is exactly when the remembered day runs out; the third lies before that day
  // began, as when a clock is set back.
  const seen = [
    [2026, 6, 4, 23, 59],
    [2026, 6, 5, 0, 0],
    [2026, 6, 4, 12, 0],
  ].map(([year, month, date, hours, minutes]) => {
    vi.setSystemTime(new Date(year!, month!, date, hours, minutes));
    return todayIso();
  });
  expect(seen).toEqual(['2026-07-04', '2026-07-05', '2026-07-04']);
});
