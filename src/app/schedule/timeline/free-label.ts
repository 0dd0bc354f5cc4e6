import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { milestoneLabel } from '../../generators/business/timeline-markers.ts';
import { textWidth } from '../../generators/text-width.ts';
import { boxWithin } from '../place-in.ts';
import { markerBox, placeMarker } from './marker-place.ts';

/** Where a milestone's text and date stand: along the timeline, and how tall the milestone is. */
export interface Label {
  from: number;
  to: number;
  h: number;
}

/** The label of a milestone that stands on a timeline; `page` is needed for one that the user may have put elsewhere. */
export function labelOf(timeline: Shape, milestone: Shape, page?: Page): Label {
  const { x, w, h } = page ? boxWithin(page, timeline, milestone) : markerBox(timeline, milestone);
  const { date = '', fmt, showDate } = milestone.sol ?? {};
  const lines = plainTextOf(milestone).split('\n');
  const widths = lines.map(line => textWidth(line, milestone.style?.char?.size ?? 9));
  if (showDate !== false) widths.push(textWidth(fmtDateAs(date, fmt)));
  const half = Math.max(...widths) / 2;
  return { from: x + w / 2 - half, to: x + w / 2 + half, h };
}

const STEP = 0.05;
const TALLEST = 4;

/** The least height, from its own on, at which a label covers none of the others; its own when there is none. */
function freeHeight(label: Label, others: readonly Label[]): number {
  const near = others.filter(({ from, to }) => from < label.to && label.from < to).map(({ h }) => milestoneLabel(h));
  for (let steps = 0; label.h + steps * STEP <= TALLEST; steps++) {
    const h = Number((label.h + steps * STEP).toFixed(4));
    const [bottom, top] = milestoneLabel(h);
    if (near.every(([from, to]) => top <= from || to <= bottom)) return h;
  }
  return label.h;
}

/** Lets a new milestone of a draft page grow until its label covers none of the others; gives its label. */
export function freeLabel(page: Page, timeline: Shape, milestone: Shape, others: readonly Label[]): Label {
  const label = labelOf(timeline, milestone);
  const h = freeHeight(label, others);
  if (h !== milestone.h) {
    milestone.h = h;
    placeMarker(page, timeline, milestone);
  }
  return { ...label, h };
}
