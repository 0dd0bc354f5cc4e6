import { expect, test } from 'vitest';
import { datesIn } from './region.ts';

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
