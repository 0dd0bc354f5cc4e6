/*
 * Checks how typed text becomes a number under a region, and which spelling a workbook gets.
 */
import { expect, test } from 'vitest';
import { typedData } from '../core/cells/typed-data.ts';
import { setRegion } from '../lib/region.ts';
import { dataNumber, workbookNumber } from './fields.ts';

test('a price typed with points between its thousands counts as that', () => {
  setRegion('de-DE');
  const number = (type: 'number' | 'currency', text: string) => dataNumber(typedData({ type }, text));
  expect(number('currency', '1.250 €')).toBe(1250);
  expect(number('currency', '1.250')).toBe(1250);
  expect(number('number', '€ 1.234.567')).toBe(1234567);
  expect(number('currency', '99,90 €')).toBe(99.9);
  expect(number('currency', '12.50')).toBe(12.5);
  // Three digits behind a point are thousands in a German price, but decimals in a plain number.
  expect(number('number', '1.250')).toBe(1.25);
  setRegion('en-US');
  expect(number('currency', '$1.250')).toBe(1.25);
});

// Runs under en-US, which the test above sets last: "1,250" is 1250 there, not 1.25.
test.each([
  ['7,50', '7.50'],
  ['1.10', '1.10'],
  ['1,250', '1250'],
  ['1.234,5', '1234.5'],
  ['$7,50', '$7,50'],
  ['1,2,3', '1,2,3'],
  ['', ''],
])('a workbook has %j as %j', (text, expected) => expect(workbookNumber(text)).toBe(expected));
