/*
 * Registers the commands that add appointments and multi-day events to a calendar and change them
 * later. The two that add need a calendar and open a dialog when they get no argument; given one,
 * they check and order its dates and times before anything is stored. Changes to an entry are
 * filtered here and then left to `setAppointment` or `setEvent`. After adding or changing an
 * entry, the calendar is laid out in the same `store.exec`, so both are undone together.
 */
import { store } from '../../../core/store/store.ts';
import { earlierDay, isDay, laterDay } from '../../../lib/days.ts';
import { isRecord } from '../../../lib/untrusted.ts';
import { def } from '../../../ui/commands.ts';
import { clockMinutes, clockText, endAfter, endWithinDay, isClockTime } from '../clock.ts';
import { currentCalendar, neededCalendar } from '../current.ts';
import { setAppointment, setEvent } from '../entry.ts';
import { layoutCalendar } from '../layout.ts';
import { addAppt, addEvt } from '../new-shapes.ts';
import { calendarIdOf, isAppointment, isEvent } from '../record.ts';

/**
 * Only a missing or non-text subject gets the fallback; an empty one stays empty.
 */
const words = (text: unknown, otherwise: string): string => (typeof text === 'string' ? text : otherwise);

/**
 * Gives an object to spread, so that an entry without a place has no `location` key at all.
 */
const placeOf = (location: unknown) => (typeof location === 'string' && location ? { location } : {});

/**
 * Brings "9:00" to "09:00". Times are compared as text below, where "9:00" would come after
 * "10:00".
 */
const asClock = (time: string): string => clockText(clockMinutes(time));

def('calAddAppointment', {
  label: 'Appointment',
  icon: 'calendarClock',
  tip: 'Add an appointment to the calendar.',
  search: 'calendar meeting',
  enabled: () => currentCalendar() !== undefined,
  run: (arg?: unknown) => {
    const calendar = neededCalendar();
    if (!calendar) return;
    if (!isRecord(arg)) return store.openDialog('calAppointment', { cal: calendar.id });
    const { date, from: start = '09:00', to: end, subject, location } = arg;
    // The end may be missing, but one that is given and isn't a time stops the command.
    if (!isDay(date) || !isClockTime(start) || !(end === undefined || isClockTime(end))) return;
    const from = asClock(start);
    // Without an end, the start stands in for it; as that isn't later than itself, the next line
    // makes it an hour.
    const until = endWithinDay(from, asClock(end ?? start));
    // From 20:00, an end of 00:00 has become 23:59 and is kept. From 09:00, an end of 08:00 is too
    // early and gives way to 10:00.
    const to = until > from ? until : endAfter(from, 60);
    const appointment = { cal: calendar.id, date, from, to, subject: words(subject, 'Appointment') };
    store.exec('Add Appointment', (doc, page) => {
      const { id } = addAppt(doc, page, { ...appointment, ...placeOf(location) });
      layoutCalendar(doc, page, calendar.id);
      return [id];
    });
  },
});

def('calAddEvent', {
  label: 'Multi-Day Event',
  icon: 'calendarRange',
  tip: 'Add an event that spans several days.',
  search: 'calendar',
  enabled: () => currentCalendar() !== undefined,
  run: (arg?: unknown) => {
    const calendar = neededCalendar();
    if (!calendar) return;
    if (!isRecord(arg)) return store.openDialog('calEvent', { cal: calendar.id });
    const { start, end, subject, location } = arg;
    if (!isDay(start) || !isDay(end)) return;
    // Days given in the wrong order are swapped rather than refused.
    const days = { start: earlierDay(start, end), end: laterDay(start, end) };
    store.exec('Add Event', (doc, page) => {
      const event = { cal: calendar.id, ...days, subject: words(subject, 'Event'), ...placeOf(location) };
      const { id } = addEvt(doc, page, event);
      layoutCalendar(doc, page, calendar.id);
      return [id];
    });
  },
});

/** The fields of an entry that a command may give. */
const FIELDS = ['date', 'from', 'to', 'start', 'end', 'subject', 'location'];

/**
 * Picks the listed fields that hold text. Others, such as `cal`, are dropped, so an entry can't be
 * moved to another calendar this way.
 */
const fieldsOf = (arg: Record<string, unknown>) =>
  Object.fromEntries(FIELDS.flatMap(key => (typeof arg[key] === 'string' ? [[key, arg[key]]] : [])));

def('calItemSet', {
  label: 'Configure',
  icon: 'settings',
  needs: 'argument',
  run: (arg?: unknown) => {
    if (!isRecord(arg) || typeof arg.id !== 'string') return;
    const { id, appt, evt } = arg;
    const entry = store.docPage.shapes[id];
    // The change has to match the kind of the entry: `evt` given for an appointment does nothing.
    const change = isAppointment(entry) && isRecord(appt) ? appt : isEvent(entry) && isRecord(evt) ? evt : undefined;
    if (!entry || !change) return;
    const [label, set] = isAppointment(entry)
      ? (['Configure Appointment', setAppointment] as const)
      : (['Configure Event', setEvent] as const);
    store.exec(label, (doc, page) => {
      const calendar = calendarIdOf(entry);
      // Layout follows only when the setter reports success and the entry belongs to a calendar.
      if (set(page.shapes[id]!, fieldsOf(change)) && calendar) layoutCalendar(doc, page, calendar);
      return [id];
    });
  },
});
