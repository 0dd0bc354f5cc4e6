/*
 * Runs each typed text through withPoints with the grouping sign given, so the results don't
 * depend on the region of the machine.
 */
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
])('"%s" means %s, or %s in regions that group digits otherwise', (typed, english, other) => {
  expect([withPoints(typed, ','), withPoints(typed, '.')]).toEqual([english, other]);
});

// The blank in "5 1/2" lacks three digits after it, and the slash keeps "2 500/1000" a whole
// number with a fraction.
test('thousands apart by blanks are one number only where people write them so', () => {
  const typed = ['12 500,5 mm', '1 234 567', '5 1/2', '2 500/1000', '12 50'];
  expect(typed.map(text => withPoints(text, '\u202f'))).toEqual([
    '12500.5 mm',
    '1234567',
    '5 1/2',
    '2 500/1000',
    '12 50',
  ]);
  expect(withPoints('12 500', ',')).toBe('12 500');
});
