import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Rect, Shape } from '../../core/types/index.ts';
import { fmtDateAs } from '../../generators/business/date-format.ts';
import { milestoneLabel } from '../../generators/business/timeline-markers.ts';
import { textWidth } from '../../generators/text-width.ts';
import { rounded } from '../../lib/round.ts';
import { boxWithin } from '../place-in.ts';
import { markerBox } from './marker-place.ts';

/** Where a milestone's text and date stand: along the timeline, and how tall the milestone is. */
export interface Label {
  from: number;
  to: number;
  h: number;
}

function labelIn({ x, w, h }: Rect, milestone: Shape): Label {
  const { style, sol = {} } = milestone;
  const lines = plainTextOf(milestone).split('\n');
  const widths = lines.map(line => textWidth(line, style?.char?.size ?? 9));
  if (sol.showDate !== false) widths.push(textWidth(fmtDateAs(sol.date ?? '', sol.fmt)));
  const half = Math.max(...widths) / 2;
  return { from: x + w / 2 - half, to: x + w / 2 + half, h };
}

/** The labels of those among some shapes of a page that are milestones of a timeline. */
export const labelsOn = (page: Page, timeline: Shape, ids: readonly string[]): Label[] =>
  ids.flatMap(id => {
    const shape = page.shapes[id];
    const isSeen = shape?.sol?.kind === 'milestone' && shape.sol.tl === timeline.id && !shape.hidden;
    return isSeen ? labelIn(boxWithin(page, timeline, shape), shape) : [];
  });

const STEP = 0.05;
const TALLEST = 4;

/** The label of a new milestone, as little taller as it takes to cover none of the others; as it is when none is free. */
export function freeLabel(timeline: Shape, milestone: Shape, others: readonly Label[]): Label {
  const label = labelIn(markerBox(timeline, milestone), milestone);
  const near = others.filter(({ from, to }) => from < label.to && label.from < to).map(({ h }) => milestoneLabel(h));
  for (let steps = 0; label.h + steps * STEP <= TALLEST; steps++) {
    const h = rounded(label.h + steps * STEP, 4);
    const [bottom, top] = milestoneLabel(h);
    if (near.every(([from, to]) => top <= from || to <= bottom)) return { ...label, h };
  }
  return label;
}
