import { expect, test } from 'vitest';
import { withPoints } from './typed-number.ts';

test.each([
  ['2,54 cm + 0,125', '2.54 cm + 0.125', '2.54 cm + 0.125'],
  ['1,500', '1500', '1.500'],
  ['0,500', '0.500', '0.500'],
  ['1,234,567', '1234567', '1234567'],
  ['1,234.5 mm', '1234.5 mm', '1234.5 mm'],
  ['1.234,5 mm', '1234.5 mm', '1234.5 mm'],
  ['1.5', '1.5', '1.5'],
  ['1,2,3', '1.2,3', '1.2,3'],
])('"%s" means %s, or %s in languages that group digits otherwise', (typed, english, other) => {
  expect([withPoints(typed, true), withPoints(typed, false)]).toEqual([english, other]);
});
