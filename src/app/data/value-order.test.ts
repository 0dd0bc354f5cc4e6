/*
 * Checks, case by case, how the values of a column are sorted and when two texts count as the same
 * value.
 */
import { expect, test } from 'vitest';
import { atOnce } from '../lib/pieces.ts';
import { isSameValue, orderOf } from './value-order.ts';

// Blanks come first, so an expected text that begins with a space stands for one blank value.
test.each([
  ['numbers', ['10', '1.25', '-3', '', '1,5'], ' -3 1.25 1,5 10'],
  ['prices', ['7.50', '1.5', '12', '1.25'], '1.25 1.5 7.50 12'],
  ['dates', ['2/1/2027', '', '12/31/2026', '2027-01-05'], ' 12/31/2026 2027-01-05 2/1/2027'],
  ['dates that begin with the day', ['25/1/2027', '3/2/2027', '4/1/2027'], '4/1/2027 25/1/2027 3/2/2027'],
  ['lengths', ['3,000 ft', '10 ft', '', '2.5 ft'], ' 2.5 ft 10 ft 3,000 ft'],
  ['times', ['2 days', '1 week', '12 h'], '12 h 2 days 1 week'],
  ['different amounts', ['10 m', '9 kg', '1,000 m'], '1,000 m 9 kg 10 m'],
  ['texts', ['Room 10', 'room 9', '7'], '7 room 9 Room 10'],
  ['rooms', ['1.10', '', '1.9', '0.2', '1.1'], ' 0.2 1.1 1.9 1.10'],
])('a column of %s is in their order', (_, texts, expected) => {
  // Places are sorted instead of texts, because the comparer that orderOf ends with takes indexes
  // into the column.
  const places = [...texts.keys()].sort(atOnce(orderOf(texts)));
  expect(places.map(at => texts[at]).join(' ')).toBe(expected);
});

// "Port 1/2" names no year and is no number, so both sides compare as NaN, which never equals
// itself.
test.each([
  ['3/4/2027', '2027-03-04', true],
  ['1,250', '1250', true],
  ['007', '7', false],
  ['Port 1/2', 'Gate 1/2', false],
  ['Main Deck 3', 'Lower Deck 3', false],
])('whether %j is the same as %j: %j', (a, b, same) => expect(isSameValue(a, b)).toBe(same));
