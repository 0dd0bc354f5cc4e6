import { takesPart } from '../../core/model/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isDated, isTimeline, timelineParts } from './record.ts';

/** The timeline that commands work on: that of the first selected shape, else the first one on the page. */
export function currentTimeline(page: Page = store.docPage): Shape | undefined {
  const { primary } = store;
  if (isTimeline(primary)) return primary;
  const own = page.shapes[primary?.sol?.tl ?? ''];
  if (isTimeline(own)) return own;
  // While a drag goes on no timeline is added.
  return timelineParts(store.committedPage)
    .map(id => page.shapes[id])
    .find(shape => isTimeline(shape) && takesPart(page, shape));
}

/** The timeline, or a word to the user that there is none. */
export function neededTimeline(): Shape | undefined {
  const timeline = currentTimeline();
  if (!timeline) store.showToast('Add a timeline first: drag one from the Shapes window.');
  return timeline;
}

/** Whether a shape has a type and a form for its dates. */
export const hasType = (shape: Shape): boolean => isTimeline(shape) || isDated(shape);
