/*
 * Names the place of a calendar entry and moves entries by arrow keys. Both go through `entryOf`,
 * so a further row of an event stands for the whole event, and both do nothing unless the entry's
 * calendar takes entries.
 */
import { placeNames } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { addDays, dayParts } from '../../lib/days.ts';
import { asHeading, weekdayName } from '../../lib/region.ts';
import { stepsByArrows } from '../arrow-keys.ts';
import { eventBars } from './arrange.ts';
import { clockMinutes, clockText, shownClock } from './clock.ts';
import { movedTo, setAppointment, setEvent } from './entry.ts';
import { calendarIdOf, calKind, entryOf, takesEntries } from './record.ts';

const dayName = (day: string): string =>
  `${asHeading(weekdayName(dayParts(day).weekday, 'short'))}, ${fmtDateAs(day, 'mmmd')}`;

placeNames.push((page, shape) => {
  const entry = entryOf(page, shape);
  const calendar = page.shapes[calendarIdOf(entry) ?? ''];
  if (!entry || !takesEntries(calendar)) return undefined;
  const { appt, evt } = entry.sol!;
  if (appt) return `${dayName(appt.date)}, ${shownClock(appt.from)}`;
  return evt!.start === evt!.end ? dayName(evt!.start) : `${dayName(evt!.start)} – ${dayName(evt!.end)}`;
});

const QUARTER = 15;

/** How far a step leads in a calendar, in days and minutes. */
function stepIn(calendar: Shape, { x, y }: Point): { days: number; minutes: number } {
  // In a month, y 1 is a week, 7 days; in a day calendar it is 15 minutes and x does nothing; in a
  // week only x counts.
  const kind = calKind(calendar);
  return { days: kind === 'day' ? 0 : x + (kind === 'month' ? 7 * y : 0), minutes: kind === 'day' ? QUARTER * y : 0 };
}

// An entry doesn't leave the days that its calendar shows: it would be out of sight.
const selectedEntry = (shape: Shape) => entryOf(store.docPage, shape);

stepsByArrows(selectedEntry, (page, entry, way) => {
  const calendar = page.shapes[calendarIdOf(entry) ?? ''];
  if (!calendar || !takesEntries(calendar)) return;
  const { days, minutes } = stepIn(calendar, way);
  const { appt, evt } = entry.sol!;
  const [start, end] = appt ? [appt.date, appt.date] : [evt!.start, evt!.end];
  const next = { start: addDays(start, days), end: addDays(end, days) };
  // An appointment is tested like an event of one day; without a bar on the days shown, the step
  // is dropped.
  if (eventBars(calendar, next).length === 0) return;
  if (evt) {
    // Events have no clock time, so steps in a day calendar leave them alone.
    if (days) setEvent(entry, next);
    return;
  }
  const from = clockMinutes(appt!.from) + minutes;
  // Times stay within the day: 00:00 less 15 gives -15 and 23:45 plus 15 gives 1440, both refused.
  // A step by days has 0 minutes, so the spread adds nothing and the times stay.
  if (days || (minutes && from >= 0 && from < 24 * 60)) {
    setAppointment(entry, { date: next.start, ...(minutes && movedTo(appt!, clockText(from))) });
  }
});
