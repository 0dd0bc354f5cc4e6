import { afterEach, expect, test } from 'vitest';
import { setRegion } from '../../lib/region.ts';
import type { DataField } from '../types/index.ts';
import { shownData } from './stored.ts';

afterEach(() => setRegion('en-US'));

test.each<[type: DataField['type'], value: string, format: string | undefined, american: string, german: string]>([
  ['number', '1412.5', '#,##0.00 "€"', '1,412.50 €', '1.412,50 €'],
  ['number', '32.5', undefined, '32.5', '32,5'],
  ['number', '1.2.3', undefined, '1.2.3', '1.2.3'],
  ['string', '32.5', undefined, '32.5', '32.5'],
  ['date', '2027-01-05', 'dd.mm.yyyy', '05.01.2027', '05.01.2027'],
  ['string', '2027-01-05', 'dd.mm.yyyy', '05.01.2027', '05.01.2027'],
  ['date', '2027-01-05', undefined, '1/5/2027', '5.1.2027'],
  ['string', '2027-01-05', undefined, '1/5/2027', '5.1.2027'],
  ['string', '2027-01-05 08:30', undefined, '1/5/2027 8:30 AM', '5.1.2027 8:30'],
  ['string', '2027-01-05-B', undefined, '2027-01-05-B', '2027-01-05-B'],
  ['string', '2027-13-05', undefined, '2027-13-05', '2027-13-05'],
  ['date', '2027-01-05', 'Short Date', '1/5/2027', '5.1.2027'],
])('a %s %s in the format %s', (type, value, format, ...shown) => {
  const field: DataField = { key: 'A', label: 'A', type, value, ...(format && { format }) };
  const texts = ['en-US', 'de-DE'].map(region => {
    setRegion(region);
    return shownData(field);
  });
  expect(texts).toEqual(shown);
});
