/*
 * Checks the texts of numbers, fractions, fields, pictures and shape data against tables of inputs
 * and exact results. The tables take in rounding that carries over, signs that must vanish with
 * the last digit, and input that has no text at all.
 */
import { expect, it } from 'vitest';
import { dataValueText, fieldValueText, fractionText, numText, pictureText, toFixedText } from './value-text.ts';

/** 14 March 2024, 15:09:26. */
const PI_DAY = 45365 + (15 * 3600 + 9 * 60 + 26) / 86400;

it.each([
  [1e9, '1.000e+9'],
  [0.00001234, '0.00001234'],
  [0.5, '0.5'],
  [2, '2'],
  [-12.34567, '-12.3457'],
  [-0, '0'],
  [Number.NaN, ''],
])('%d as a number', (value, text) => {
  expect(numText(value)).toBe(text);
});

// The nearest fraction to 1.99 is 2/2, which has to carry into the whole number, and -0.001 has to
// lose its sign along with its fraction.
it.each([
  [1.99, 9, '2'],
  [-0.5, 9, '-1/2'],
  [1.75, 9, '1 3/4'],
  [0, 9, '0'],
  [-0.001, 9, '0'],
  [0.34, 99, '17/50'],
])('%d as a fraction up to %i', (value, limit, text) => {
  expect(fractionText(value, limit)).toBe(text);
});

// 143.8 inches are 11 feet and 11.8 inches; these round to 12, which must become another foot.
it.each<[value: number, unit: number, format: number, drawingUnit: number, text: string]>([
  [63, 65, 10, 65, '5\' 3"'],
  [143.8, 65, 10, 65, '12\' 0"'],
  [-1.26, 65, 13, 65, '-0\' 1.3"'],
  [2, 63, 1, 69, '5.08 cm'],
  [2, 63, 4, 69, '5.1'],
  [0.256, 33, 5, 65, '25.6%'],
  [Math.PI / 2, 81, 3, 65, '90 deg'],
  [Math.PI / 2, 81, 11, 65, '1.5708 rad'],
  [1.75, 65, 16, 65, '1 3/4 in'],
  [PI_DAY, 32, 33, 65, '15:09'],
  [PI_DAY, 40, 0, 65, '3/14/2024'],
  [PI_DAY, 40, 21, 65, 'Thursday, March 14, 2024'],
  [PI_DAY, 40, 212, 65, '3/14/2024 3:09:26 PM'],
  [PI_DAY, 40, 210, 65, 'Mar-24'],
  [1e-310, 32, 0, 65, ''],
])('a field of %d in unit %i by format %i', (value, unit, format, drawingUnit, text) => {
  expect(fieldValueText(value, unit, format, drawingUnit)).toBe(text);
});

// A picture that isn't closed gives null, which differs from an empty text. Unit 32 leaves nothing
// for the u, but the blank before it stays.
it.each<[value: number, unit: number, picture: string, text: string | null]>([
  [1234567.891, 32, '{{#,##0.00}}', '1,234,567.89'],
  [0.5, 65, '{{0.## u}}', '0.50 in'],
  [-0.256, 32, '{{0%}}', '-26%'],
  [-0.001, 32, "{{'$'0.00}}", '$0.00'],
  [3, 32, '{{0 u}}', '3 '],
  [PI_DAY, 40, "{{dddd, d 'd.' MMM yyyy h:mm am/pm x}}", 'Thursday, 14 d. Mar 2024 3:09 PM x'],
  [PI_DAY, 40, '{<204>}', '2024-03-14'],
  [1, 32, '{{0', null],
])('a field of %d in unit %i by picture %s', (value, unit, picture, text) => {
  expect(pictureText(value, unit, picture)).toBe(text);
});

it.each<[value: number, unit: number, type: number, text: string]>([
  [45365, 40, 5, '3/14/2024'],
  [PI_DAY, 32, 5, '3/14/2024 3:09 PM'],
  [1, 32, 3, 'TRUE'],
  [9.5, 111, 0, '9.50'],
  [63, 67, 2, '5\' 3"'],
  [2, 70, 2, '50.8 mm'],
  [0.1, 32, 2, '0.1'],
])('shape data of %d in unit %i and of type %i', (value, unit, type, text) => {
  expect(dataValueText(value, unit, type)).toBe(text);
});

it('never writes a negative zero', () => {
  expect(toFixedText(-0.001, 2)).toBe('0.00');
  // Minus one half rounds away from zero, so its sign stays.
  expect(toFixedText(-0.5, 0)).toBe('-1');
});
