import { isEqual } from '../../core/equal.ts';
import { withFields } from '../../core/fields.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import type { Shape } from '../../core/types/index.ts';
import { isDay, laterDay } from '../../lib/days.ts';
import { clockMinutes, clockText, endAfter, endWithinDay, isClockTime, MINUTES_PER_DAY } from './clock.ts';
import { type Appointment, appointmentLabel, type CalendarEvent, entryData } from './record.ts';

/** Makes the text and the data of an entry say what its record says. */
function writeEntry(shape: Shape, entry: Appointment | CalendarEvent, text: string): void {
  if (plainTextOf(shape) !== text) shape.text = textOf(text);
  const data = entryData(entry);
  if (!isEqual(shape.data, data)) shape.data = data;
}

/** Changes the appointment of a shape; one that wouldn't end after its start lasts half an hour. False for no date or time. */
export function setAppointment(shape: Shape, change: Partial<Appointment>): boolean {
  const next = withFields(shape.sol!.appt!, change);
  if (!isDay(next.date) || !isClockTime(next.from) || !isClockTime(next.to)) return false;
  const [from, to] = [next.from, next.to].map(time => clockText(clockMinutes(time))) as [string, string];
  const until = endWithinDay(from, to);
  const appt = { ...next, from, to: until > from ? until : endAfter(from, 30) };
  shape.sol = { ...shape.sol, appt };
  writeEntry(shape, appt, appointmentLabel(appt));
  return true;
}

/** Changes the event of a shape; it ends on its first day at the earliest. False for no dates. */
export function setEvent(shape: Shape, change: Partial<CalendarEvent>): boolean {
  const next = withFields(shape.sol!.evt!, change);
  if (!isDay(next.start) || !isDay(next.end)) return false;
  const evt = { ...next, end: laterDay(next.start, next.end) };
  shape.sol = { ...shape.sol, evt };
  writeEntry(shape, evt, evt.subject);
  return true;
}

/** Starts an appointment at another time; it stays as long as it was. The last minute of a day stands for midnight. */
export function movedTo({ from, to }: Appointment, start: string): Pick<Appointment, 'from' | 'to'> {
  const end = to === '23:59' ? MINUTES_PER_DAY : clockMinutes(to);
  return { from: start, to: endAfter(start, Math.max(15, end - clockMinutes(from))) };
}
