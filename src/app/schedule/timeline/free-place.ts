import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { endDatesBelow, markDatesBelow } from '../../generators/business/timeline.ts';
import { intervalLabels, milestoneLabels, raiseOf } from '../../generators/business/timeline-labels.ts';
import { milestoneSize, roomInBody } from '../../generators/business/timeline-markers.ts';
import { daysBetween } from '../../lib/days.ts';
import { rounded } from '../../lib/round.ts';
import { boxWithin, isUpsideDown, TOLERANCE } from '../place-in.ts';
import { markerBox } from './marker-place.ts';
import { isBracket, isInRow, markerKind, markerType, recordOf } from './record.ts';

/** Something on or beside a timeline: its reach along it, and from its middle upwards. */
export interface Part {
  from: number;
  to: number;
  bottom: number;
  top: number;
  /** Air beyond a name keeps other bars away: it would seem to be theirs. */
  is: 'text' | 'line' | 'body' | 'air';
  /** How long a day is, of the body of an interval. */
  day?: number;
}

/** Where a marker can stand, and what it takes up there. */
export interface Place {
  h: number;
  /** How far off the middle of the timeline it begins; on the bar when absent. */
  lift?: number;
  /** How far above an interval its name begins; right above it when absent. */
  raise?: number;
  /** Its name stands to the left of its line or to the right, -1 or 1. */
  aside?: number;
  headDown: boolean;
  parts: Part[];
}

/** Beside a text, in both directions together. */
const AIR = 0.08;
/** So much of that a line may take that passes a text. */
const PASSING = 0.03;
/** Half the thickness of the thickest bar: what lies within covers it. */
const BAR = 0.17;
/** Where the dates below a timeline end at least. */
const MARKS = 0.42;

/** Where intervals off the bar begin. */
const NEAREST = 0.18;
const STEP = 0.05;
const FURTHEST = 6;
/** Intervals that follow each other may share such a part of their length, or a day. */
const SHARED = 0.1;

/** What dates below a timeline take up: along it, and from its middle down. */
type Marks = readonly { from: number; to: number; depth: number }[];

/** The row of dates at the marks, which is kept free as a whole, and the days at the ends. */
function marksOf(timeline: Shape): Marks {
  const { showTicks, showTickDates } = recordOf(timeline);
  const depthOf = ({ y, h }: Rect) => y + h - timeline.h / 2 + 0.04;
  const ends = endDatesBelow(timeline).map(date => ({ from: date.x, to: date.x + date.w, depth: depthOf(date) }));
  if (showTicks === false || showTickDates === false) return ends;
  const depth = Math.max(MARKS, ...markDatesBelow(timeline).map(depthOf));
  return [{ from: -Infinity, to: Infinity, depth }, ...ends];
}

const around = (middle: number, width: number) => ({ from: middle - width / 2, to: middle + width / 2 });

/** Letters stay upright in a marker that hangs: the top of what they have there is its foot. */
function turnedOver(marker: Shape): Shape {
  const vAlign = marker.style?.block?.vAlign;
  if (vAlign !== 'top' && vAlign !== 'bottom') return marker;
  const block = { ...marker.style!.block, vAlign: vAlign === 'top' ? 'bottom' : 'top' } as const;
  return { ...marker, style: { ...marker.style, block } };
}

/** What the name and the dates of a marker take up together, from the foot of its box upwards. */
function writingOf(
  marker: Shape,
  w: number,
  h: number,
  headDown: boolean,
): Pick<Part, 'bottom' | 'top'> & { width: number; shift?: number; air?: number } {
  const type = markerType(marker);
  const { name, dates } =
    markerKind(marker) === 'interval'
      ? intervalLabels(marker, w, h, roomInBody(type))
      : milestoneLabels(headDown ? turnedOver(marker) : marker, w, h, type);
  const boxes = [name, dates?.isInBody ? undefined : dates].filter(box => box !== undefined);
  if (boxes.length === 0) return { width: 0, bottom: h / 2, top: h / 2 };
  return {
    width: Math.max(...boxes.map(box => box.w)) + AIR,
    bottom: h - Math.max(...boxes.map(box => box.y + box.h)),
    top: h - Math.min(...boxes.map(box => box.y)),
    shift: (Math.min(...boxes.map(box => box.x)) + Math.max(...boxes.map(box => box.x + box.w)) - w) / 2,
    // As far as from its own bar.
    ...(name && { air: Math.max(0, 0.5 * h - name.y - name.h) + 0.02 }),
  };
}

/** What a marker takes up in a box of its timeline's. */
function partsIn(timeline: Shape, marker: Shape, { x, y, w, h }: Rect, headDown: boolean): Part[] {
  const middle = x + w / 2;
  const { width, bottom, top, shift = 0, air = 0 } = writingOf(marker, w, h, headDown);
  const text: Part = { ...around(middle + shift, width), bottom, top, is: 'text' };
  const upwards = timeline.h / 2 - y - h;
  const line = { bottom: BAR + 0.02, is: 'line' } as const;
  let parts: Part[];
  if (isBracket(marker)) {
    const top = 0.45 * h;
    parts = [
      { ...around(x, 0.02), ...line, top },
      { ...around(x + w, 0.02), ...line, top },
      { from: x, to: x + w, bottom: top - 0.02, top, is: 'line' },
      text,
    ];
  } else if (markerKind(marker) === 'interval') {
    const { start, end } = recordOf(timeline);
    const day = timeline.w / Math.max(1, daysBetween(start, end));
    // Off the bar, bodies that lie on each other would look like one.
    const top = 0.5 * h + (marker.sol?.lift ? 0.06 : 0);
    parts = [{ from: x, to: x + w, bottom: 0, top, is: 'body', day }, text];
    const raise = raiseOf(marker);
    if (raise > 0) parts.push({ ...around(middle, 0.04), bottom: 0.5 * h, top: 0.5 * h + raise, is: 'line' });
    else parts.push({ ...around(middle, width), bottom: text.top, top: text.top + air, is: 'air' });
  } else {
    const end = marker.sol?.aside ? top : bottom;
    parts = [{ ...around(middle, 0.04), bottom: BAR + milestoneSize(w) / 2, top: end, is: 'line' }, text];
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

/** Whether it is the body of an interval on the bar. */
export const isRowBody = (part: Part): boolean => part.is === 'body' && isOnBar(part);

function collide(a: Part, b: Part): boolean {
  if (a.bottom >= b.top - TOLERANCE || b.bottom >= a.top - TOLERANCE) return false;
  if ((a.is === 'air' && b.is !== 'body') || (b.is === 'air' && a.is !== 'body')) return false;
  const shared = Math.min(a.to, b.to) - Math.max(a.from, b.from);
  const isRow = isRowBody(a) && isRowBody(b);
  if (!isRow) return shared > ((a.is === 'line') === (b.is === 'line') ? 0.001 : PASSING);
  const shorter = Math.min(a.to - a.from, b.to - b.from);
  return shared > Math.max(SHARED * shorter, Math.min(1.01 * (a.day ?? 0), shorter / 2));
}

/** Whether something of a marker covers dates below the bar. */
const isOverMarks = (parts: readonly Part[], marks: Marks): boolean =>
  parts.some(
    ({ is, bottom, top, from, to }) =>
      is !== 'line' &&
      is !== 'air' &&
      bottom < -BAR &&
      marks.some(mark => from < mark.to && mark.from < to && top > -mark.depth + TOLERANCE),
  );

/** Whether nothing of a marker covers others. */
function isFree(parts: readonly Part[], others: readonly Part[]): boolean {
  const mayCross = (a: Part, b: Part) => a.is === 'line' && b.is === 'line';
  return parts.every(part => others.every(other => mayCross(part, other) || !collide(part, other)));
}

/**
 * The markers of a page whose texts lie on other texts, on intervals, or on the dates of a timeline: its milestones, and
 * intervals that stand off the bar. Each comes with the markers, or the timeline, that it lies on.
 */
export function covered(page: Page, timeline: Shape, ids: readonly string[]): Map<string, readonly string[]> {
  const marks = marksOf(timeline);
  const parts = ids.map(id => ({
    id,
    parts: partsOn(page, timeline, [id]).filter(({ is }) => is === 'text' || is === 'body'),
  }));
  const under = ({ id, parts: own }: (typeof parts)[number]): string[] => {
    const marker = page.shapes[id];
    if (markerKind(marker) !== 'milestone' && !marker?.sol?.lift && !isInRow(marker)) return [];
    // Intervals that overlap on the bar are still to be read.
    const isOver = (a: Part, b: Part) => !(isRowBody(a) && isRowBody(b)) && collide(a, b);
    const isOn = (other: readonly Part[]) => other.some(part => own.some(text => isOver(text, part)));
    const others = parts.filter(other => other.id !== id && isOn(other.parts)).map(other => other.id);
    return isOverMarks(own, marks) ? [timeline.id, ...others] : others;
  };
  return new Map(parts.map(part => [part.id, under(part)] as const).filter(([, others]) => others.length > 0));
}

/** How bad it is that texts or bars cover each other, that a line runs through a text, or through a bar off the timeline. */
const DISORDER = { covered: 10, crossed: 3, passed: 1 };

/** Says how much of a marker covers or crosses others, or the dates below a timeline. */
export function disorderOn(timeline: Shape): (marker: readonly Part[], others: readonly Part[]) => number {
  const marks = marksOf(timeline);
  return (marker, others) => {
    let sum = isOverMarks(marker, marks) ? DISORDER.covered : 0;
    for (const a of marker) {
      for (const b of others) {
        if ((a.is === 'line' && b.is === 'line') || (isRowBody(a) && isRowBody(b)) || !collide(a, b)) continue;
        if (a.is !== 'line' && b.is !== 'line') sum += DISORDER.covered;
        else sum += a.is === 'text' || b.is === 'text' ? DISORDER.crossed : DISORDER.passed;
      }
    }
    return sum;
  };
}

/** How much of the markers of a timeline covers or crosses others, given the parts of each. */
export function disorderOf(timeline: Shape, markers: readonly (readonly Part[])[]): number {
  const disorder = disorderOn(timeline);
  return markers.reduce((sum, parts, i) => sum + disorder(parts, markers.slice(i + 1).flat()), 0);
}

const near = (parts: readonly Part[], others: readonly Part[]): Part[] => {
  const [from, to] = [Math.min(...parts.map(part => part.from)), Math.max(...parts.map(part => part.to))];
  return others.filter(other => other.from < to && from < other.to);
};

/** So much further above the bar a name goes before it stands below it, in inches. */
const BELOW = 0.5;

/**
 * The places that a milestone or bracket can take, the nearest first; `aside` puts names to the left or right of lines. `made`
 * keeps what was worked out, for who asks again about the same one.
 */
export function placesOf(
  timeline: Shape,
  milestone: Shape,
  below = BELOW,
  aside?: -1 | 1,
  made = new Map<string, Part[]>(),
): Iterable<Place> {
  const marks = marksOf(timeline);
  const order: [h: number, headDown: boolean][] = [];
  for (let h = milestone.h; h <= FURTHEST; h = rounded(h + STEP, 4)) {
    order.push([h, false]);
    const under = rounded(h - below, 4);
    if (under >= milestone.h && !isBracket(milestone)) order.push([under, true]);
  }
  if (order.length === 0) order.push([milestone.h, false]);
  const { aside: _, ...sol } = milestone.sol!;
  const side = aside && !isBracket(milestone) && { aside };
  const partsAt = (h: number, headDown: boolean): Part[] => {
    const key = `${h} ${headDown} ${aside}`;
    const known = made.get(key);
    if (known) return known;
    const marker = { ...placed(milestone, h, headDown), sol: { ...sol, ...side } };
    const parts = partsIn(timeline, marker, markerBox(timeline, marker, headDown), headDown);
    made.set(key, parts);
    return parts;
  };
  // All parts grow evenly with the height.
  const placeAt = (h: number, headDown: boolean): Place => {
    const [low, high] = [partsAt(milestone.h, headDown), partsAt(milestone.h + 1, headDown)];
    const grown = (part: Part, i: number, at: 'bottom' | 'top') =>
      part[at] + (h - milestone.h) * (high[i]![at] - part[at]);
    const parts = low.map((part, i) => ({ ...part, bottom: grown(part, i, 'bottom'), top: grown(part, i, 'top') }));
    return { h, headDown, ...side, parts };
  };
  return {
    *[Symbol.iterator]() {
      for (const [h, headDown] of order) {
        const place = placeAt(h, headDown);
        if (!headDown || !isOverMarks(place.parts, marks)) yield place;
      }
    },
  };
}

/** How often lines cross what others have there; nothing when texts or bars cover each other. */
export function crossings(parts: readonly Part[], others: readonly Part[]): number | undefined {
  let count = 0;
  for (const part of parts) {
    for (const other of others) {
      if ((part.is === 'line' && other.is === 'line') || !collide(part, other)) continue;
      if (part.is !== 'line' && other.is !== 'line') return undefined;
      count++;
    }
  }
  return count;
}

/** The nearest of some places at which no texts are covered and the fewest lines cross others; the first if there is none. */
export function bestPlace(places: Iterable<Place>, others: readonly Part[]): { place: Place; crossed: number } {
  let best: { place: Place; crossed: number } | undefined;
  let first: Place | undefined;
  let beside: Part[] | undefined;
  for (const place of places) {
    first ??= place;
    beside ??= near(place.parts, others);
    const crossed = crossings(place.parts, beside);
    if (crossed !== undefined && crossed < (best?.crossed ?? Infinity)) best = { place, crossed };
    if (crossed === 0) break;
  }
  return best ?? { place: first!, crossed: Infinity };
}

/** The place of a new milestone or bracket, as little taller as it takes to cover no texts; as it is when none is free. */
const freeMilestone = (timeline: Shape, milestone: Shape, others: readonly Part[]): Place =>
  bestPlace(placesOf(timeline, milestone), others).place;

/** How tall an interval is that stands off the bar. */
const LIFTED_H = 0.5;

/** How far from the bar the name of an interval on it may stand. */
const HIGHEST = 1.2;

/**
 * The place of a new interval: on the bar, or above or below it as near as others leave room; nothing when none is free.
 * `made` keeps what was worked out, for who asks again about the same interval.
 */
export function freeInterval(
  timeline: Shape,
  interval: Shape,
  others: readonly Part[],
  made = new Map<string, Place>(),
): Place | undefined {
  if (isBracket(interval)) return freeMilestone(timeline, interval, others);
  const { lift: _, raise: __, ...sol } = interval.sol!;
  const placeAt = (h: number, headDown: boolean, off: Pick<Place, 'lift' | 'raise'> = {}): Place => {
    const key = `${h} ${headDown} ${off.lift} ${off.raise}`;
    const known = made.get(key);
    if (known) return known;
    const lifted = { ...interval, h, sol: { ...sol, ...off } };
    const box = markerBox(timeline, lifted, headDown);
    const place = { h, headDown, ...off, parts: partsIn(timeline, lifted, box, headDown) };
    made.set(key, place);
    return place;
  };
  const onBar = placeAt(interval.h, false);
  const beside = near(onBar.parts, others);
  if (isFree(onBar.parts, beside)) return onBar;
  const marks = marksOf(timeline);
  // Short ones that follow each other stay together on the bar, with their names at several heights.
  const isRow = isFree(
    onBar.parts.filter(({ is }) => is === 'body'),
    beside.filter(({ is }) => is === 'body'),
  );
  for (let raise = 2 * STEP; isRow && raise <= HIGHEST; raise = rounded(raise + STEP, 4)) {
    const under = rounded(raise - BELOW, 4);
    for (const headDown of under > 0 ? [false, true] : [false]) {
      const place = placeAt(interval.h, headDown, { raise: headDown ? under : raise });
      if (!isOverMarks(place.parts, marks) && isFree(place.parts, beside)) return place;
    }
  }
  const h = Math.min(interval.h, LIFTED_H);
  const nearest = [false, true].map(headDown => placeAt(h, headDown, { lift: NEAREST }));
  for (let lift = NEAREST; lift <= FURTHEST; lift = rounded(lift + STEP, 4)) {
    for (const { headDown, parts } of nearest) {
      const by = headDown ? NEAREST - lift : lift - NEAREST;
      const moved = parts.map(part => ({ ...part, bottom: part.bottom + by, top: part.top + by }));
      if (!isOverMarks(moved, marks) && isFree(moved, beside)) return { h, headDown, lift, parts: moved };
    }
  }
  return undefined;
}

/** The place of a new marker beside what others take up. */
export const freePlaceOf = (timeline: Shape, marker: Shape, others: readonly Part[]): Place | undefined =>
  (markerKind(marker) === 'milestone' ? freeMilestone : freeInterval)(timeline, marker, others);

/** A marker with a height. The name of a milestone or a bracket stays at its line, however tall that is. */
function placed(marker: Shape, h: number, headDown: boolean): Shape {
  if (markerKind(marker) === 'interval' && !isBracket(marker)) return { ...marker, h };
  const vAlign = headDown ? 'top' : 'bottom';
  return { ...marker, h, style: { ...marker.style, block: { ...marker.style?.block, vAlign } } };
}

/** Gives a marker of a draft page a place; whoever calls puts it there. */
export function takePlace(marker: Shape, { h, lift, raise, aside, headDown }: Place): void {
  const { style } = placed(marker, h, headDown);
  marker.h = h;
  if (style !== marker.style) marker.style = style;
  if (markerKind(marker) === 'milestone') marker.sol!.found = { h, headDown };
  if (lift !== undefined) marker.sol!.lift = lift;
  else delete marker.sol!.lift;
  if (raise !== undefined) marker.sol!.raise = raise;
  else delete marker.sol!.raise;
  if (aside !== undefined) marker.sol!.aside = aside;
  else delete marker.sol!.aside;
}
