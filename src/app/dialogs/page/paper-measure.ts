import { PAPER } from '../../core/model/paper.ts';
import { fmtLen, type Measured, toUnits, unitOf } from '../../core/view/units.ts';
import { rounded } from '../../lib/round.ts';

/** Nobody measures a sheet of paper in them. */
const SMALLER: Readonly<Record<string, string>> = { ft: 'in', m: 'cm' };

/** Lengths on paper have the unit of the page, and never its drawing scale. */
export function paperMeasure(page: Measured): Measured {
  const { id } = unitOf(page);
  return { units: SMALLER[id] ?? id };
}

/** The papers with their sizes. */
export function paperOptions(measure: Measured): (readonly [paper: string, caption: string])[] {
  return Object.entries(PAPER).map(([name, [w, h]]) => {
    if (measure.units === 'in') return [name, `${name} (${w}" x ${h}")`];
    return [name, `${name} (${rounded(toUnits(measure, w), 1)} x ${fmtLen(measure, h, 1)})`];
  });
}
