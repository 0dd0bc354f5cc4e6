import { isEqual } from '../../core/equal.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { frameStance, stanceOutOf } from '../../core/pages/stance.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { datesBelow, timelineBarHeight } from '../../generators/business/timeline.ts';
import { raiseOf } from '../../generators/business/timeline-labels.ts';
import { milestoneSize } from '../../generators/business/timeline-markers.ts';
import { type Period, timelineFraction } from '../../generators/business/timeline-scale.ts';
import { addDays, daysBetween, isDay, todayIso } from '../../lib/days.ts';
import { rounded } from '../../lib/round.ts';
import { isUpsideDown, placeIn } from '../place-in.ts';
import { isBracket, markerKind, recordOf } from './record.ts';

/** The day at a fraction of a timeline, which it doesn't leave. */
export const timelineDateAt = ({ start, end }: Period, fraction: number): string =>
  addDays(start, Math.round(clamp(fraction, 0, 1) * Math.max(0, daysBetween(start, end))));

const barOf = (timeline: Shape): number =>
  timelineBarHeight(Number(recordOf(timeline).style ?? timeline.sol?.style ?? 0), timeline.h);

/** How far below the top of a timeline's box its bar ends. */
export const barBottom = (timeline: Shape): number => (timeline.h + barOf(timeline)) / 2;

/** How far below the middle of its timeline an interval ends: it covers the bar, but a bracket stands on it. */
const intervalFoot = (timeline: Shape, interval: Shape): number =>
  isBracket(interval) ? 0.02 : barOf(timeline) / 2 + 0.01;

const SHORTEST_INTERVAL = 0.1;
/** Inches beyond the ends of a timeline where markers stand whose dates lie further out. */
const OUTSKIRTS = 0.4;

/**
 * Where a marker belongs in the box of its timeline. Head down, milestones and intervals hang below the bar: they keep their
 * distance from its middle.
 */
export function markerBox(timeline: Shape, marker: Shape, headDown = false): Rect {
  const { w, h, sol = {} } = marker;
  const record = recordOf(timeline);
  const length = timeline.w;
  const middle = timeline.h / 2;
  const at = (day: string | undefined, otherwise: number) =>
    clamp((isDay(day) ? timelineFraction(record, day) : otherwise) * length, -OUTSKIRTS, length + OUTSKIRTS);
  const until = () => clamp(timelineFraction(record, isDay(sol.date) ? sol.date : todayIso()), 0, 1) * length;
  switch (markerKind(marker)) {
    case 'interval': {
      const x = at(sol.start, 0);
      // One that stands off the bar makes room for others on it.
      const begin = Number(sol.lift) > 0 ? Number(sol.lift) : -intervalFoot(timeline, marker);
      const y = middle + (headDown ? begin : -begin - h);
      return { x, y, w: Math.max(SHORTEST_INTERVAL, at(sol.end, 1) - x), h };
    }
    case 'today': {
      const today = clamp(timelineFraction(record, todayIso()), 0, 1) * length;
      return { x: today - w / 2, y: barBottom(timeline) + 0.06 - h, w, h };
    }
    case 'elapsed': {
      const height = Math.max(0.04, barOf(timeline) / 2);
      return { x: 0, y: middle - height / 2, w: Math.max(0.02, until()), h: height };
    }
    default: {
      const half = milestoneSize(w) / 2;
      return { x: at(sol.date, 0) - w / 2, y: middle + (headDown ? -half : half - h), w, h };
    }
  }
}

/** Whether a marker hangs below its timeline because the user turned it so. */
export const hangsDown = (page: Page, timeline: Shape, marker: Shape): boolean =>
  ['milestone', 'interval'].includes(markerKind(marker) ?? '') && isUpsideDown(page, timeline, marker);

/** A line that is closer to a date seems to run through it. */
const TOUCHING = 0.02;

/** Where the line of a marker that hangs below its timeline meets dates of that, in inches from its foot. */
function gapAt(timeline: Shape, { x, y, w }: Rect): [number, number] | undefined {
  const at = x + w / 2;
  const dates = datesBelow(timeline).filter(date => date.x - TOUCHING < at && at < date.x + date.w + TOUCHING);
  if (dates.length === 0) return undefined;
  const [top, bottom] = [Math.min(...dates.map(date => date.y)), Math.max(...dates.map(date => date.y + date.h))];
  return [rounded(top - y, 4), rounded(bottom - y, 4)];
}

/** Puts a marker of a page where its dates are; `draft` gives the record to change. Says whether it moved. */
export function placeMarker(
  page: Page,
  timeline: Shape,
  marker: Shape,
  draft: () => Shape = () => marker,
  headDown = hangsDown(page, timeline, marker),
): boolean {
  const box = markerBox(timeline, marker, headDown);
  const hasLine = markerKind(marker) === 'milestone' || raiseOf(marker) > 0;
  const gap = headDown && hasLine ? gapAt(timeline, box) : undefined;
  const isOther = !isEqual(gap, marker.sol!.gap);
  if (isOther && gap) draft().sol!.gap = gap;
  else if (isOther) delete draft().sol!.gap;
  const isMoved = placeIn(page, timeline, marker, box, draft, headDown);
  return holdName(page, isMoved || isOther ? draft() : marker, draft) || isMoved || isOther;
}

/** The name of a marker that found its place by itself stays at its line, on whichever side of the timeline that is. */
function holdName(page: Page, marker: Shape, draft: () => Shape): boolean {
  const vAlign = marker.style?.block?.vAlign;
  if (!(marker.sol!.found || isBracket(marker)) || (vAlign !== 'top' && vAlign !== 'bottom')) return false;
  const { flipY } = stanceOutOf(frameStance(page, marker), marker);
  const held = flipY ? 'top' : 'bottom';
  if (held === vAlign) return false;
  const own = draft();
  own.style = { ...own.style, block: { ...own.style?.block, vAlign: held } };
  return true;
}
