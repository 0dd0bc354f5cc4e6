import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { makeDataField } from '../../core/catalogue/master.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { addReference } from '../../core/registries/references.ts';
import type { Behavior, DataField, Page, Shape, SolutionData } from '../../core/types/index.ts';
import type { CalendarRecord } from '../../generators/business/calendar-layout.ts';
import { isDay } from '../../lib/days.ts';
import { isClockTime, shownClock } from './clock.ts';

/** A span of time on one day. */
export interface Appointment {
  /** The calendar that it stands in; missing when that is gone. */
  cal?: string;
  date: string;
  from: string;
  /** Later than `from`. */
  to: string;
  subject: string;
  location?: string;
}

/** Whole days, the last one included. */
export interface CalendarEvent {
  cal?: string;
  start: string;
  end: string;
  subject: string;
  location?: string;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    appt?: Appointment;
    evt?: CalendarEvent;
    /** The event that this shape shows in a further row of its calendar. */
    evtOf?: string;
    /** Which of its rows that is, from 1. */
    seg?: number;
  }
}

addReference({ at: 'sol.appt.cal', stays: true });
addReference({ at: 'sol.evt.cal', stays: true });
addReference({ at: 'sol.evtOf', stays: true });

export type CalendarKind = 'day' | 'week' | 'month' | 'year' | 'thumb';

export const CAL_GENERATORS: Record<CalendarKind, string> = {
  day: 'calDay',
  week: 'calWeek',
  month: 'calMonth',
  year: 'calYear',
  thumb: 'calThumb',
};

export const CAL_NAMES: Record<CalendarKind, string> = {
  day: 'Day',
  week: 'Week',
  month: 'Month',
  year: 'Year',
  thumb: 'Thumbnail Month',
};

const KINDS = new Map(Object.entries(CAL_GENERATORS).map(([kind, name]) => [name, kind as CalendarKind]));

/** What kind of calendar a shape is, if it is one. */
export function calKind(shape: Shape | undefined): CalendarKind | undefined {
  if (!shape?.sol?.cal) return undefined;
  // One from the stencil has its outline from there.
  const geom = shape.geom ?? (shape.master === undefined ? undefined : builtinMaster(shape.master)?.geom);
  return geom?.t === 'gen' ? KINDS.get(geom.g) : undefined;
}

/** Whether a shape is a calendar that shows appointments and events. */
export const takesEntries = (shape: Shape | undefined): boolean =>
  ['day', 'week', 'month'].includes(calKind(shape) ?? '');

export const calendarOf = ({ sol }: Shape): CalendarRecord => sol?.cal ?? {};

type With<K extends keyof SolutionData> = Shape & { sol: Required<Pick<SolutionData, K>> };

export const isAppointment = (shape: Shape | undefined): shape is With<'appt'> => {
  const appt = shape?.sol?.appt;
  return appt !== undefined && isDay(appt.date) && isClockTime(appt.from) && isClockTime(appt.to);
};

export const isEvent = (shape: Shape | undefined): shape is With<'evt'> => {
  const evt = shape?.sol?.evt;
  return evt !== undefined && isDay(evt.start) && isDay(evt.end);
};

/** Whether a shape shows an event in a further row. */
export const isContinuation = (shape: Shape | undefined): shape is With<'evtOf'> => shape?.sol?.evtOf !== undefined;

export const isEntry = (shape: Shape | undefined): boolean =>
  isAppointment(shape) || isEvent(shape) || isContinuation(shape);

/** The appointment or the event that a shape shows. */
export const entryOf = ({ shapes }: Page, shape: Shape | undefined): Shape | undefined =>
  isContinuation(shape) ? shapes[shape.sol.evtOf] : isEntry(shape) ? shape : undefined;

/** The calendar that an entry names. */
export const calendarIdOf = (entry: Shape | undefined): string | undefined =>
  entry?.sol?.appt?.cal ?? entry?.sol?.evt?.cal;

/** How the text of an entry behaves: long subjects don't run over what stands below. */
export const ENTRY_BEHAVIOR: Behavior = { oneLine: 'only', noAutoConnect: true };

/** What stands in the box of an appointment. */
export const appointmentLabel = ({ from, subject }: Appointment): string => `${shownClock(from)} ${subject}`;

/** The shape data of an entry. */
export function entryData(entry: Appointment | CalendarEvent): DataField[] {
  const [start, end] =
    'date' in entry ? [`${entry.date} ${entry.from}`, `${entry.date} ${entry.to}`] : [entry.start, entry.end];
  return [
    makeDataField('Subject', 'Subject', 'string', entry.subject),
    makeDataField('Location', 'Location', 'string', entry.location ?? ''),
    makeDataField('StartDate', 'Start', 'date', start),
    makeDataField('EndDate', 'End', 'date', end),
  ];
}

/** Ids of the calendars, appointments and events of a page that nobody changes in place. */
export const calendarParts = idsOfKind(shape => isEntry(shape) || calKind(shape) !== undefined);
