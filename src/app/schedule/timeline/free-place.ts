import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { bracketLabel, milestoneLabel, milestoneSize } from '../../generators/business/timeline-markers.ts';
import { textWidth } from '../../generators/text-width.ts';
import { rounded } from '../../lib/round.ts';
import { boxWithin, isUpsideDown } from '../place-in.ts';
import { markerBox } from './marker-place.ts';
import { isBracket, markerKind, recordOf } from './record.ts';

/** Something on or beside a timeline: its reach along it, and from its middle upwards. */
export interface Part {
  from: number;
  to: number;
  bottom: number;
  top: number;
  is: 'text' | 'line' | 'body';
}

/** Where a marker can stand, and what it takes up there. */
export interface Place {
  h: number;
  /** How far off the middle of the timeline it begins; on the bar when absent. */
  lift?: number;
  headDown: boolean;
  parts: Part[];
}

/** Beside a text, in both directions together. */
const AIR = 0.08;
/** Half the thickness of the thickest bar: what lies within covers it. */
const BAR = 0.17;
/** Where the dates below a timeline end. */
const MARKS = 0.42;
/** Where intervals off the bar begin. */
const NEAREST = 0.18;
const STEP = 0.05;
const FURTHEST = 4;
/** Intervals that follow each other may share such a part of their length. */
const SHARED = 0.1;

/** How wide the name of a marker is, and air, with its dates unless those stand in the body of an interval. */
function textWidthOf(marker: Shape, body: number): number {
  const { kind, date = '', start = '', end = '', fmt, showDate } = marker.sol ?? {};
  const dates = (kind === 'interval' ? [start, end] : [date]).map(day => fmtDateAs(day, fmt)).join(' – ');
  const lines = plainTextOf(marker).split('\n');
  const widths = lines.map(line => textWidth(line, marker.style?.char?.size ?? 9));
  const width = textWidth(dates);
  if (showDate !== false && (kind !== 'interval' || width > body)) widths.push(width);
  return Math.max(...widths) + AIR;
}

const around = (middle: number, width: number) => ({ from: middle - width / 2, to: middle + width / 2 });

/** What a marker takes up in a box of its timeline's. */
function partsIn(
  { h: height }: Shape,
  marker: Shape,
  { x, y, w, h }: Rect,
  headDown: boolean,
  width = textWidthOf(marker, w),
): Part[] {
  const middle = x + w / 2;
  const text = around(middle, width);
  const upwards = height / 2 - y - h;
  const line = { bottom: BAR + 0.02, is: 'line' } as const;
  let parts: Part[];
  if (isBracket(marker)) {
    const [bottom, top] = bracketLabel(h, marker.sol?.showDate === false ? 1 : 2);
    parts = [
      { ...around(x, 0.02), ...line, top: bottom },
      { ...around(x + w, 0.02), ...line, top: bottom },
      { from: x, to: x + w, bottom: bottom - 0.02, top: bottom, is: 'line' },
      { ...text, bottom, top, is: 'text' },
    ];
  } else if (markerKind(marker) === 'interval') {
    const half = 0.5 * h;
    parts = [
      { from: x, to: x + w, bottom: 0, top: half, is: 'body' },
      { ...text, bottom: half, top: h + 0.02, is: 'text' },
    ];
  } else {
    const [bottom, top] = milestoneLabel(h);
    parts = [
      { ...around(middle, 0.04), bottom: BAR + milestoneSize(w) / 2, top: bottom, is: 'line' },
      { ...text, bottom, top, is: 'text' },
    ];
  }
  return parts.map(part =>
    headDown
      ? { ...part, bottom: upwards + h - part.top, top: upwards + h - part.bottom }
      : { ...part, bottom: upwards + part.bottom, top: upwards + part.top },
  );
}

/** What the markers among some shapes of a page take up on a timeline. */
export const partsOn = (page: Page, timeline: Shape, ids: readonly string[]): Part[] =>
  ids.flatMap(id => {
    const shape = page.shapes[id];
    const isDated = shape?.sol?.kind === 'milestone' || shape?.sol?.kind === 'interval';
    if (!isDated || shape.sol!.tl !== timeline.id || shape.hidden) return [];
    return partsIn(timeline, shape, boxWithin(page, timeline, shape), isUpsideDown(page, timeline, shape));
  });

const isOnBar = ({ bottom, top }: Part): boolean => bottom > -BAR && top < BAR + 0.01;

function collide(a: Part, b: Part): boolean {
  if (a.bottom >= b.top || b.bottom >= a.top) return false;
  const shared = Math.min(a.to, b.to) - Math.max(a.from, b.from);
  const isRow = a.is === 'body' && b.is === 'body' && isOnBar(a) && isOnBar(b);
  return shared > (isRow ? SHARED * Math.min(a.to - a.from, b.to - b.from) : 0.001);
}

/** Whether nothing of a marker covers others, nor the dates below the bar. */
function isFree(parts: readonly Part[], others: readonly Part[], hasMarks: boolean): boolean {
  return parts.every(part => {
    const isOverMarks = hasMarks && part.is !== 'line' && part.bottom < -BAR && part.top > -MARKS;
    const mayCross = (other: Part) => part.is === 'line' && other.is === 'line';
    return !isOverMarks && others.every(other => mayCross(other) || !collide(part, other));
  });
}

/** The milestones of a page whose texts lie on other texts, or on intervals, along a timeline. */
export function covered(page: Page, timeline: Shape, ids: readonly string[]): Set<string> {
  const parts = ids.map(id => ({ id, parts: partsOn(page, timeline, [id]).filter(({ is }) => is !== 'line') }));
  const isCovered = ({ id, parts: own }: (typeof parts)[number]) =>
    markerKind(page.shapes[id]) === 'milestone' &&
    parts.some(other => other.id !== id && other.parts.some(part => own.some(text => collide(text, part))));
  return new Set(parts.filter(isCovered).map(({ id }) => id));
}

const near = (parts: readonly Part[], others: readonly Part[]): Part[] => {
  const [from, to] = [Math.min(...parts.map(part => part.from)), Math.max(...parts.map(part => part.to))];
  return others.filter(other => other.from < to && from < other.to);
};

/**
 * The place of a new milestone or bracket, as little taller as it takes to cover no texts; as it is when none is free. Where
 * lines are in its way above the bar, a milestone hangs below it.
 */
export function freeMilestone(timeline: Shape, milestone: Shape, others: readonly Part[]): Place {
  const width = textWidthOf(milestone, 0);
  const placeAt = (h: number, headDown: boolean): Place => {
    const box = markerBox(timeline, { ...milestone, h }, headDown);
    return { h, headDown, parts: partsIn(timeline, milestone, box, headDown, width) };
  };
  const usual = placeAt(milestone.h, false);
  const beside = near(usual.parts, others);
  const texts = beside.filter(({ is }) => is !== 'line');
  // Lines are kept off texts where that can be; else at least the texts are kept off each other.
  for (const others of [beside, texts]) {
    for (const headDown of isBracket(milestone) ? [false] : [false, true]) {
      for (let h = milestone.h; h <= FURTHEST; h = rounded(h + STEP, 4)) {
        const place = placeAt(h, headDown);
        const parts = others === texts ? place.parts.filter(({ is }) => is === 'text') : place.parts;
        if (isFree(parts, others, headDown)) return place;
      }
    }
  }
  return usual;
}

/** How tall an interval is that stands off the bar. */
const LIFTED_H = 0.5;

/** The place of a new interval: on the bar, or above or below it as near as others leave room; nothing when none is free. */
export function freeInterval(timeline: Shape, interval: Shape, others: readonly Part[]): Place | undefined {
  if (isBracket(interval)) return freeMilestone(timeline, interval, others);
  const width = textWidthOf(interval, markerBox(timeline, interval).w);
  const placeAt = (h: number, headDown: boolean, lift?: number): Place => {
    const { lift: _, ...sol } = interval.sol!;
    const lifted = { ...interval, h, sol: { ...sol, ...(lift !== undefined && { lift }) } };
    const box = markerBox(timeline, lifted, headDown);
    return {
      h,
      headDown,
      ...(lift !== undefined && { lift }),
      parts: partsIn(timeline, interval, box, headDown, width),
    };
  };
  const onBar = placeAt(interval.h, false);
  const beside = near(onBar.parts, others);
  if (isFree(onBar.parts, beside, false)) return onBar;
  const record = recordOf(timeline);
  const hasMarks = record.showTicks !== false && record.showTickDates !== false;
  const h = Math.min(interval.h, LIFTED_H);
  const nearest = [false, true].map(headDown => placeAt(h, headDown, NEAREST));
  for (let lift = NEAREST; lift <= FURTHEST; lift = rounded(lift + STEP, 4)) {
    for (const { headDown, parts } of nearest) {
      const by = headDown ? NEAREST - lift : lift - NEAREST;
      const moved = parts.map(part => ({ ...part, bottom: part.bottom + by, top: part.top + by }));
      if (isFree(moved, beside, hasMarks)) return { h, headDown, lift, parts: moved };
    }
  }
  return undefined;
}

/** Gives a marker of a draft page a place; whoever calls puts it there. */
export function takePlace(marker: Shape, { h, lift }: Place): void {
  marker.h = h;
  if (lift !== undefined) marker.sol!.lift = lift;
  else delete marker.sol!.lift;
  // The name stays at the line, however tall the bracket is.
  if (isBracket(marker)) marker.style = { ...marker.style, block: { ...marker.style?.block, vAlign: 'bottom' } };
}
