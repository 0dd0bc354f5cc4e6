/** Calendars as functions, for starter drawings and for scripts. */
export { clockMinutes, clockText, isClockTime, shownClock } from './clock.ts';
export { calendarAt, calendarDates, calendarPointDate, monthCell } from './grid.ts';
export { importCalendarEvents } from './ics/import.ts';
export { parseIcs } from './ics/read.ts';
export { expandRrule } from './ics/recurrence.ts';
export { calendarIcs } from './ics/write.ts';
export { layoutCalendar } from './layout.ts';
export { addAppt, addCalendar, addEvt } from './new-shapes.ts';
export { CAL_GENERATORS, CAL_NAMES, calKind } from './record.ts';
