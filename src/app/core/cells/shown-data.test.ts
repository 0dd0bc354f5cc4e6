import { afterEach, expect, test } from 'vitest';
import { setRegion } from '../../lib/region.ts';
import type { DataField } from '../types/index.ts';
import { shownData } from './stored.ts';
import { changedData } from './typed-data.ts';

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

test.each(['en-US', 'de-DE', 'sv-SE'])(
  'a date that is changed as it is read in %s stays one, with its time',
  region => {
    setRegion(region);
    const next = ['2027-11-05', '2027-11-05 08:30', '2027-11-05 16:30'].map(value => {
      const field: DataField = { key: 'A', label: 'A', type: 'date', value };
      return changedData(field, shownData(field).replace('2027', '2028'));
    });
    expect(next).toEqual(['2028-11-05', '2028-11-05 08:30', '2028-11-05 16:30']);
  },
);

test.each([
  ['Monday, 2/9/2027 7 PM', '2027-02-09 19:00'],
  ['May 5, 2027', '2027-05-05'],
  ['Room 12/3', 'Room 12/3'],
  ['after May 5', 'after May 5'],
])('"%s" in place of a date is kept as %s', (text, kept) => {
  expect(changedData({ key: 'A', label: 'A', type: 'string', value: '2027-02-08 06:00' }, text)).toBe(kept);
});
