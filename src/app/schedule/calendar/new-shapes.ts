/*
 * Builds the shapes of calendars, appointments and whole-day events, each with its record under
 * `sol`, where the layout and step code look for it. Entries start hidden with a provisional size,
 * so a caller adds the calendar first, then entries that name its id in `cal`, and lays the
 * calendar out last to give them their boxes.
 */
import { genGeom, presetGeom } from '../../core/catalogue/master.ts';
import { textOf } from '../../core/model/rich-text.ts';
import type { Doc, Page, Rect, Shape, Style } from '../../core/types/index.ts';
import { type CalendarRecord, usualWeek } from '../../generators/business/calendar-layout.ts';
import { dayParts, todayIso } from '../../lib/days.ts';
import { addShape, useSolution } from '../new-shape.ts';
import {
  type Appointment,
  appointmentLabel,
  CAL_GENERATORS,
  CAL_NAMES,
  type CalendarEvent,
  type CalendarKind,
  ENTRY_BEHAVIOR,
  entryData,
} from './record.ts';

/**
 * On a page of 11 by 8.5, a month gets 10 by 7.5 at (0.5, 0.5), and a day is 4.5 wide at x 3.25.
 */
function usualBox(page: Page, kind: CalendarKind): Rect {
  const w = kind === 'thumb' ? 1.8 : kind === 'day' ? Math.min(4.5, page.w - 1) : page.w - 1;
  const h = kind === 'thumb' ? 1.5 : page.h - 1;
  return { x: (page.w - w) / 2, y: (page.h - h) / 2, w, h };
}

/** Puts a calendar on a draft page, behind everything else unless it is a small one. */
export function addCalendar(
  doc: Doc,
  page: Page,
  kind: CalendarKind,
  options: CalendarRecord = {},
  box: Rect = usualBox(page, kind),
): Shape {
  const { year, month } = dayParts(todayIso());
  useSolution(doc, 'calendar');
  // A shape's x and y are its middle, a box's are its corner. `options` comes last in `cal`, so it
  // overrides today's month; `calKind` goes by the generator in `geom`, not by `kind` there.
  const fields = {
    name: CAL_NAMES[kind],
    x: box.x + box.w / 2,
    y: box.y + box.h / 2,
    w: box.w,
    h: box.h,
    geom: genGeom(CAL_GENERATORS[kind]),
    quick: { c: 0, s: 3 },
    style: { para: { align: 'center' } },
    beh: { noAutoConnect: true },
    sol: { cal: { kind, year, month, ...usualWeek(), ...options } },
  } as const;
  // `onDays` finds symbols only in front of a calendar, so one at the back catches all that is
  // drawn on it.
  return addShape(doc, page, fields, kind === 'thumb' ? undefined : 0);
}

/**
 * The font size also reaches `arrange`, through `entriesOf`.
 */
export const APPOINTMENT_STYLE: Style = {
  char: { size: 7, color: '@dk1' },
  para: { align: 'left' },
  block: { marginT: 0, marginB: 0, marginL: 3, marginR: 2 },
};

const EVENT_STYLE: Style = { char: { size: 7 }, block: { marginT: 0, marginB: 0 } };

/** Puts an appointment on a draft page; it shows as soon as its calendar is laid out. */
export function addAppt(doc: Doc, page: Page, appointment: Appointment): Shape {
  return addShape(doc, page, {
    name: 'Appointment',
    w: 1,
    h: 0.2,
    hidden: true,
    geom: presetGeom('roundRect'),
    adj: { adj: 20000 },
    quick: { c: 1, s: 2 },
    style: APPOINTMENT_STYLE,
    beh: ENTRY_BEHAVIOR,
    text: textOf(appointmentLabel(appointment)),
    data: entryData(appointment),
    sol: { appt: { ...appointment } },
  });
}

/** The same for an event of whole days. */
export function addEvt(doc: Doc, page: Page, event: CalendarEvent): Shape {
  // Layout copies style, quick and text from this shape to the event's further rows.
  return addShape(doc, page, {
    name: 'Multi-Day Event',
    w: 1,
    h: 0.2,
    hidden: true,
    geom: presetGeom('rect'),
    quick: { c: 4, s: 3 },
    style: EVENT_STYLE,
    beh: ENTRY_BEHAVIOR,
    text: textOf(event.subject),
    data: entryData(event),
    sol: { evt: { ...event } },
  });
}
