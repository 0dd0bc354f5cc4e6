import { pageScaleFactor } from '../../core/model/page-scale.ts';
import type { Page } from '../../core/types/index.ts';
import { inchesIn } from '../../lib/length-units.ts';
import { longNumberText, withDecimalSign } from '../../lib/region.ts';

/** The units offered for dimensions. */
export const DIM_UNITS: readonly (readonly [code: string, label: string])[] = [
  ['page', 'Drawing units'],
  ['ftin', 'Feet and inches'],
  ['in', 'Inches'],
  ['ft', 'Feet'],
  ['yd', 'Yards'],
  ['mi', 'Miles'],
  ['mm', 'Millimeters'],
  ['cm', 'Centimeters'],
  ['m', 'Meters'],
  ['km', 'Kilometers'],
];

/** 1/n is a step of an inch, "0." and zeros a number of decimals. */
export const DIM_PRECISIONS: readonly (readonly [code: string, label: string])[] = [
  ['', 'Default'],
  ...['1', '1/2', '1/4', '1/8', '1/16', '1/32', '1/64', '0', '0.0', '0.00', '0.000', '0.0000'].map(
    code => [code, code] as const,
  ),
];

/** Code, label, square inches of the unit and its text. */
const AREAS = [
  ['sqin', 'Square inches', 1, 'sq. in.'],
  ['sqft', 'Square feet', 144, 'sq. ft.'],
  ['sqyd', 'Square yards', 1296, 'sq. yd.'],
  ['acre', 'Acres', 6272640, 'acres'],
  ['sqmi', 'Square miles', 4014489600, 'sq. mi.'],
  ['sqmm', 'Square millimeters', 1 / 645.16, 'mm²'],
  ['sqcm', 'Square centimeters', 1 / 6.4516, 'cm²'],
  ['sqm', 'Square meters', 1550.0031, 'm²'],
  ['ha', 'Hectares', 15500031, 'ha'],
  ['sqkm', 'Square kilometers', 1550003100, 'km²'],
] as const;

export const AREA_UNITS: readonly (readonly [code: string, label: string])[] = [
  ['page', 'Drawing units'],
  ...AREAS.map(([code, label]) => [code, label] as const),
];
const AREA_UNIT_SQIN: Readonly<Record<string, number>> = Object.fromEntries(AREAS.map(a => [a[0], a[2]]));
const AREA_UNIT_LABELS: Readonly<Record<string, string>> = Object.fromEntries(AREAS.map(a => [a[0], a[3]]));

/** The unit and precision that one dimension asks for; nothing, "page" or "" leave it to the page. */
export interface DimFormat {
  units?: string;
  precision?: string;
  style?: string;
}

type ScaledPage = Pick<Page, 'scale' | 'units' | 'layout'>;

const DECIMALS = /^0(?:\.(0+))?$/;
const decimalsOf = (precision?: string): number | undefined => {
  const code = DECIMALS.exec(precision ?? '');
  return code ? (code[1]?.length ?? 0) : undefined;
};

/** The steps of an inch that a precision asks for, or 0 for decimals. */
function inchSteps(precision: string | undefined, byDefault: number): number {
  if (decimalsOf(precision) !== undefined) return 0;
  return precision === '1' ? 1 : Number(/^1\/(\d+)$/.exec(precision ?? '')?.[1]) || byDefault;
}

function fractionText(value: number, steps: number): string {
  const count = Math.round(value * steps);
  const whole = Math.floor(count / steps);
  const numerator = count % steps;
  if (numerator === 0) return String(whole);
  const divisor = greatestDivisor(numerator, steps);
  const fraction = `${numerator / divisor}/${steps / divisor}`;
  return whole ? `${whole} ${fraction}` : fraction;
}

const greatestDivisor = (a: number, b: number): number => (b === 0 ? a : greatestDivisor(b, a % b));

/** A length in inches as a dimension shows it, without its sign. */
export function fmtUnitLen(inches: number, unit: string, precision?: string): string {
  const n = Math.abs(inches);
  const decimals = decimalsOf(precision);
  if (unit === 'ftin') {
    const steps = inchSteps(precision, 2);
    const step = steps ? 1 / steps : 10 ** -(decimals ?? 0);
    const value = Math.round(n / step) * step;
    let feet = Math.floor(value / 12 + 1e-9);
    let rest = Math.max(0, value - 12 * feet);
    if (rest >= 12 - step / 2) {
      feet++;
      rest = 0;
    }
    return `${feet}'-${steps ? fractionText(rest, steps) : withDecimalSign(rest.toFixed(decimals ?? 0))}"`;
  }
  const steps = unit === 'in' ? inchSteps(precision, 16) : 0;
  if (steps) return `${fractionText(Math.round(n * steps) / steps, steps)}"`;
  // A half goes up, whatever is lost on the way through inches: 24.365 m and 26.365 m end alike.
  const text = (n / inchesIn(unit) + 1e-7).toFixed(decimals ?? (unit === 'mm' ? 0 : 2));
  return withDecimalSign(text) + (unit === 'in' ? '"' : unit === 'ft' ? "'" : ` ${unit}`);
}

/** The length in the world that a length on the page stands for, both in inches. */
const drawingLength = (page: Pick<Page, 'scale'>, inches: number): number => inches / pageScaleFactor(page);

/** The unit code in which a dimension of the page is shown. */
function dimUnit(page: ScaledPage, dim?: DimFormat): string {
  const chosen = [dim?.units, page.layout.dimUnits].find(unit => unit && unit !== 'page');
  if (chosen) return chosen;
  const unit = page.scale?.unit || page.units || 'in';
  if (unit === 'ft' || unit === 'yd') return 'ftin';
  return DIM_UNITS.some(([code]) => code === unit) ? unit : 'in';
}

/** The decimals with which parts are measured, and what of a unit is lost without being seen. */
const MEASURED: Readonly<Record<string, readonly [precision: string, lost: number]>> = {
  mm: ['0.00', 0.005],
  in: ['0.000', 0.0005],
};

/**
 * A page length as a dimension shows it, through the drawing scale. On engineering drawings a part is made as its dimensions
 * say: where nobody has chosen a precision, 7.5 mm aren't rounded to 8.
 */
export function dimText(page: ScaledPage, inches: number, dim?: DimFormat): string {
  const length = drawingLength(page, inches);
  const unit = dimUnit(page, dim);
  const precision = dim?.precision || page.layout.dimPrecision;
  const [decimals, lost] = (!precision && dim?.style === 'eng' && MEASURED[unit]) || [];
  if (!decimals || !lost) return fmtUnitLen(length, unit, precision);
  const steps = Math.abs(length / inchesIn(unit)) * (unit === 'in' ? 16 : 1);
  const isWhole = Math.abs(steps - Math.round(steps)) < lost * (unit === 'in' ? 16 : 1);
  return isWhole ? fmtUnitLen(length, unit) : fmtUnitLen(length, unit, decimals).replace(/0+(?=\D*$)/, '');
}

export function fmtDimAngle(degrees: number, dim: DimFormat): string {
  const n = Math.abs(degrees);
  const decimals = decimalsOf(dim.precision);
  return `${withDecimalSign(decimals === undefined ? String(Number(n.toFixed(1))) : n.toFixed(decimals))}°`;
}

const AREA_OF_LENGTH: Readonly<Record<string, string>> = {
  ftin: 'sqft',
  ft: 'sqft',
  yd: 'sqyd',
  mi: 'sqmi',
  mm: 'sqmm',
  cm: 'sqcm',
  m: 'sqm',
  km: 'sqkm',
};
const FINE_AREAS = new Set(['acre', 'sqmi', 'ha', 'sqkm', 'sqm']);

interface AreaValue {
  value: number;
  decimals: number;
  unit: string;
}

/** An area in square inches of the page in the unit for areas, through the drawing scale. */
export function areaValue(page: ScaledPage, area: number): AreaValue {
  const { areaUnits, areaPrecision } = page.layout;
  const unit = areaUnits && areaUnits !== 'page' ? areaUnits : (AREA_OF_LENGTH[dimUnit(page)] ?? 'sqin');
  const value = (Math.abs(area) * drawingLength(page, 1) ** 2) / (AREA_UNIT_SQIN[unit] ?? 1);
  const decimals = decimalsOf(areaPrecision) ?? (FINE_AREAS.has(unit) ? 2 : value < 10 ? 1 : 0);
  return { value, decimals, unit: AREA_UNIT_LABELS[unit] ?? unit };
}

/** The same as text. */
export function fmtArea(page: ScaledPage, area: number): string {
  const { value, decimals, unit } = areaValue(page, area);
  return `${longNumberText(value, decimals)} ${unit}`.trim();
}
