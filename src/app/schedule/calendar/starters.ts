/*
 * Registers a starter page with a calendar of the current month, two appointments and an event of
 * four days; the calendar comes first because the entries need its id, and layout comes last to
 * show them.
 */
import { dayOf, dayParts, todayIso } from '../../lib/days.ts';
import { addStarters } from '../../library/templates/template.ts';
import { addAppt, addCalendar, addEvt, layoutCalendar } from './calendar.ts';

addStarters('calendar', [
  {
    name: 'Starter diagram',
    build: ({ doc, page }) => {
      const { year, month } = dayParts(todayIso());
      // Days 6 to 19 exist in every month.
      const day = (date: number) => dayOf(year, month, date);
      const { id: cal } = addCalendar(doc, page, 'month', { year, month, moon: true });
      addAppt(doc, page, { cal, date: day(6), from: '09:00', to: '10:00', subject: 'Team meeting' });
      addAppt(doc, page, { cal, date: day(13), from: '14:30', to: '15:30', subject: 'Review' });
      addEvt(doc, page, { cal, start: day(16), end: day(19), subject: 'Conference' });
      layoutCalendar(doc, page, cal);
    },
  },
]);
