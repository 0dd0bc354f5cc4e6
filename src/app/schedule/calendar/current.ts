import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { calendarIdOf, calendarParts, calKind, entryOf, takesEntries } from './record.ts';

/** The calendar that commands work on: the selected one, that of the selected entry, or the first large one. */
export function currentCalendar(page: Page = store.docPage): Shape | undefined {
  const { primary } = store;
  if (primary && calKind(primary)) return primary;
  const own = page.shapes[calendarIdOf(primary && entryOf(page, primary)) ?? ''];
  if (own) return own;
  // While a drag goes on no calendar is added.
  return calendarParts(store.committedPage)
    .map(id => page.shapes[id])
    .find(shape => shape && ![undefined, 'thumb'].includes(calKind(shape)) && takesPart(page, shape));
}

/** The calendar for a new entry, or a word to the user that there is none. */
export function neededCalendar(): Shape | undefined {
  const calendar = currentCalendar();
  if (calendar && takesEntries(calendar)) return calendar;
  store.showToast('Insert a day, week or month calendar first.');
  return undefined;
}
