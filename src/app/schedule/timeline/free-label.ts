import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { bracketLabel, milestoneLabel } from '../../generators/business/timeline-markers.ts';
import { textWidth } from '../../generators/text-width.ts';
import { rounded } from '../../lib/round.ts';
import { boxWithin } from '../place-in.ts';
import { markerBox } from './marker-place.ts';

/** Where the texts of a marker stand: along the timeline, and above its middle. */
export interface Label {
  from: number;
  to: number;
  bottom: number;
  top: number;
}

/** How tall a marker is, and where its texts stand then. */
export interface Place {
  h: number;
  label: Label;
}

function widthOf(marker: Shape, dates: string): number {
  const lines = plainTextOf(marker).split('\n');
  const widths = lines.map(line => textWidth(line, marker.style?.char?.size ?? 9));
  if (marker.sol?.showDate !== false) widths.push(textWidth(dates));
  return Math.max(...widths);
}

const around = ({ x, w }: Rect, width: number, [bottom, top]: readonly [number, number]): Label => ({
  from: x + (w - width) / 2,
  to: x + (w + width) / 2,
  bottom,
  top,
});

function milestoneIn(box: Rect, milestone: Shape): Label {
  const { sol = {} } = milestone;
  return around(box, widthOf(milestone, fmtDateAs(sol.date ?? '', sol.fmt)), milestoneLabel(box.h));
}

/** The labels of those among some shapes of a page that are milestones of a timeline. */
export const labelsOn = (page: Page, timeline: Shape, ids: readonly string[]): Label[] =>
  ids.flatMap(id => {
    const shape = page.shapes[id];
    const isSeen = shape?.sol?.kind === 'milestone' && shape.sol.tl === timeline.id && !shape.hidden;
    return isSeen ? milestoneIn(boxWithin(page, timeline, shape), shape) : [];
  });

const STEP = 0.05;
const TALLEST = 4;

/** The lowest place, from a height on, at which a label covers none of the others. */
function freePlace(from: number, labelAt: (h: number) => Label, others: readonly Label[]): Place | undefined {
  const { from: left, to: right } = labelAt(from);
  const near = others.filter(({ from, to }) => from < right && left < to);
  for (let steps = 0; from + steps * STEP <= TALLEST; steps++) {
    const h = rounded(from + steps * STEP, 4);
    const label = labelAt(h);
    if (near.every(({ bottom, top }) => label.top <= bottom || top <= label.bottom)) return { h, label };
  }
  return undefined;
}

/** The place of a new milestone, as little taller as it takes to cover none of the others; as it is when none is free. */
export function freeMilestone(timeline: Shape, milestone: Shape, others: readonly Label[]): Place {
  const box = markerBox(timeline, milestone);
  const labelAt = (h: number) => milestoneIn({ ...box, h }, milestone);
  return freePlace(box.h, labelAt, others) ?? { h: box.h, label: labelAt(box.h) };
}

/** The place on its bar for an interval that would cover no other, nor its texts; nothing when something is there. */
export function freeBlock(timeline: Shape, interval: Shape, others: readonly Label[]): Place | undefined {
  const box = markerBox(timeline, interval);
  const label = around(box, Math.max(box.w, intervalWidth(interval)), [0, box.h]);
  const isFree = others.every(({ from, to, bottom }) => to <= label.from || label.to <= from || label.top <= bottom);
  return isFree ? { h: box.h, label } : undefined;
}

/** A bracket that is lower would run through the texts on the bar. */
const LOWEST_BRACKET = 1.35;

/** The lowest place for a bracket, from its own height on, above the texts of others; nothing when none is free. */
export function freeBracket(timeline: Shape, interval: Shape, others: readonly Label[]): Place | undefined {
  const box = markerBox(timeline, interval);
  const width = Math.max(box.w, intervalWidth(interval));
  const lines = interval.sol?.showDate === false ? 1 : 2;
  return freePlace(Math.max(box.h, LOWEST_BRACKET), h => around(box, width, bracketLabel(h, lines)), others);
}

function intervalWidth(interval: Shape): number {
  const { start = '', end = '', fmt } = interval.sol ?? {};
  return widthOf(interval, [start, end].map(day => fmtDateAs(day, fmt)).join(' – '));
}
