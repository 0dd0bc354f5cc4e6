/*
 * Writes a page's calendar entries as iCalendar text. Shapes are sorted into appointments, which
 * get times, and events, which get whole days; both go through one helper that builds the VEVENT
 * lines, and all lines are joined at the end with the line breaks that the format demands.
 */
import type { Page } from '../../../core/types/index.ts';
import { addDays } from '../../../lib/days.ts';
import { isAppointment, isEvent } from '../record.ts';

/**
 * Backslashes come first, or those added for line breaks, commas and semicolons would be doubled.
 */
const icsEscape = (text: string): string =>
  text
    .replace(/\\/g, '\\\\')
    .replace(/\r?\n/g, '\\n')
    .replace(/[,;]/g, sign => `\\${sign}`);

const digits = (text: string): string => text.replace(/\D/g, '');

/** The appointments and events of a page as an iCalendar file, the hidden ones too. */
export function calendarIcs(page: Page): string {
  const stamp = `${new Date().toISOString().replace(/\.\d+/, '').replace(/[-:]/g, '')}`;
  const component = (id: string, date: string, days: string[], entry: { subject: string; location?: string }) => [
    'BEGIN:VEVENT',
    `UID:${id}-${date}@orvandel`,
    `DTSTAMP:${stamp}`,
    ...days,
    `SUMMARY:${icsEscape(entry.subject)}`,
    ...(entry.location ? [`LOCATION:${icsEscape(entry.location)}`] : []),
    'END:VEVENT',
  ];
  const shapes = Object.values(page.shapes);
  const appointments = shapes.filter(isAppointment).flatMap(({ id, sol: { appt } }) => {
    // A time such as "9:05" gives "905", padded to "0905". Without a zone or Z, it is read as
    // local time wherever the file is opened.
    const at = (time: string) => `${digits(appt.date)}T${digits(time).padStart(4, '0')}00`;
    return component(id, appt.date, [`DTSTART:${at(appt.from)}`, `DTEND:${at(appt.to)}`], appt);
  });
  const events = shapes.filter(isEvent).flatMap(({ id, sol: { evt } }) => {
    // The end of whole days is exclusive in iCalendar: an event whose last day is May 3 is written
    // with May 4, and `timesOf` takes that day off again on import.
    const days = [`DTSTART;VALUE=DATE:${digits(evt.start)}`, `DTEND;VALUE=DATE:${digits(addDays(evt.end, 1))}`];
    return component(id, evt.start, days, evt);
  });
  const head = ['BEGIN:VCALENDAR', 'VERSION:2.0', 'PRODID:-//Quendrix//Orvandel//EN', 'CALSCALE:GREGORIAN'];
  // The empty last item ends the file with a line break.
  return [...head, ...appointments, ...events, 'END:VCALENDAR', ''].join('\r\n');
}
