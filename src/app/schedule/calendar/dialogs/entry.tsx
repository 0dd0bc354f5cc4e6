/*
 * Shows the dialogs for one appointment and for one event, each used both for new and for existing
 * entries. The starting values come from the stored record if the id has one, otherwise from the
 * given values and defaults such as the first day of the calendar. Edits stay in local state until
 * OK checks the order of start and end. Then an add command gets the new record, or `calItemSet`
 * gets the id with the changed one.
 */
import { useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import { addDays, todayIso } from '../../../lib/days.ts';
import { run } from '../../../ui/commands.ts';
import { DateField } from '../../../ui/date-field.tsx';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { TextField } from '../../../ui/fields.tsx';
import { FormRow } from '../../../ui/form-controls.tsx';
import { endWithinDay } from '../clock.ts';
import { calendarDates } from '../grid.ts';
import { type Appointment, type CalendarEvent, calendarOf, calKind } from '../record.ts';
import { TimeField } from './time-field.tsx';

/** The day that a new entry of a calendar gets: its first one. */
function firstCalendarDate(id: string | undefined): string {
  const calendar = store.docPage.shapes[id ?? ''];
  const kind = calKind(calendar);
  // A new entry can be asked for without a calendar, and then today is the best day there is.
  if (!calendar || !kind) return todayIso();
  return calendarDates(calendarOf(calendar), kind, calendar.w, calendar.h)[0] ?? todayIso();
}

/** An existing entry by its id; without it a new one of the calendar `cal`, with the other values. */
type Props<T> = Partial<T> & { id?: string };

/** What both kinds of entries have. */
function Words({
  entry,
  onChange,
}: {
  /**
   * Names only the fields that appointments and events share, so either record can be passed in as
   * it is.
   */
  entry: { subject: string; location?: string };
  onChange: (change: { subject?: string; location?: string }) => void;
}) {
  return (
    <>
      <FormRow label="Subject">
        <TextField value={entry.subject} onChange={subject => onChange({ subject })} autofocus testid="entry-subject" />
      </FormRow>
      <FormRow label="Location">
        <TextField value={entry.location ?? ''} onChange={location => onChange({ location })} testid="entry-location" />
      </FormRow>
    </>
  );
}

/** Tells why a dialog stays open. */
function refuse(why: string): false {
  store.showToast(why, 'error');
  // The dialog takes false from its OK handler as a sign to stay open.
  return false;
}

/**
 * `cal` is taken out of the given values because it serves only to find the first day; the new
 * record built here doesn't carry it.
 */
function ConfigureAppointment({ id, cal, ...given }: Props<Appointment>) {
  // The initializer runs once, when the dialog opens. A stored appointment wins over all given
  // values and defaults.
  const [appt, setAppt] = useState<Appointment>(
    () =>
      store.docPage.shapes[id ?? '']?.sol?.appt ?? {
        date: given.date ?? firstCalendarDate(cal),
        from: given.from ?? '09:00',
        to: given.to ?? '10:00',
        subject: given.subject ?? 'Appointment',
      },
  );
  const change = (more: Partial<Appointment>) => setAppt({ ...appt, ...more });
  return (
    <Dialog
      title="Configure Appointment"
      width={400}
      onOk={() => {
        // This is the same comparison by which `setAppointment` finds an end that is too early.
        // There the end is replaced by one half an hour after the start; here the user gets to
        // correct it.
        if (endWithinDay(appt.from, appt.to) <= appt.from)
          return refuse('The end time has to be after the start time.');
        // `void` drops whatever the command returns, so a result of false can't be mistaken for a
        // refusal.
        return void (id === undefined ? run('calAddAppointment', appt) : run('calItemSet', { id, appt }));
      }}
      testid="appointment"
    >
      <Words entry={appt} onChange={change} />
      <FormRow label="Date">
        <DateField value={appt.date} onChange={date => change({ date })} testid="entry-date" />
      </FormRow>
      <FormRow label="Start time">
        <TimeField value={appt.from} onChange={from => change({ from })} testid="entry-from" />
      </FormRow>
      <FormRow label="End time">
        <TimeField value={appt.to} onChange={to => change({ to })} testid="entry-to" />
      </FormRow>
    </Dialog>
  );
}

function ConfigureEvent({ id, cal, ...given }: Props<CalendarEvent>) {
  const [evt, setEvt] = useState<CalendarEvent>(() => {
    const start = given.start ?? firstCalendarDate(cal);
    // A new event covers three days, since both ends count: a start of 2027-03-05 gives an end of
    // 2027-03-07.
    const fresh = { start, end: given.end ?? addDays(start, 2), subject: given.subject ?? 'Event' };
    return store.docPage.shapes[id ?? '']?.sol?.evt ?? fresh;
  });
  const change = (more: Partial<CalendarEvent>) => setEvt({ ...evt, ...more });
  return (
    <Dialog
      title="Configure Event"
      width={400}
      onOk={() => {
        // Equal dates pass, as an event may last a single day. ISO dates compare correctly as
        // text.
        if (evt.end < evt.start) return refuse('The end date has to be on or after the start date.');
        return void (id === undefined ? run('calAddEvent', evt) : run('calItemSet', { id, evt }));
      }}
      testid="event"
    >
      <Words entry={evt} onChange={change} />
      <FormRow label="Start date">
        <DateField value={evt.start} onChange={start => change({ start })} testid="entry-start" />
      </FormRow>
      <FormRow label="End date">
        <DateField value={evt.end} onChange={end => change({ end })} testid="entry-end" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('calAppointment', ConfigureAppointment);
registerDialog('calEvent', ConfigureEvent);
