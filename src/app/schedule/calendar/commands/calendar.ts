/*
 * Registers the commands that insert a calendar, change its settings and switch its moon phases or
 * weekend shading. Without an argument, inserting and configuring open the dialog; with one, they
 * pass it through `configured` and change the document in a single `store.exec`. The two switches
 * hand one flipped flag to `calConfigure`, so they share its checks and its layout. The settings
 * live in the `sol.cal` record of the calendar's shape, and the calendar has to be laid out again
 * after that record changes.
 */
import { withFields } from '../../../core/fields.ts';
import { store } from '../../../core/store/store.ts';
import type { Rect } from '../../../core/types/index.ts';
import type { CalendarRecord } from '../../../generators/business/calendar-layout.ts';
import { isDay, laterDay } from '../../../lib/days.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def, run } from '../../../ui/commands.ts';
import { viewCenter } from '../../../ui/view-area.ts';
import { type Checks, knownFields } from '../../known-fields.ts';
import { currentCalendar } from '../current.ts';
import { layoutCalendar } from '../layout.ts';
import { addCalendar } from '../new-shapes.ts';
import { CAL_NAMES, type CalendarKind, calendarOf, calendarParts, calKind } from '../record.ts';

/**
 * Both ends count. Numbers written as text, fractions and NaN fail, as `Number.isInteger` takes
 * none of them.
 */
const isWithin = (value: unknown, from: number, to: number): value is number =>
  Number.isInteger(value) && (value as number) >= from && (value as number) <= to;

const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';

const FIELDS: Checks<CalendarRecord> = {
  year: value => isWithin(value, 1801, 2299),
  // Months count from 0, so 11 is December.
  month: value => isWithin(value, 0, 11),
  weekStart: value => [0, 1, 6].includes(value as number),
  date: isDay,
  start: isDay,
  end: isDay,
  weekends: isFlag,
  title: isFlag,
  titleText: value => typeof value === 'string',
  moon: isFlag,
  hourFrom: value => isWithin(value, 0, 23),
  // An end of 24 lets the hours run until midnight, while 23 is the last hour at which they can
  // begin.
  hourTo: value => isWithin(value, 1, 24),
};

/** The calendar with those given fields that are sound; an empty title is the usual one. */
function configured(cal: CalendarRecord, arg: Record<string, unknown>): CalendarRecord {
  const next = withFields(cal, knownFields(FIELDS, arg));
  // An end before the start is raised to it: 4 March to 1 March becomes 4 March to 4 March.
  if (next.start && next.end) next.end = laterDay(next.start, next.end);
  // 8 and 18 stand in for missing hours in this comparison and aren't stored. With 12 and 11
  // given, `hourFrom` stays 12 and `hourTo` goes back to what the calendar had before; if it had
  // none, the field is gone again.
  const { hourFrom = 8, hourTo = 18 } = next;
  return hourTo > hourFrom ? next : withFields(next, { hourTo: cal.hourTo });
}

/** A small calendar stands in the middle of the view, and so does a further one beside another; else it fills the page. */
function boxFor(kind: CalendarKind): Rect | undefined {
  const { docPage } = store;
  const around = (w: number, h: number): Rect => {
    const { x, y } = viewCenter();
    return { x: x - w / 2, y: y - h / 2, w, h };
  };
  if (kind === 'thumb') return around(1.8, 1.5);
  const hasOther = calendarParts(docPage).some(id => calKind(docPage.shapes[id]));
  // Without a box, the place is left to `addCalendar`. The size stays an inch below that of the
  // page: on a page 5 wide, the calendar is 4 wide instead of 6.
  return kind === 'day' || !hasOther ? undefined : around(Math.min(6, docPage.w - 1), Math.min(4.5, docPage.h - 1));
}

def('insertCalendar', {
  label: 'Calendar',
  icon: 'calendar',
  tip: 'Insert a day, week, month or year calendar.',
  run: (arg?: unknown) => {
    if (!isRecord(arg)) return store.openDialog('calendar');
    // An unknown kind becomes a month. `Object.hasOwn` keeps out inherited names such as
    // "toString", which `in` would accept.
    const kind = (Object.hasOwn(CAL_NAMES, String(arg.kind)) ? arg.kind : 'month') as CalendarKind;
    // `boxFor` is an argument here and so runs before `addCalendar`: the new calendar doesn't
    // count as the other one that it looks for. The returned id becomes the selection.
    store.exec('Insert Calendar', (doc, page) => [addCalendar(doc, page, kind, configured({}, arg), boxFor(kind)).id]);
  },
});

def('calConfigure', {
  label: 'Configure',
  icon: 'settings',
  tip: 'Dates, first day of the week, weekend shading, title and moon phases of the selected calendar.',
  search: 'calendar',
  enabled: () => currentCalendar() !== undefined,
  run: (arg?: unknown) => {
    const calendar = currentCalendar();
    if (!calendar) return;
    if (!isRecord(arg)) return store.openDialog('calendar', { id: calendar.id });
    store.exec('Configure Calendar', (doc, page) => {
      // The old record is read from the calendar found above, but the new one is written to the
      // shape of the same id on the page that `exec` hands over.
      page.shapes[calendar.id]!.sol!.cal = configured(calendarOf(calendar), arg);
      layoutCalendar(doc, page, calendar.id);
    });
  },
});

def('calMoonPhases', {
  label: 'Moon Phases',
  icon: 'moonPhase',
  tip: 'Show the new, first-quarter, full and last-quarter moons on the selected month calendar.',
  enabled: () => calKind(currentCalendar()) === 'month',
  checked: () => Boolean(currentCalendar()?.sol?.cal?.moon),
  run: () => run('calConfigure', { moon: !currentCalendar()?.sol?.cal?.moon }),
});

/**
 * Weekends are shaded unless the flag is exactly false, so a missing field counts as shaded. That
 * also holds with no calendar at all, which is why `checked` asks for one first.
 */
const shadesWeekends = (): boolean => currentCalendar()?.sol?.cal?.weekends !== false;

def('calWeekends', {
  label: 'Shade Weekends',
  icon: 'calendar',
  tip: 'Shade Saturdays and Sundays on the selected calendar.',
  enabled: () => currentCalendar() !== undefined,
  checked: () => currentCalendar() !== undefined && shadesWeekends(),
  run: () => run('calConfigure', { weekends: !shadesWeekends() }),
});
