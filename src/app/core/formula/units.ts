import { inchesIn } from '../../lib/length-units.ts';
import type { FormulaUnit } from './types.ts';

/** What may follow a number in a formula, in the order in which it is tried. */
export const UNIT_SUFFIXES: readonly (readonly [FormulaUnit, readonly string[]])[] = [
  ['in', ['in.', 'inches', 'inch', 'in', '"']],
  ['ft', ['ft.', 'feet', 'foot', 'ft', "'"]],
  ['yd', ['yd.', 'yards', 'yard', 'yd']],
  ['mi', ['mi.', 'miles', 'mile', 'mi']],
  ['mm', ['mm']],
  ['cm', ['cm']],
  ['km', ['km']],
  ['m', ['m']],
  ['pt', ['pt.', 'points', 'point', 'pt']],
  ['pc', ['pc', 'picas', 'pica']],
  ['deg', ['deg.', 'degrees', 'degree', 'deg', '°']],
  ['rad', ['rad.', 'radians', 'radian', 'rad']],
  ['%', ['%']],
];

/** What formula text writes after a number in this unit. */
export const UNIT_ABBREVIATIONS: Readonly<Partial<Record<FormulaUnit, string>>> = {
  in: 'in',
  ft: 'ft',
  yd: 'yd',
  mi: 'mi',
  mm: 'mm',
  cm: 'cm',
  m: 'm',
  km: 'km',
  pt: 'pt',
  pc: 'pc',
  deg: 'deg',
  rad: 'rad',
  '%': '%',
};

/** A number in its unit to inches, radians or a fraction; numbers of other units stay. */
export function toBase(value: number, unit: FormulaUnit): number {
  if (!unit) return value;
  if (unit === 'deg') return (value * Math.PI) / 180;
  if (unit === '%') return value / 100;
  return value * inchesIn(unit);
}

/** The way back from `toBase`. */
export function fromBase(value: number, unit: FormulaUnit): number {
  if (!unit) return value;
  if (unit === 'deg') return (value * 180) / Math.PI;
  if (unit === '%') return value * 100;
  return value / inchesIn(unit);
}
