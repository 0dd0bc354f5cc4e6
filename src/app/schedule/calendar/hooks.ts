/*
 * Hooks calendars and their entries into selection, double click, dropping and the shape menu.
 * Importing the module is enough, since its callbacks are registered as it loads. A drop goes from
 * a page point through calendarAt and placeInCalendar to a day, from which makeEntry writes the
 * data that layoutCalendar then arranges. The menu finds its day in the same way but passes it to
 * a dialog and leaves the page alone.
 */
import { presetGeom } from '../../core/catalogue/master.ts';
import { dblClickHooks, dropHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { addDays } from '../../lib/days.ts';
import { menuPlace } from '../menu-place.ts';
import { useSolution } from '../new-shape.ts';
import { endAfter } from './clock.ts';
import { setAppointment, setEvent } from './entry.ts';
import { type CalendarPlace, calendarAt, placeInCalendar } from './grid.ts';
import { layoutCalendar } from './layout.ts';
import { APPOINTMENT_STYLE } from './new-shapes.ts';
import { calKind, ENTRY_BEHAVIOR, entryOf, isAppointment, isEvent, takesEntries } from './record.ts';

/** An event stays selected when the row of it that was dragged is gone. */
store.afterCommit.push((_label, selected) => {
  // The rows are gone from the current page, so the ids selected in the last step are looked up in
  // the page which that step holds.
  const step = store.undoStack.at(-1);
  const before = step?.doc.pages.find(({ id }) => id === step.pageId);
  if (selected.length > 0 || !step || !before) return;
  const events = step.sel.flatMap(id => before.shapes[id]?.sol?.evtOf ?? []);
  if (events.length > 0) store.select(events);
});

const openEntry = (entry: Shape): void =>
  store.openDialog(isAppointment(entry) ? 'calAppointment' : 'calEvent', { id: entry.id });

dblClickHooks.add(shape => {
  if (calKind(shape)) {
    store.select([shape.id]);
    store.openDialog('calendar', { id: shape.id });
    return true;
  }
  // On a further row of an event this is the event itself: the dialog edits that, while the
  // clicked row stays selected.
  const entry = entryOf(store.docPage, shape);
  if (!entry) return undefined;
  store.select([shape.id]);
  openEntry(entry);
  return true;
});

const CALENDARS = new Set(['cal.day', 'cal.week', 'cal.month', 'cal.year', 'cal.thumb']);

/** What dropped shapes become, by master. */
const ENTRIES: Record<string, { name: string; subject: string; days?: number }> = {
  'cal.appointment': { name: 'Appointment', subject: 'Appointment' },
  'cal.allDay': { name: 'All-Day Event', subject: 'Event', days: 0 },
  'cal.multiDay': { name: 'Multi-Day Event', subject: 'Trip', days: 2 },
};

/**
 * Turns a dropped shape into an entry in place, so it has to be a shape of the draft. The default
 * of 09:00 applies where the place has no time: in month and week calendars, and above the hours
 * of a day calendar.
 */
function makeEntry(shape: Shape, calendar: string, { date, from = '09:00' }: CalendarPlace, master: string): void {
  const { name, subject, days } = ENTRIES[master]!;
  shape.name = name;
  shape.beh = { ...shape.beh, ...ENTRY_BEHAVIOR };
  // Compared with undefined because 0 is a valid number here. The last day counts too: 2 days from
  // 2027-03-05 end on 2027-03-07, and 0 gives a single day.
  if (days !== undefined) {
    shape.geom = presetGeom('rect');
    shape.sol = { evt: { cal: calendar, start: date, end: addDays(date, days), subject } };
    setEvent(shape, {});
    return;
  }
  // Copied, or all appointments would share the objects of the constant.
  const { char, para, block } = deepCopy(APPOINTMENT_STYLE);
  shape.style = { ...shape.style, char, para, block };
  shape.sol = { appt: { cal: calendar, date, from, to: endAfter(from, 60), subject } };
  setAppointment(shape, {});
}

dropHooks.add((id, { id: master }) => {
  if (CALENDARS.has(master)) {
    store.execDoc('Calendar', doc => useSolution(doc, 'calendar'));
    store.select([id]);
    store.openDialog('calendar', { id });
    return;
  }
  const { docPage } = store;
  const dropped = Object.hasOwn(ENTRIES, master) ? docPage.shapes[id] : undefined;
  // The shape serves as the point by its own x and y. Off a calendar, or on a blank cell of a
  // month, there is no place and the shape stays as it was dropped.
  const calendar = dropped && calendarAt(docPage, dropped);
  const place = calendar && placeInCalendar(docPage, calendar, dropped);
  if (!place) return;
  store.exec('Place on Calendar', (doc, page) => {
    makeEntry(page.shapes[id]!, calendar.id, place, master);
    layoutCalendar(doc, page, calendar.id);
  });
  // Read again after the step, since openEntry chooses the dialog by the data that makeEntry has
  // just written.
  openEntry(store.docPage.shapes[id]!);
});

/** Asks for a new entry on the day on which the menu was opened. */
function addOnDay(calendar: Shape, dialog: 'calAppointment' | 'calEvent'): void {
  const point = menuPlace();
  const { date, from } = (point && placeInCalendar(store.docPage, calendar, point)) ?? {};
  // The two dialogs name their day differently. Without a known point they get just the calendar.
  const day = date && (dialog === 'calEvent' ? { start: date } : { date });
  store.openDialog(dialog, { cal: calendar.id, ...day, ...(from && { from, to: endAfter(from, 60) }) });
}

shapeMenuHooks.add((shape): MenuItem[] | undefined => {
  const kind = calKind(shape);
  if (kind) {
    return [
      { label: 'Configure...', icon: 'settings', cmd: 'calConfigure' },
      ...(takesEntries(shape)
        ? [
            { label: 'Add Appointment...', icon: 'calendarClock', action: () => addOnDay(shape, 'calAppointment') },
            { label: 'Add Multi-Day Event...', icon: 'calendarRange', action: () => addOnDay(shape, 'calEvent') },
          ]
        : []),
      ...(kind === 'month' ? [{ cmd: 'calMoonPhases', checked: () => Boolean(shape.sol!.cal!.moon) }] : []),
    ];
  }
  const entry = entryOf(store.docPage, shape);
  if (!entry) return undefined;
  const label = isEvent(entry) ? 'Configure Event...' : 'Configure Appointment...';
  return [{ label, icon: 'settings', action: () => openEntry(entry) }];
});
