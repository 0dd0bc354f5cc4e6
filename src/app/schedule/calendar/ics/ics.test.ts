/*
 * Checks how calendar files are read, how repeated dates are worked out, and how events get onto
 * month pages and out again. Most tests build a small file with the helpers event and file and
 * compare what parseIcs gives; the later ones import into a new document in the shared store.
 * Dates without an end depend on today, so the clock stands still on March 10, 2027. The commands
 * and follow modules are imported for what they register.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newDoc } from '../../../core/model/create.ts';
import { store } from '../../../core/store/store.ts';
import { run } from '../../../ui/commands.ts';
import '../commands/exchange.ts';
import '../follow.ts';
import { importCalendarEvents } from './import.ts';
import { parseIcs } from './read.ts';
import { expandRrule } from './recurrence.ts';
import { calendarIcs } from './write.ts';

// Months count from 0, so this is March 10 at noon. The limits and page names expected below are
// reckoned from it.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 2, 10, 12) }));
// Zone, confirm and alert are replaced for the whole process and would otherwise reach into the
// next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.unstubAllGlobals();
});

const event = (...lines: string[]) => ['BEGIN:VEVENT', ...lines, 'END:VEVENT'];
/**
 * The empty last item makes the text end with a line break, as each line of such a file does.
 */
const file = (...lines: string[]) => ['BEGIN:VCALENDAR', ...lines, 'END:VCALENDAR', ''].join('\r\n');
const read = (...lines: string[]) => parseIcs(file(...event(...lines)));

// Days that don't exist are skipped, not shifted: monthly from January 31 goes on with March 31.
// The start counts only if it fits the rule, so weekends from Monday, March 1 begin on March 6. In
// the yearly rule with BYSETPOS the first Monday, January 4, lies before the start and uses up
// none of the COUNT. Rules that can't be followed leave just the start.
test.each([
  ['FREQ=WEEKLY;BYDAY=MO,WE;COUNT=4', '2027-03-01', '03-01 03-03 03-08 03-10'],
  ['FREQ=WEEKLY;INTERVAL=2;UNTIL=20270401T000000Z', '2027-03-03', '03-03 03-17 03-31'],
  ['FREQ=DAILY;BYDAY=SA,SU;COUNT=3', '2027-03-01', '03-06 03-07 03-13'],
  ['FREQ=MONTHLY;COUNT=3', '2027-01-31', '01-31 03-31 05-31'],
  ['FREQ=MONTHLY;BYMONTHDAY=-1;COUNT=3', '2027-01-31', '01-31 02-28 03-31'],
  ['FREQ=MONTHLY;BYDAY=2TU,-1FR;COUNT=4', '2027-03-01', '03-09 03-26 04-13 04-30'],
  ['FREQ=MONTHLY;BYDAY=FR;BYMONTHDAY=13;UNTIL=20271231', '2027-01-01', '08-13'],
  ['FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1;COUNT=3', '2027-01-04', '01-29 02-26 03-31'],
  ['FREQ=YEARLY;BYMONTH=3,1;BYDAY=MO;BYSETPOS=1,-1;COUNT=3', '2027-01-10', '03-29 01-03 03-27'],
  ['FREQ=YEARLY;BYMONTH=11;BYDAY=4TH;COUNT=1', '2027-03-01', '11-25'],
  ['FREQ=WEEKLY;BYMONTH=4;UNTIL=20270412', '2027-03-01', '04-05 04-12'],
  ['FREQ=SECONDLY', '2027-03-01', '03-01'],
  ['nonsense', '2027-03-01', '03-01'],
])('%s from %s', (rule, start, days) => {
  const found = expandRrule(start, rule);
  expect(found.map(day => day.slice(5)).join(' ')).toBe(days);
});

// The limit on the number of days must not cut off the later calls: January 1, 2027 is more than
// 2,500 days after their start. An UNTIL in the rule goes beyond the day asked for.
test('a rule without an end is followed for two years, or to the day that is asked for', () => {
  const last = expandRrule('2025-01-03', 'FREQ=MONTHLY;BYDAY=-1FR');
  expect([last.length, last.at(-1)]).toEqual([24, '2026-12-25']);
  expect(expandRrule('2020-01-01', 'FREQ=DAILY;COUNT=5000')).toHaveLength(1000);
  expect(expandRrule('2020-01-01', 'FREQ=DAILY', '2027-01-01').at(-1)).toBe('2027-01-01');
  expect(expandRrule('2020-01-01', 'FREQ=DAILY;UNTIL=20280101', '2027-01-01').at(-1)).toBe('2028-01-01');
});

test('texts may be folded and hold quoted signs; parts within an event are not its own', () => {
  // The colons and the comma within the quotes belong to the zone's name; the value starts after
  // the closing quote.
  const found = read(
    'DTSTART;TZID="(UTC+01:00) Berlin, Rome":20270305T093000',
    'DTEND;TZID="(UTC+01:00) Berlin, Rome":20270305T100000',
    'SUMMARY;LANGUAGE=en:Plan\\, part 1\\; a\\\\nd',
    '  more',
    'LOCATION:Room 4\\nLeft wing',
    'BEGIN:VALARM',
    'SUMMARY:Alarm',
    'END:VALARM',
  );
  // The escaped backslash before the n stays a backslash, whereas the one in the location becomes
  // a line break. Of the two spaces before "more", the first marks the folded line and the second
  // is text.
  expect(found).toEqual([
    {
      start: '2027-03-05',
      end: '2027-03-05',
      from: '09:30',
      to: '10:00',
      allDay: false,
      subject: 'Plan, part 1; a\\nd more',
      location: 'Room 4\nLeft wing',
    },
  ]);
});

// The end of whole days is the day after the last one, so March 5 gives March 4. Likewise a time
// of 00:00 still ends on the day before, but 01:00 doesn't. An end before the start is replaced by
// the start, and an impossible date gives no event.
test.each([
  [['DTSTART;VALUE=DATE:20270301', 'DTEND;VALUE=DATE:20270302'], '2027-03-01 2027-03-01'],
  [['DTSTART;VALUE=DATE:20270301', 'DTEND;VALUE=DATE:20270305'], '2027-03-01 2027-03-04'],
  [['DTSTART:20270301T200000', 'DTEND:20270302T000000'], '2027-03-01 2027-03-01'],
  [['DTSTART:20270301T200000', 'DTEND:20270302T010000'], '2027-03-01 2027-03-02'],
  [['DTSTART:20270305', 'DTEND:20270301'], '2027-03-05 2027-03-05'],
  [['DTSTART:20270231'], ''],
  [['SUMMARY:No date'], ''],
])('%j lasts from the first to the last day', (lines, days) => {
  expect(
    read(...lines)
      .map(({ start, end }) => `${start} ${end}`)
      .join(),
  ).toBe(days);
});

// Whole days lose one here as well: P3D from March 1 lasts to March 3. A negative length ends
// where it starts.
test.each([
  [['DTSTART:20270301T093000', 'DURATION:PT1H45M'], '2027-03-01 09:30 to 2027-03-01 11:15'],
  [['DTSTART:20270301T230000', 'DURATION:P1DT2H'], '2027-03-01 23:00 to 2027-03-03 01:00'],
  [['DTSTART;VALUE=DATE:20270301', 'DURATION:P3D'], '2027-03-01 undefined to 2027-03-03 undefined'],
  [['DTSTART;VALUE=DATE:20270301', 'DURATION:P1W'], '2027-03-01 undefined to 2027-03-07 undefined'],
  [['DTSTART:20270301T093000', 'DURATION:-PT1H'], '2027-03-01 09:30 to 2027-03-01 09:30'],
])('%j lasts as long as it says', (lines, span) => {
  expect(read(...lines).map(({ start, from, end, to }) => `${start} ${from} to ${end} ${to}`)).toEqual([span]);
});

test('single dates are added, moved, left out and cancelled', () => {
  const series = [
    'UID:1',
    'DTSTART:20270301T090000',
    'RRULE:FREQ=WEEKLY;COUNT=5',
    'EXDATE:20270308T090000',
    'RDATE;VALUE=DATE:20270303',
    'SUMMARY:Team',
  ];
  const text = file(
    ...event(...series),
    ...event('UID:1', 'RECURRENCE-ID:20270315T090000', 'DTSTART:20270316T140000', 'SUMMARY:Team, later'),
    ...event('UID:1', 'RECURRENCE-ID:20270322T090000', 'DTSTART:20270322T090000', 'STATUS:CANCELLED'),
    ...event('UID:2', 'DTSTART:20270315T090000', 'STATUS:CANCELLED'),
  );
  const found = parseIcs(text).map(({ start, from, subject }) => `${start.slice(5)} ${from} ${subject}`);
  // Of March 1, 8, 15, 22 and 29, the 8th is excluded, the 15th moved and the 22nd cancelled. The
  // added 3rd has no time and takes that of the series. The moved date comes last, so the result
  // isn't sorted by day.
  expect(found).toEqual(['03-01 09:00 Team', '03-03 09:00 Team', '03-29 09:00 Team', '03-16 14:00 Team, later']);
});

// Rules and exceptions are matched in the zone in which the start is written, and converted
// afterwards: BYDAY=MO holds for a Monday in UTC that is a Sunday here.
test.each([
  // A Sunday evening in New York, an hour later once the clocks are put forward.
  [
    ['DTSTART:20270308T003000Z', 'DTEND:20270308T013000Z', 'RRULE:FREQ=WEEKLY;BYDAY=MO;COUNT=2'],
    '03-07 19:30-20:30 03-14 20:30-21:30',
  ],
  [
    ['DTSTART:20270308T003000Z', 'RRULE:FREQ=DAILY;COUNT=3', 'EXDATE:20270309T003000Z'],
    '03-07 19:30-19:30 03-09 19:30-19:30',
  ],
  // The last evening ends on a day that is over in New York when it ends in UTC.
  [
    ['DTSTART;TZID=America/New_York:20270301T090000', 'RRULE:FREQ=DAILY;UNTIL=20270303T045959Z'],
    '03-01 09:00-09:00 03-02 09:00-09:00',
  ],
])('in New York %j happens on %s', (lines, times) => {
  vi.stubEnv('TZ', 'America/New_York');
  const found = read(...lines).map(({ start, from, to }) => `${start.slice(5)} ${from}-${to}`);
  expect(found.join(' ')).toBe(times);
});

/**
 * This name isn't one that the platform knows, so its offsets have to come from this block: an
 * hour more from the last Sunday of March, an hour less from the last one of October. For
 * Europe/Berlin the block has another name and the zone must be known without it.
 */
const WINDOWS_ZONE = [
  'BEGIN:VTIMEZONE',
  'TZID:W. Europe Standard Time',
  'BEGIN:STANDARD',
  'DTSTART:16010101T030000',
  'TZOFFSETFROM:+0200',
  'TZOFFSETTO:+0100',
  'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=-1SU;BYMONTH=10',
  'END:STANDARD',
  'BEGIN:DAYLIGHT',
  'DTSTART:16010101T020000',
  'TZOFFSETFROM:+0100',
  'TZOFFSETTO:+0200',
  'RRULE:FREQ=YEARLY;INTERVAL=1;BYDAY=-1SU;BYMONTH=3',
  'END:DAYLIGHT',
  'END:VTIMEZONE',
];

test.each(['Europe/Berlin', 'W. Europe Standard Time'])('times in the zone %s are converted', zone => {
  vi.stubEnv('TZ', 'America/New_York');
  const series = [`DTSTART;TZID=${zone}:20270312T170000`, `DTEND;TZID=${zone}:20270313T010000`];
  const found = parseIcs(file(...WINDOWS_ZONE, ...event(...series, 'RRULE:FREQ=WEEKLY;UNTIL=20270402T215959Z')));
  // The clocks of New York are put forward on March 14, those of Berlin on March 28.
  const times = found.map(({ start, from, end, to }) => `${start.slice(5)} ${from} to ${end.slice(5)} ${to}`);
  // 17:00 in Berlin is 16:00 UTC on March 12, and so 11:00 in New York; a week later New York is
  // an hour ahead of that. By April 2 both have changed and it is 11:00 again. The end after
  // midnight falls on the same day in New York.
  expect(times).toEqual([
    '03-12 11:00 to 03-12 19:00',
    '03-19 12:00 to 03-19 20:00',
    '03-26 12:00 to 03-26 20:00',
    '04-02 11:00 to 04-02 19:00',
  ]);
});

// An appointment has one date, so the first part stops at 23:59 and the second begins at 00:00.
test('a night shift is an appointment on each of its two days', () => {
  store.setDoc(newDoc());
  importCalendarEvents(read('DTSTART:20270305T220000', 'DTEND:20270306T020000', 'SUMMARY:Shift'));
  const parts = Object.values(store.docPage.shapes).flatMap(({ sol }) => sol?.appt ?? []);
  expect(parts.map(({ date, from, to }) => `${date} ${from}-${to}`)).toEqual([
    '2027-03-05 22:00-23:59',
    '2027-03-06 00:00-02:00',
  ]);
});

test('thousands of daily series without an end are followed for a month', () => {
  store.setDoc(newDoc());
  const daily = event('DTSTART:20150305T100000', 'RRULE:FREQ=DAILY', 'SUMMARY:Reminder');
  const notes: string[] = [];
  const events = parseIcs(file(...Array.from({ length: 1000 }, () => daily).flat()), notes);
  // March 10 to April 10 are 22 and 10 days, both ends included. With 100 entries kept a day, 900
  // of each 1000 are left out, on two month pages.
  expect(events).toHaveLength(1000 * 32);
  expect(importCalendarEvents(events, notes)).toBe(2);
  expect(notes.slice(0, 2)).toEqual([
    'There are very many series without an end: they are shown from today to Apr 10, 2027.',
    `Left out: ${900 * 32} entries on days with more than 100.`,
  ]);
});

test('of an ordinary calendar of many years this month and the next ones come first', () => {
  store.setDoc(newDoc());
  const text = file(
    ...event('DTSTART;VALUE=DATE:19800512', 'RRULE:FREQ=YEARLY', 'SUMMARY:Birthday'),
    ...event('DTSTART:20190107T090000', 'RRULE:FREQ=WEEKLY', 'SUMMARY:Team'),
  );
  const notes: string[] = [];
  // April 2026 to March 2029 are 9 + 12 + 12 + 3 months. January 2019 to March 2026, which are
  // left out, are 7 × 12 + 3 = 87.
  expect(importCalendarEvents(parseIcs(text), notes)).toBe(36);
  const names = store.doc.pages.map(({ name }) => name);
  expect([names[0], names.at(-1)]).toEqual(['April 2026', 'March 2029']);
  expect(notes).toEqual(['Left out: 87 earlier months (January 2019 to March 2026).']);
  // All pages come from one step, so a single undo takes them back.
  store.undo();
  expect(store.doc.pages).toHaveLength(1);
});

test('a daily appointment without an end makes no more pages than the user wants', async () => {
  const text = file(...event('DTSTART:20270105T090000', 'RRULE:FREQ=DAILY', 'SUMMARY:Standup'));
  const asked = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', asked);
  vi.stubGlobal('alert', () => undefined);
  // Each run starts from a new document, so pages of an earlier one can't be counted.
  const pagesAfter = async () => {
    store.setDoc(newDoc());
    await run('calImportIcs', text);
    return [store.doc.pages.length, store.docPage.root.length > 0];
  };
  // A refusal must leave the document untouched: one page with nothing on it.
  expect(await pagesAfter()).toEqual([1, false]);
  asked.mockReturnValue(true);
  expect(await pagesAfter()).toEqual([12, true]);
  expect(asked.mock.lastCall![0]).toMatch(/^How many months.*from January 2027 to March 2029/s);
});

test('what is exported comes in again as it was', () => {
  store.setDoc(newDoc());
  const text = file(
    ...event('DTSTART:20270305T093000', 'DTEND:20270305T100000', 'SUMMARY:Call\\; urgent', 'LOCATION:Phone'),
    ...event('DTSTART;VALUE=DATE:20270311', 'DTEND;VALUE=DATE:20270316', 'SUMMARY:Trip'),
  );
  const events = parseIcs(text);
  expect(importCalendarEvents(events)).toBe(1);
  const out = calendarIcs(store.docPage);
  expect(out).toMatch(/^BEGIN:VCALENDAR\r\nVERSION:2.0\r\n.*\r\nDTSTAMP:\d{8}T\d{6}Z\r\n.*\r\nEND:VCALENDAR\r\n$/s);
  // The trip ends on March 15 once read, so the export has to write the 16th again, and escape the
  // semicolon, for both lists to be equal.
  expect(parseIcs(out)).toEqual(events);
});
