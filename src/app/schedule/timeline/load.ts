import { docLoadHooks } from '../../core/registries/hooks.ts';
import type { Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { DATE_SIZE } from '../../generators/business/timeline.ts';
import { isDay } from '../../lib/days.ts';
import { placeMarker } from './marker-place.ts';
import { isTimeline, isTimelineMarker, timelineParts } from './record.ts';

/** The markers of a page that show today. */
const markingToday = (page: Page): string[] =>
  timelineParts(page).filter(id => {
    const { sol } = page.shapes[id]!;
    const isToday = sol?.kind === 'today' || (sol?.kind === 'elapsed' && !isDay(sol.date));
    return isToday && isTimelineMarker(page.shapes[id]) && isTimeline(page.shapes[sol.tl!]);
  });

/** In a drawing that is opened they stand at the day on which that happens. */
docLoadHooks.add(doc => {
  const found = doc.pages.map(markingToday);
  if (found.every(ids => ids.length === 0)) return undefined;
  return update(doc, draft => {
    for (const [at, ids] of found.entries()) {
      const page = doc.pages[at]!;
      for (const id of ids) {
        const marker = page.shapes[id]!;
        placeMarker(page, page.shapes[marker.sol!.tl!]!, marker, () => draft.pages[at]!.shapes[id]!);
      }
    }
  });
});

/** Timelines of older drawings don't say how large their dates are: a step of the font size would begin elsewhere. */
docLoadHooks.add(doc => {
  const found = doc.pages.map(page =>
    timelineParts(page).filter(id => {
      const { style, text } = page.shapes[id]!;
      return isTimeline(page.shapes[id]) && style?.char?.size === undefined && !text;
    }),
  );
  if (found.every(ids => ids.length === 0)) return undefined;
  return update(doc, draft => {
    for (const [at, ids] of found.entries()) {
      for (const id of ids) {
        const shape = draft.pages[at]!.shapes[id]!;
        shape.style = { ...shape.style, char: { ...shape.style?.char, size: DATE_SIZE } };
      }
    }
  });
});
