import { genGeom } from '../../../core/catalogue/master.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { addDays } from '../../../lib/days.ts';
import { freeBlock, freeBracket, freeMilestone, type Label } from '../free-label.ts';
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

const BRACKET = 1;

/** Puts a timeline with markers on a draft page. */
export function makeImportedTimeline(doc: Doc, page: Page, { items, period = periodOf(items) }: TimelineItems): Shape {
  const timeline = addTimeline(doc, page, { ...period, scale: 'auto' });
  let order = page.root.indexOf(timeline.id) + 1;
  const markers = items.map(({ text, start, end, level = 0, isSummary }, k): Marker => {
    if (end === undefined) {
      const marker = addMilestone(doc, page, timeline, start, text, k % 3);
      // Neighbours stand at different heights.
      return { marker, below: Number.MAX_VALUE, h: k % 2 || level > 0 ? 1.6 + 0.45 * level : marker.h };
    }
    const marker = addInterval(doc, page, timeline, start, end, text, isSummary ? BRACKET : 0, order++);
    const below = isSummary ? levelsBelow(items, k) : 0;
    return { marker, below, h: marker.h + below };
  });
  markers.sort((a, b) => a.below - b.below);
  if (!arrange(timeline, markers)) {
    // Without room for all dates, names alone can be read.
    for (const { marker } of markers) if (marker.sol!.kind === 'interval') marker.sol!.showDate = false;
    arrange(timeline, markers);
  }
  for (const { marker } of markers) placeMarker(page, timeline, marker);
  return timeline;
}

interface Marker {
  marker: Shape;
  /** How many levels of outline it goes round; a milestone stands above everything. */
  below: number;
  /** How tall it is at least. */
  h: number;
}

/** Makes markers so tall that their texts can be read; false when there is no room for all. */
function arrange(timeline: Shape, markers: readonly Marker[]): boolean {
  const labels: Label[] = [];
  for (const { marker, below, h } of markers) {
    marker.h = h;
    const place =
      marker.sol!.kind === 'milestone'
        ? freeMilestone(timeline, marker, labels)
        : (below === 0 && freeBlock(timeline, marker, labels)) || freeBracket(timeline, marker, labels);
    if (place) {
      marker.h = place.h;
      labels.push(place.label);
    }
    if (marker.sol!.kind !== 'interval') continue;
    // What would cover others stands above them as a bracket, as a summary does above all that belongs to it.
    const isBracket = below > 0 || marker.h > h;
    marker.geom = genGeom('tlInterval', { style: isBracket ? BRACKET : 0 });
    const { block: _, ...style } = marker.style!;
    marker.style = isBracket ? { ...style, block: { vAlign: 'bottom' } } : style;
  }
  return labels.length === markers.length;
}
