import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { addDays } from '../../../lib/days.ts';
import { freeLabel, type Label } from '../free-label.ts';
import { placeMarker } from '../marker-place.ts';
import { addInterval, addMilestone, addTimeline } from '../new-shapes.ts';
import type { TimelineItem, TimelineItems } from './items.ts';

/** Air at both ends, in days. */
const MARGIN = 7;

function periodOf(items: readonly TimelineItem[]): { start: string; end: string } {
  const days = items.flatMap(({ start, end = start }) => [start, end]).sort();
  return { start: addDays(days[0]!, -MARGIN), end: addDays(days.at(-1)!, MARGIN) };
}

/** How many levels of outline lie below an item. */
function levelsBelow(items: readonly TimelineItem[], at: number): number {
  const own = items[at]!.level ?? 0;
  let below = 0;
  for (let i = at + 1; i < items.length && (items[i]!.level ?? 0) > own; i++) {
    below = Math.max(below, items[i]!.level! - own);
  }
  return below;
}

/** Puts a timeline with markers on a draft page. */
export function makeImportedTimeline(doc: Doc, page: Page, { items, period = periodOf(items) }: TimelineItems): Shape {
  const timeline = addTimeline(doc, page, { ...period, scale: 'auto' });
  const labels: Label[] = [];
  let order = page.root.indexOf(timeline.id) + 1;
  for (const [k, { text, start, end, level = 0, isSummary }] of items.entries()) {
    if (end === undefined) {
      const marker = addMilestone(doc, page, timeline, start, text, k % 3);
      // Neighbours stand at different heights.
      if (k % 2 || level > 0) marker.h = 1.6 + 0.45 * level;
      const label = freeLabel(timeline, marker, labels);
      labels.push(label);
      setHeight(page, timeline, marker, label.h);
    } else {
      const marker = addInterval(doc, page, timeline, start, end, text, isSummary ? 1 : 0, order++);
      if (!isSummary) continue;
      // The bracket of a summary goes round all that belongs to it.
      marker.style = { ...marker.style, block: { vAlign: 'bottom' } };
      setHeight(page, timeline, marker, 0.6 + levelsBelow(items, k));
    }
  }
  return timeline;
}

function setHeight(page: Page, timeline: Shape, marker: Shape, h: number): void {
  marker.h = h;
  placeMarker(page, timeline, marker);
}
