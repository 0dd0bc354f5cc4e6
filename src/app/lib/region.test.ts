/*
 * Checks what a locale decides: the order of dates, the start of weeks, number signs, units and
 * paper, and how typed days are read back. datesIn takes its locale directly, while the other
 * functions ask the region set last, so tests that set one return to en-US.
 */
import { expect, test } from 'vitest';
import { typedDay } from './read-days.ts';
import {
  datesIn,
  dayFirstSign,
  dayText,
  longNumberText,
  numberText,
  setRegion,
  usualPaper,
  usualUnits,
} from './region.ts';

// Order and dayFirst are found separately: Swedish dates begin with the year, but without one the
// day comes before the month.
test.each([
  ['en-US', 'mdy', false, 0],
  ['en-GB', 'dmy', true, 1],
  ['de-DE', 'dmy', true, 1],
  ['ja-JP', 'ymd', false, 0],
  ['sv-SE', 'ymd', true, 1],
  ['ar-EG', 'dmy', true, 6],
] as const)('dates and weeks in %s', (locale, order, dayFirst, firstWeekday) => {
  expect(datesIn(locale)).toEqual({ order, dayFirst, firstWeekday });
});

test('weeks begin as people are used to, also where the web engine does not know', () => {
  const own = Object.getOwnPropertyDescriptors(Intl.Locale.prototype);
  // With both hidden, datesIn must fall back to its own list of regions; "de" is first completed
  // to DE, which is in neither list and so begins on Monday.
  for (const key of ['getWeekInfo', 'weekInfo'])
    Object.defineProperty(Intl.Locale.prototype, key, { value: undefined, configurable: true });
  const found = ['en-US', 'en-GB', 'de', 'ar-EG'].map(locale => datesIn(locale).firstWeekday);
  // Restoring the old descriptors wouldn't remove a key that the engine never had, so both are
  // deleted first.
  for (const key of ['getWeekInfo', 'weekInfo']) Reflect.deleteProperty(Intl.Locale.prototype, key);
  Object.defineProperties(Intl.Locale.prototype, own);
  // Compared only after the prototype is whole again, so that a failure here leaves nothing
  // changed.
  expect(found).toEqual([0, 1, 1, 6]);
});

// Eight digits follow the order of the region: "20270208" splits into 20, 27 and 0208, and is put
// together again as 2027-02-08 where years come first.
test.each([
  ['en-US', ['1.5', '1,234.50', '02/08/2027', '8/2'], ['02082027', '2/8', '2027-02-08', '2/8/27'], 'us Letter'],
  ['de-DE', ['1,5', '1.234,50', '08.02.2027', '8.2'], ['08022027', '8.2.', '2027-02-08', '8/2/27'], 'metric A4'],
  ['sv-SE', ['1,5', '1\u00a0234,50', '2027-02-08', '8/2'], ['20270208', '8/2', '2027-02-08'], 'metric A4'],
  ['en-CA', ['1.5', '1,234.50', '2027-02-08', '8/2'], ['20270208', '2/8', '2027-02-08'], 'metric Letter'],
] as const)('what is written and read in %s', (locale, written, typed, units) => {
  setRegion(locale);
  // Joining 8 and 2 gives "8.2" in German; where the full date doesn't begin with its day, the
  // sign is a slash and not the hyphen of "2027-02-08".
  const texts = [numberText(1.5, 3), longNumberText(1234.5, 2), dayText('2027-02-08'), [8, 2].join(dayFirstSign())];
  expect(texts).toEqual(written);
  expect(typed.map(text => typedDay(text, 2027))).toEqual(typed.map(() => '2027-02-08'));
  expect(`${usualUnits()} ${usualPaper(usualUnits())}`).toBe(units);
  setRegion('en-US');
});

test('a region that nobody knows changes nothing', () => {
  setRegion('de-DE');
  // The locale can't be parsed, and setRegion catches that before anything is replaced, so the
  // German comma remains.
  setRegion('not a region');
  setRegion('');
  expect(numberText(1.5, 1)).toBe('1,5');
  setRegion('en-US');
});
