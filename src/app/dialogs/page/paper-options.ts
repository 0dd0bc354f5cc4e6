/*
 * Captions each paper with its size, in inches as 11" x 17", otherwise converted to one decimal
 * with the unit named once, as in 43.2 x 27.9 cm.
 */
import { PAPER } from '../../core/model/paper.ts';
import { fmtLen, type Measured, toUnits } from '../../core/view/units.ts';
import { numberText } from '../../lib/region.ts';

/** The papers with their sizes. */
export function paperOptions(measure: Measured): (readonly [paper: string, caption: string])[] {
  return Object.entries(PAPER).map(([name, [w, h]]) => {
    if (measure.units === 'in') return [name, `${name} (${w}" x ${h}")`];
    return [name, `${name} (${numberText(toUnits(measure, w), 1)} x ${fmtLen(measure, h, 1)})`];
  });
}
