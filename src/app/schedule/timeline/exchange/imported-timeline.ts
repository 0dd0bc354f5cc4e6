import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { addDays } from '../../../lib/days.ts';
import { freePlaceOf, type Place, putMarker, takePlace } from '../free-place.ts';
import type { Part } from '../marker-parts.ts';
import { placeMarker } from '../marker-place.ts';
import { addInterval, addMilestone, addTimeline } from '../new-shapes.ts';
import { unlikeOthers } from '../row.ts';
import { tidyPlaces } from '../tidy.ts';
import type { TimelineItem, TimelineItems } from './items.ts';

/** Air at both ends, in days. */
const MARGIN = 7;

function periodOf(items: readonly TimelineItem[]): { start: string; end: string } {
  const days = items.flatMap(({ start, end = start }) => [start, end]).sort();
  return { start: addDays(days[0]!, -MARGIN), end: addDays(days.at(-1)!, MARGIN) };
}

/** Puts a timeline with markers on a draft page. */
export function makeImportedTimeline(doc: Doc, page: Page, { items, period = periodOf(items) }: TimelineItems): Shape {
  const timeline = addTimeline(doc, page, { ...period, scale: 'auto' });
  let order = page.root.indexOf(timeline.id) + 1;
  const markers = items.map(({ text, start, end, level = 0 }, k): Marker => {
    const marker =
      end === undefined
        ? addMilestone(doc, page, timeline, start, text, k % 3)
        : addInterval(doc, page, timeline, start, end, text, 0, order++);
    return { marker, level };
  });
  // What encloses others lies on the bar, then come the lines of milestones, and the rest finds its place beside them.
  const hasLevels = markers.some(({ level }) => level > 0);
  const turnOf = ({ marker, level }: Marker) =>
    marker.sol!.kind === 'milestone' ? 1 : level === 0 && hasLevels ? 0 : 2 + level;
  markers.sort((a, b) => turnOf(a) - turnOf(b));
  settle(page, timeline, markers);
  if (likenRow(page, timeline, markers)) settle(page, timeline, markers);
  tidy(page, timeline, markers);
  // What comes down to the bar has its dates where the others there have them.
  if (likenRow(page, timeline, markers)) tidy(page, timeline, markers);
  return timeline;
}

/** Puts the dates of phases on the bar into all of them or above all. Says whether some have changed sides. */
function likenRow(page: Page, timeline: Shape, markers: readonly Marker[]): boolean {
  const all = markers.map(({ marker }) => marker);
  const { ids, areOut } = unlikeOthers(page, timeline, all);
  for (const id of ids) {
    if (areOut) page.shapes[id]!.sol!.datesOut = true;
    else delete page.shapes[id]!.sol!.datesOut;
  }
  return ids.length > 0;
}

function tidy(page: Page, timeline: Shape, markers: readonly Marker[]): void {
  const ids = markers.map(({ marker }) => marker.id);
  const places = tidyPlaces(page, timeline, ids) ?? [];
  for (const [id, place] of places) putMarker(page, timeline, page.shapes[id]!, place);
}

function settle(page: Page, timeline: Shape, markers: readonly Marker[]): void {
  const places = placesFor(timeline, markers) ?? withoutDates(timeline, markers);
  for (const { marker } of markers) {
    const place = places.get(marker.id);
    if (place) takePlace(marker, place);
    placeMarker(page, timeline, marker, undefined, place?.headDown);
  }
}

interface Marker {
  marker: Shape;
  /** How deep it lies in the outline. */
  level: number;
}

type Places = Map<string, Place>;

/** Places at which the texts of all markers can be read; nothing when there is no room for them. */
function placesFor(timeline: Shape, markers: readonly Marker[], mayLackRoom = false): Places | undefined {
  const places: Places = new Map();
  const taken: Part[] = [];
  for (const { marker } of markers) {
    const place = freePlaceOf(timeline, marker, taken);
    if (!place && !mayLackRoom) return undefined;
    if (!place) continue;
    places.set(marker.id, place);
    taken.push(...place.parts);
  }
  return places;
}

/** Without room for all dates, names alone can be read. */
function withoutDates(timeline: Shape, markers: readonly Marker[]): Places {
  for (const { marker } of markers) if (marker.sol!.kind === 'interval') marker.sol!.showDate = false;
  return placesFor(timeline, markers, true)!;
}
