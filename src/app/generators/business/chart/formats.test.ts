/*
 * Pins down how numbers read, with a format and without one, and which ticks an axis gets: the
 * range is made from the extremes first, then the ticks, then their labels.
 */
import { expect, test } from 'vitest';
import { fmtNumber } from './number-format.ts';
import { axisRange, axisTicks, tickLabel } from './value-axis.ts';

test.each([
  [2.5, '', '2.5'],
  [1 / 3, '', '0.33'],
  [0.0042, '', '0.0042'],
  [1500, '', '1.5k'],
  [-2000, '', '-2k'],
  [-1234.5, '$#,##0.00', '-$1,234.50'],
  [0.256, '0.0%', '25.6%'],
  [1234, '#,##0', '1,234'],
  [-0.2, '0', '0'],
])('%d in the format "%s" reads %s', (value, format, text) => {
  expect(fmtNumber(value, format)).toBe(text);
});

// Ranges widen to whole steps and take in 0: 2 to 7 becomes 0 to 8 in steps of 2. Equal extremes
// at 0 still get an axis, up to 1.
test.each([
  [0, 37, ['0', '10', '20', '30', '40']],
  [2, 7, ['0', '2', '4', '6', '8']],
  [0, 9, ['0', '2.5', '5', '7.5', '10']],
  [0.001, 0.004, ['0', '0.001', '0.002', '0.003', '0.004']],
  [0, 5000, ['0', '2k', '4k', '6k']],
  [-30, 45, ['-40', '-20', '0', '20', '40', '60']],
  [0, 0, ['0', '0.25', '0.5', '0.75', '1']],
])('an axis for values from %d to %d', (lo, hi, labels) => {
  expect(axisTicks(axisRange(lo, hi)).map(value => tickLabel(value))).toEqual(labels);
});

test('an axis for enormous values has a handful of ticks', () => {
  expect(axisTicks(axisRange(-1e300, 1e300)).length).toBeLessThan(10);
});
