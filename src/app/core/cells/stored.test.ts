import { expect, test } from 'vitest';
import type { DataField } from '../types/index.ts';
import { dataFieldValue, shownData } from './stored.ts';

test.each<[type: DataField['type'], value: string, format: string | undefined, shown: string]>([
  ['currency', '1234.5', '$#,##0.00', '$1,234.50'],
  ['number', '0.13', '0%', '13%'],
  ['number', '1200', '#,##0.00 "€"', '1,200.00 €'],
  ['date', '2024-03-05', 'dd.mm.yyyy', '05.03.2024'],
  ['currency', '1.234,5 €', '#,##0.00', '1,234.50'],
  ['number', 'n/a', '0%', 'n/a'],
  ['number', '', '0%', ''],
  ['list', 'b', 'a;b', 'b'],
  ['string', 'b', undefined, 'b'],
])('a %s of %j in the format %j reads %j', (type, value, format, shown) =>
  expect(shownData({ key: 'k', label: '', type, value, format })).toBe(shown),
);

test.each([
  ['12,5', 12.5],
  ['1.234,5 €', 1234.5],
  ['EUR -5', -5],
  ['50 km/h', 50],
  ['- 21 °C', -21],
  ['~1,250 kg', 1250],
  ['No.5', 5],
  ['50 m2', 50],
  ['TBD', 0],
  ['1e3', 1000],
  ['2 x 3', '2 x 3'],
])('formulas read the number %j as %j', (value, read) =>
  expect(dataFieldValue({ key: 'k', label: '', type: 'number', value })).toMatchObject({ v: read }),
);
