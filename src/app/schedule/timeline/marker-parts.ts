import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { endDatesBelow, markDatesBelow } from '../../generators/business/timeline.ts';
import { intervalLabels, milestoneLabels, raiseOf } from '../../generators/business/timeline-labels.ts';
import { milestoneSize, roomInBody } from '../../generators/business/timeline-markers.ts';
import { measuredWidth } from '../../generators/text-width.ts';
import { daysBetween } from '../../lib/days.ts';
import { boxWithin, isUpsideDown, TOLERANCE } from '../place-in.ts';
import { isBracket, isCaption, isDated, isTimeline, markerKind, markerType, recordOf } from './record.ts';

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
  /** Of the body of an interval with its name beside it. */
  isAside?: boolean;
}

/** Beside a text, in both directions together. */
const AIR = 0.08;
/** Above and below a name that stands beside its bar. */
const BESIDE = 0.02;
/** So much of that a line may take that passes a text. */
const PASSING = 0.03;
/** Half the thickness of the thickest bar: what lies within covers it. */
export const BAR = 0.17;
/** Where the dates below a timeline end at least. */
const MARKS = 0.42;

/** Intervals that follow each other may share such a part of their length, or a day. */
const SHARED = 0.1;

/** What dates below a timeline take up: along it, and from its middle down. */
export type Marks = readonly { from: number; to: number; depth: number }[];

/** The row of dates at the marks, which is kept free as a whole, and the days at the ends. */
export function marksOf(timeline: Shape): Marks {
  const { showTicks, showTickDates } = recordOf(timeline);
  const depthOf = ({ y, h }: Rect) => y + h - timeline.h / 2 + 0.04;
  // A line stays free below them: a marker that hangs there would seem to have two dates.
  const ends = endDatesBelow(timeline).map(date => ({
    from: date.x,
    to: date.x + date.w,
    depth: depthOf(date) + date.h,
  }));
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
  const [left, right] = [Math.min(...boxes.map(box => box.x)), Math.max(...boxes.map(box => box.x + box.w))];
  return {
    width: right - left + AIR,
    bottom: h - Math.max(...boxes.map(box => box.y + box.h)),
    top: h - Math.min(...boxes.map(box => box.y)),
    shift: (left + right - w) / 2,
    // As far as from its own bar.
    ...(name && { air: Math.max(0, 0.5 * h - name.y - name.h) + 0.02 }),
  };
}

/** What a marker takes up in a box of its timeline's. */
export function partsIn(timeline: Shape, marker: Shape, { x, y, w, h }: Rect, headDown: boolean): Part[] {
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
    const isAside = Boolean(marker.sol?.aside);
    // Off the bar, bodies that lie on each other would look like one.
    const top = 0.5 * h + (isAside ? 0.02 : marker.sol?.lift ? 0.06 : 0);
    parts = [{ from: x, to: x + w, bottom: 0, top, is: 'body', day, ...(isAside && { isAside }) }, text];
    const raise = raiseOf(marker);
    if (raise > 0) parts.push({ ...around(middle, 0.04), bottom: 0.5 * h, top: 0.5 * h + raise, is: 'line' });
    else if (isAside) parts.push({ ...text, bottom: bottom - BESIDE, top: text.top + BESIDE, is: 'air' });
    else parts.push({ ...around(middle, width + 2 * air), bottom, top: text.top + air, is: 'air' });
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

/** What is written above or below a timeline, in its box; what lies on its bar is in nobody's way. */
function captionIn(timeline: Shape, caption: Shape, { x, y, w, h }: Rect): Part[] {
  const { char, para } = caption.style ?? {};
  const size = char?.size ?? 12;
  const lines = plainTextOf(caption)
    .split('\n')
    .map(line => measuredWidth(line, size, char));
  const width = Math.min(w, Math.max(...lines));
  const height =
    lines.reduce((sum, line) => sum + Math.max(1, Math.ceil(line / Math.max(w, 0.1))), 0) * ((1.2 * size) / 72);
  const from = para?.align === 'left' ? x : para?.align === 'right' ? x + w - width : x + (w - width) / 2;
  const middle = timeline.h / 2 - y - h / 2;
  const part: Part = { from, to: from + width, bottom: middle - height / 2, top: middle + height / 2, is: 'text' };
  return part.bottom > BAR || part.top < -BAR ? [part] : [];
}

/** What other timelines and captions among some shapes of a page take up beside one, with their dates and markers. */
export const partsBeside = (page: Page, timeline: Shape, ids: readonly string[]): Part[] =>
  ids.flatMap((id): Part[] => {
    const shape = page.shapes[id];
    if (!shape || shape.hidden || id === timeline.id || shape.sol?.tl === timeline.id) return [];
    const box = boxWithin(page, timeline, shape);
    if (isCaption(shape)) return captionIn(timeline, shape, box);
    const top = timeline.h / 2 - box.y;
    if (isTimeline(shape)) return [{ from: box.x, to: box.x + box.w, bottom: top - box.h, top, is: 'text' }];
    if (!isDated(shape)) return [];
    // Bars of others are no bars of this one.
    return partsIn(timeline, shape, box, isUpsideDown(page, timeline, shape)).map(part =>
      part.is === 'body' ? { ...part, is: 'text' } : part,
    );
  });

/** All that these take up on a timeline or beside it. */
export const partsAround = (page: Page, timeline: Shape, ids: readonly string[]): Part[] => [
  ...partsOn(page, timeline, ids),
  ...partsBeside(page, timeline, ids),
];

const isOnBar = ({ bottom, top }: Part): boolean => bottom > -BAR && top < BAR + 0.01;

/** Whether it is the body of an interval on the bar. */
export const isRowBody = (part: Part): boolean => part.is === 'body' && isOnBar(part);

/** Whether two parts would cover or cross each other if they were equally high. */
export function areInLine(a: Part, b: Part): boolean {
  if ((a.is === 'air' && b.is !== 'body') || (b.is === 'air' && a.is !== 'body')) return false;
  const shared = Math.min(a.to, b.to) - Math.max(a.from, b.from);
  if (!isRowBody(a) || !isRowBody(b)) return shared > ((a.is === 'line') === (b.is === 'line') ? 0.001 : PASSING);
  const shorter = Math.min(a.to - a.from, b.to - b.from);
  return shared > Math.max(SHARED * shorter, Math.min(1.01 * (a.day ?? 0), shorter / 2));
}

export const collide = (a: Part, b: Part): boolean =>
  a.bottom < b.top - TOLERANCE && b.bottom < a.top - TOLERANCE && areInLine(a, b);

/** Whether something of a marker covers dates below the bar. */
export const isOverMarks = (parts: readonly Part[], marks: Marks): boolean =>
  parts.some(
    ({ is, bottom, top, from, to }) =>
      is !== 'line' &&
      is !== 'air' &&
      bottom < -BAR &&
      marks.some(mark => from < mark.to && mark.from < to && top > -mark.depth + TOLERANCE),
  );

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
