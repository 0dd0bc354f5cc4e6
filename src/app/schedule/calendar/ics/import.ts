import { addPage } from '../../../core/pages/page-list.ts';
import { store } from '../../../core/store/store.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { todayIso } from '../../../lib/days.ts';
import { pageNameFor } from '../../on-free-page.ts';
import { endAfter, endWithinDay } from '../clock.ts';
import { layoutCalendar } from '../layout.ts';
import { leftOutNote } from '../left-out.ts';
import { addAppt, addCalendar, addEvt } from '../new-shapes.ts';
import { isInMonth, leftOutMonths, monthName, monthParts, monthsOf } from './months.ts';
import type { IcsEvent } from './read.ts';

function addEntry(doc: Doc, page: Page, cal: string, event: IcsEvent): void {
  const { start, end, from, to, allDay, subject, location } = event;
  const words = { cal, subject, ...(location && { location }) };
  if (allDay || !from || start !== end) {
    addEvt(doc, page, { ...words, start, end });
    return;
  }
  const until = endWithinDay(from, to ?? from);
  addAppt(doc, page, { ...words, date: start, from, to: until > from ? until : endAfter(from, 60) });
}

/** Makes a month calendar, each on a page, for every month that events touch; gives how many, and notes what is left out. */
export function importCalendarEvents(events: readonly IcsEvent[], notes: string[] = []): number {
  const months = monthsOf(events, todayIso());
  if (months.kept.length === 0) return 0;
  const full = new Map<string, number>();
  let [first, last] = [store.pageId, store.pageId];
  store.asOneStep(() => {
    store.execDoc('Import Calendar Data', doc => {
      for (const [i, month] of months.kept.entries()) {
        const at = doc.pages.find(({ id }) => id === last)!;
        const isFree = i === 0 && at.root.length === 0;
        const page = isFree ? at : addPage(doc, last, { name: pageNameFor(doc, monthName(month)) });
        if (isFree && /^Page-\d+$/.test(at.name)) at.name = pageNameFor(doc, monthName(month));
        last = page.id;
        if (i === 0) first = last;
        const { id } = addCalendar(doc, page, 'month', monthParts(month));
        for (const event of events) if (isInMonth(event, month)) addEntry(doc, page, id, event);
        for (const [day, count] of layoutCalendar(doc, page, id)) full.set(day, count);
      }
    });
    store.setPage(first);
  });
  notes.push(...[leftOutMonths(months), leftOutNote(full)].filter(note => note !== undefined));
  return months.kept.length;
}
