import { shapeBounds } from '../../core/model/frame.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { axesOf, frameSeparators } from './chart.ts';
import { layoutCffFrame, setBox } from './layout.ts';

/** What ends so near to a line ends there. */
const A_LITTLE = 0.01;

/**
 * Makes room at a place along the lanes of a chart on a draft page: the phase that is there gets longer, later ones move on.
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
  const end = box[along] + box[length] + growth;
  setBox(page, id, { ...box, [length]: box[length] + growth }, changed);
  for (const separator of frameSeparators(now, frame)) {
    const phase = shapeBounds(now, separator);
    const was = phase[along] + phase[length];
    const start = phase[along] + (phase[along] >= line ? by : 0);
    const is = Math.min(end, was + (was >= line - A_LITTLE ? by : 0));
    setBox(page, separator.id, { ...phase, [along]: start, [length]: is - start }, changed);
  }
  layoutCffFrame(page, frame, changed);
}
