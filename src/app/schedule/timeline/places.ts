/*
 * Lets markers be named and moved by days instead of lengths: one hook gives their dates as the
 * name of their place, the other turns arrow steps into days. Both ask keeperOf first and leave a
 * marker alone that keeps to no timeline.
 */
import { placeNames } from '../../core/registries/canvas.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { addDays, isDay } from '../../lib/days.ts';
import { stepsByArrows } from '../arrow-keys.ts';
import { daysWithin } from './marker-dates.ts';
import { isDated, isTimeline, isTimelineMarker, markerDates, recordOf } from './record.ts';

/** The timeline to whose days a marker keeps. */
function keeperOf({ shapes }: Page, marker: Shape): Shape | undefined {
  const timeline = isTimelineMarker(marker) ? shapes[marker.sol!.tl!] : undefined;
  // An absent `autoUpdate` counts as on.
  return isTimeline(timeline) && timeline.sol!.timeline!.autoUpdate !== false ? timeline : undefined;
}

placeNames.push((page, shape) => {
  if (!keeperOf(page, shape)) return undefined;
  const days = Object.values(markerDates(shape)).filter(isDay);
  // An interval of a single day gives its date once.
  return [...new Set(days)].map(day => fmtDateAs(day, 'mmmdy')).join(' – ') || 'Today';
});

const datedOf = (shape: Shape) => (isDated(shape) ? shape : undefined);

stepsByArrows(datedOf, (page, marker, { x }) => {
  const timeline = keeperOf(page, marker);
  const [from, to = from] = Object.values(markerDates(marker)).filter(isDay);
  if (!timeline || !from || !to || x === 0) return;
  // A milestone's one day serves as both ends. With two days left on the timeline, 5 becomes 2 for
  // start and end alike, so an interval keeps its length.
  const days = daysWithin(recordOf(timeline), from, to, x);
  for (const key of ['date', 'start', 'end'] as const) {
    const day = marker.sol![key];
    if (days && isDay(day)) marker.sol![key] = addDays(day, days);
  }
});
