/*
 * Turns parsed iCalendar events into month calendars on pages of the open document. Overnight
 * events are split in two first, then each kept month gets a page and a calendar, its entries are
 * added, and the layout runs last because it reports on entries already there. All of this is done
 * within one `asOneStep` call, and the counts of what was left out become notes for the caller.
 */
import { addPage } from '../../../core/pages/page-list.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { addDays, todayIso } from '../../../lib/days.ts';
import { pageNameFor } from '../../on-free-page.ts';
import { endAfter, endWithinDay } from '../clock.ts';
import { layoutCalendar } from '../layout.ts';
import { leftOutNote } from '../left-out.ts';
import { addAppt, addCalendar, addEvt } from '../new-shapes.ts';
import { isInMonth, leftOutMonths, monthName, monthParts, monthsOf } from './months.ts';
import type { IcsEvent } from './read.ts';

/** What ends early on the next day, such as a night shift, has a part on each of the two. */
function partsOf(event: IcsEvent): IcsEvent[] {
  const { start, end, from, to, allDay } = event;
  // From 22:00 to 06:00 on the next day is split; from 09:00 to 10:00 on the next day lasts over
  // 24 hours and stays whole.
  const isOverNight = !allDay && from && to && end === addDays(start, 1) && to <= from;
  return isOverNight
    ? [
        { ...event, end: start, to: '23:59' },
        { ...event, start: end, from: '00:00' },
      ]
    : [event];
}

/** Of more entries on one day hardly any could be seen. */
const MOST_A_DAY = 100;

function addEntry(doc: Doc, page: Page, cal: string, event: IcsEvent): void {
  const { start, end, from, to, allDay, subject, location } = event;
  const words = { cal, subject, ...(location && { location }) };
  // An entry over several days becomes an event even if it has times, and these are dropped.
  if (allDay || !from || start !== end) {
    addEvt(doc, page, { ...words, start, end });
    return;
  }
  const until = endWithinDay(from, to ?? from);
  // Without an end later than the start, `endAfter` sets one from 60 minutes.
  addAppt(doc, page, { ...words, date: start, from, to: until > from ? until : endAfter(from, 60) });
}

/**
 * Makes a month calendar, each on a page, for every month that events touch, or for so many at most; gives how many, and
 * notes what is left out.
 */
export function importCalendarEvents(events: readonly IcsEvent[], notes: string[] = [], most?: number): number {
  const months = monthsOf(events, todayIso(), most);
  // A `most` of 0, as `askHowMany` gives on cancel, also ends here, before the document or the
  // notes change.
  if (months.kept.length === 0) return 0;
  const full = new Map<string, number>();
  // Split before months are picked, so a night shift from January 31 has its second part in
  // February's calendar.
  const parts = events.flatMap(partsOf);
  const begun = new Map<string, number>();
  let leftOut = 0;
  let [first, last] = [store.pageId, store.pageId];
  store.asOneStep(() => {
    store.execDoc('Import Calendar Data', doc => {
      for (const [i, month] of months.kept.entries()) {
        const at = doc.pages.find(({ id }) => id === last)!;
        // Only the first month may take over the current page, and only an empty one.
        const isFree = i === 0 && at.root.length === 0;
        const page = isFree ? at : addPage(doc, last, { name: pageNameFor(doc, monthName(month)) });
        // A name that isn't of the form "Page-3" is kept.
        if (isFree && /^Page-\d+$/.test(at.name)) at.name = pageNameFor(doc, monthName(month));
        last = page.id;
        if (i === 0) first = last;
        const { id } = addCalendar(doc, page, 'month', monthParts(month));
        for (const event of parts) {
          if (!isInMonth(event, month)) continue;
          const count = begun.get(event.start) ?? 0;
          begun.set(event.start, count + 1);
          if (count < MOST_A_DAY) addEntry(doc, page, id, event);
          else leftOut++;
        }
        for (const [day, count] of layoutCalendar(doc, page, id)) full.set(day, count);
      }
    });
    // The page must exist before it can be shown.
    store.setPage(first);
  });
  const tooMany = leftOut > 0 ? `Left out: ${leftOut} entries on days with more than ${MOST_A_DAY}.` : undefined;
  notes.push(...[leftOutMonths(months), tooMany, leftOutNote(full)].filter(note => note !== undefined));
  return months.kept.length;
}
