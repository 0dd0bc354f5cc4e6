/*
 * Checks how one text becomes a day through readDay, and how a whole column settles its order
 * through readDayColumns before its cells are read. Month names come from the region that
 * setRegion keeps for the whole module, so a test that changes it puts en-US back at its end.
 */
import { expect, test } from 'vitest';
import { dayParts, todayIso } from './days.ts';
import { readDay, readDayColumns } from './read-days.ts';
import { asHeading, monthName, setRegion } from './region.ts';

const thisYear = dayParts(todayIso()).year;

// "mar 5.1.27" fails as it stands, then loses its weekday and is read with dots, day first.
// "5.25.2027" has no 25th month, so the numbers swap to May 25; "13/1/2027" gets no such second
// try, since slashes follow the order asked for.
test.each([
  ['1/5/2027', '2027-01-05'],
  ['Mon 1/5/27', '2027-01-05'],
  ['1/5/2027 8:00 AM', '2027-01-05'],
  ['1/5', `${thisYear}-01-05`],
  ['2027/01/05', '2027-01-05'],
  ['2027-01-05T08:00:00Z', '2027-01-05'],
  ['Jan 5', `${thisYear}-01-05`],
  ['Jan. 5 10:30', `${thisYear}-01-05`],
  ['Tuesday, January 5th, 2027', '2027-01-05'],
  ['Tue Jan 05 2027 08:00:00 GMT+0100 (CET)', '2027-01-05'],
  ['5-Jan-27', '2027-01-05'],
  ['5. Januar 2027', '2027-01-05'],
  ['mar 5.1.27', '2027-01-05'],
  ['5.25.2027', '2027-05-25'],
  ['2/30/2027', undefined],
  ['31.4.2027', undefined],
  ['29.2.2028', '2028-02-29'],
  ['13/1/2027', undefined],
  ['2027-13-05', undefined],
  ['January 2027', undefined],
  ['5 days', undefined],
  ['1/5/2027 or later', undefined],
  ['12.5', `${thisYear}-05-12`],
  ['120', undefined],
  ['', undefined],
])('%s names the day %s', (text, day) => {
  expect(readDay(text)).toBe(day);
});

// One number above 12 settles the order for all slashed cells: the 25 in "Mon 25/1/2027" makes
// "Tue 5/1/2027" January 5. Blank cells don't count as unread, so only "soon" does.
test.each([
  ['month first', ['1/5/2027', '1/25/2027'], ['2027-01-05', '2027-01-25'], 0],
  ['a first number above 12', ['Tue 5/1/2027', 'Mon 25/1/2027'], ['2027-01-05', '2027-01-25'], 0],
  ['dots', ['05.01.2027', '1/5/2027'], ['2027-01-05', '2027-01-05'], 0],
  ['a year first says nothing of the others', ['2027/01/25', '1/5/2027'], ['2027-01-25', '2027-01-05'], 0],
  ['cells without a date', ['soon', ' ', '1/5/2027'], [undefined, undefined, '2027-01-05'], 1],
])('a column of dates: %s', (_, cells, days, unread) => {
  const columns = readDayColumns(cells);
  expect(cells.map(columns.read)).toEqual(days);
  expect(columns.unread).toBe(unread);
});

test('a column that does not tell goes by how people write dates where the user lives', () => {
  const read = (cells: string[], usual: boolean) => cells.map(readDayColumns(cells, usual).read);
  expect(read(['04/01/2027', '12/01/2027'], true)).toEqual(['2027-01-04', '2027-01-12']);
  expect(read(['04/01/2027', '12/01/2027'], false)).toEqual(['2027-04-01', '2027-12-01']);
  // The 25 in second place outweighs the habit of writing days first.
  expect(read(['04/01/2027', '12/25/2027'], true)).toEqual(['2027-04-01', '2027-12-25']);
});

// "févr" loses its accent and is longer than three letters, so it may be the beginning of
// "fevrier"; "Feb" is found by its first three English letters.
test.each([
  ['fr-FR', 'Février', ['5 févr. 2027', '5 fevrier 2027', '5 Feb 2027']],
  ['de-DE', 'Februar', ['5. Februar 2027', '5 Feb 2027', 'February 5, 2027']],
])('months are called as in the region %s, and read as there and in English', (locale, name, texts) => {
  setRegion(locale);
  expect([asHeading(monthName(1)), ...texts.map(text => readDay(text))]).toEqual([
    name,
    ...texts.map(() => '2027-02-05'),
  ]);
  setRegion('en-US');
});
