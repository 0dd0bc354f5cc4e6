import { stretchTo } from '../../core/layout/across-phases.ts';
import { setBox } from '../../core/layout/set-box.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { acrossPhases } from './across.ts';
import { axesOf, frameSeparators } from './chart.ts';
import { layoutCffFrame } from './layout.ts';

/** The least that is left of a phase whose room others need, so that its name can be read. */
export const LEAST_PART = 0.75;
/** What ends so near to a line ends there. */
const A_LITTLE = 0.01;

/**
 * Makes room at a place along the lanes of a chart on a draft page: the phase that is there gets longer with what lies across its end, later ones move on.
 * The chart itself grows by as much, or by `growth` where it has free room at its end.
 */
export function lengthen(
  page: Page,
  id: string,
  line: number,
  by: number,
  { growth = by, changed }: { growth?: number; changed?: Set<string> } = {},
): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length } = axesOf(frame);
  const box = shapeBounds(now, frame);
  const separators = frameSeparators(now, frame);
  // Free room at the end may be that of a phase, which keeps enough for its name.
  const least = separators.map(separator => {
    const phase = shapeBounds(now, separator);
    const start = phase[along] + (phase[along] >= line ? by : 0);
    return start + Math.min(phase[length], LEAST_PART);
  });
  const end = Math.max(box[along] + box[length] + growth, ...least);
  for (const [shape, span] of acrossPhases(now, frame)) {
    if (span.start >= line || span.end <= line) continue;
    stretchTo(page, shape, along, { ...span, end: span.end + by });
    changed?.add(shape);
  }
  setBox(page, id, { ...box, [length]: end - box[along] }, changed);
  for (const separator of separators) {
    const phase = shapeBounds(now, separator);
    const was = phase[along] + phase[length];
    const start = phase[along] + (phase[along] >= line ? by : 0);
    // The last phase goes on to the end of the chart, which may get more room than what is made at the place.
    const isLast = was >= box[along] + box[length] - A_LITTLE;
    const is = isLast ? end : Math.min(end, was + (was >= line - A_LITTLE ? by : 0));
    setBox(page, separator.id, { ...phase, [along]: start, [length]: is - start }, changed);
  }
  layoutCffFrame(page, frame, changed);
}
