import { PER_INCH } from '../../lib/length-units.ts';
import { numberText } from '../../lib/region.ts';
import { withPoints } from '../../lib/typed-number.ts';
import { isMetric } from '../model/page-scale.ts';
import { FARTHEST } from '../records/kind.ts';
import { store } from '../store/store.ts';
import type { Page, Point } from '../types/index.ts';

/** Canvas pixels per inch at zoom 1. */
export const PPI = 96;

export interface UnitDef {
  id: string;
  label: string;
  abbr: string;
  perInch: number;
  /** Ruler and grid steps in that unit, ascending. */
  steps: number[];
}

const UNIT_LIST: readonly UnitDef[] = [
  {
    id: 'in',
    label: 'Inches',
    abbr: 'in.',
    perInch: PER_INCH.in,
    steps: [1 / 32, 1 / 16, 1 / 8, 1 / 4, 1 / 2, 1, 2, 5, 10, 20, 50, 100],
  },
  {
    id: 'ft',
    label: 'Feet',
    abbr: 'ft.',
    perInch: PER_INCH.ft,
    steps: [1 / 48, 1 / 24, 1 / 12, 1 / 4, 1 / 2, 1, 2, 5, 10, 20, 50, 100, 200, 500],
  },
  {
    id: 'mm',
    label: 'Millimeters',
    abbr: 'mm',
    perInch: PER_INCH.mm,
    steps: [0.5, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000],
  },
  {
    id: 'cm',
    label: 'Centimeters',
    abbr: 'cm',
    perInch: PER_INCH.cm,
    steps: [0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100],
  },
  {
    id: 'm',
    label: 'Meters',
    abbr: 'm',
    perInch: PER_INCH.m,
    steps: [0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100],
  },
  { id: 'pt', label: 'Points', abbr: 'pt', perInch: PER_INCH.pt, steps: [1, 2, 6, 12, 36, 72, 144, 360, 720] },
  { id: 'pc', label: 'Picas', abbr: 'p', perInch: PER_INCH.pc, steps: [0.5, 1, 2, 3, 6, 12, 24, 60] },
];

/** Units that no page is measured in, but that the drawing scales of maps and sites may have. */
const FAR_UNITS: readonly UnitDef[] = [
  {
    id: 'yd',
    label: 'Yards',
    abbr: 'yd.',
    perInch: PER_INCH.yd,
    steps: [1 / 36, 1 / 12, 1 / 4, 1 / 2, 1, 2, 5, 10, 20, 50, 100, 200, 500],
  },
  {
    id: 'mi',
    label: 'Miles',
    abbr: 'mi.',
    perInch: PER_INCH.mi,
    steps: [0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100],
  },
  {
    id: 'km',
    label: 'Kilometers',
    abbr: 'km',
    perInch: PER_INCH.km,
    steps: [0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 50, 100],
  },
];

const byId = (units: readonly UnitDef[]): Readonly<Record<string, UnitDef>> =>
  Object.fromEntries(units.map(unit => [unit.id, unit]));

/** The display units by id. */
export const UNITS = byId(UNIT_LIST);

const ALL_UNITS = byId([...UNIT_LIST, ...FAR_UNITS]);

/** What says how lengths are shown. */
export type Measured = Pick<Page, 'units' | 'scale'>;

const unitById = (id: string): UnitDef => (Object.hasOwn(ALL_UNITS, id) ? ALL_UNITS[id]! : UNITS.in!);

/** The unit in which the page's lengths are shown. */
export const unitOf = ({ scale, units }: Measured): UnitDef => unitById(scale?.unit ?? units);

/** Drawing units for each page inch; 1 without a drawing scale. */
export const drawingPerPage = ({ scale }: Pick<Page, 'scale'>): number => (scale ? scale.drawing / scale.page : 1);

const perInch = (page: Measured) => (page.scale ? drawingPerPage(page) : unitOf(page).perInch);

/** Page inches as a number in the page's unit and scale. */
export const toUnits = (page: Measured, inches: number): number => inches * perInch(page);

const fromUnits = (page: Measured, value: number): number => value / perInch(page);

const WORDS: Readonly<Record<string, string>> = {
  in: 'in',
  inch: 'in',
  inches: 'in',
  '"': 'in',
  ft: 'ft',
  feet: 'ft',
  "'": 'ft',
  mm: 'mm',
  cm: 'cm',
  m: 'm',
  pt: 'pt',
  p: 'pc',
  pc: 'pc',
};

const FEET_AND_INCHES = /^(-?)(\d+(?:\.\d*)?)\s*(?:'|feet|ft\.?)(?:\s*(\d+(?:\.\d*)?)\s*(?:"|inches|inch|in\.?))?$/;
const NUMBER_AND_WORD = /^(-?(?:\d+(?:\.\d*)?|\.\d+))\s*([a-z'"]+\.?)?\.?$/;

function parsePart(page: Measured, text: string): number | null {
  const feet = FEET_AND_INCHES.exec(text);
  if (feet) {
    const length = Number(feet[2]) + Number(feet[3] ?? 0) / 12;
    return inInches(page, feet[1] ? -length : length, UNITS.ft!);
  }
  const [, number, word] = NUMBER_AND_WORD.exec(text) ?? [];
  if (number === undefined) return null;
  if (!word) return inInches(page, Number(number), unitOf(page));
  const unit = word.replace(/\.$/, '');
  const own = unitOf(page);
  if (unit === own.id) return inInches(page, Number(number), own);
  return Object.hasOwn(WORDS, unit) ? inInches(page, Number(number), UNITS[WORDS[unit]!]!) : null;
}

/** On a page with a drawing scale every typed length is one of the drawing. */
function inInches(page: Measured, value: number, unit: UnitDef): number {
  return page.scale ? fromUnits(page, (value * unitOf(page).perInch) / unit.perInch) : value / unit.perInch;
}

/** Page inches of a typed length, or null when it is none that a page can have. Lengths may be added and subtracted. */
export function parseLen(page: Measured, typed: string): number | null {
  const inches = parseSum(page, withPoints(typed));
  return inches !== null && Math.abs(inches) <= FARTHEST ? inches : null;
}

function parseSum(page: Measured, typed: string): number | null {
  const text = typed.trim().toLowerCase();
  if (!/\S\s*\+|\s-\s/.test(text)) return parsePart(page, text);
  let sum = 0;
  let sign = 1;
  for (const part of text.split(/(\+|\s-\s)/)) {
    if (part === '+' || part.trim() === '-') {
      sign = part === '+' ? 1 : -1;
      continue;
    }
    const length = parsePart(page, part.trim());
    if (length === null) return null;
    sum += sign * length;
  }
  return sum;
}

/** A length in the page's unit and scale. */
export const fmtLen = (page: Measured, inches: number, decimals = 3): string =>
  `${numberText(toUnits(page, inches), decimals)} ${unitOf(page).abbr}`;

/** Degrees in the unit of the settings. */
export function fmtAngle(degrees: number, decimals = 2): string {
  if (store.settings.unitAngle !== 'rad') return `${numberText(degrees, decimals)}°`;
  return `${numberText((degrees * Math.PI) / 180, Math.max(decimals, 4))} rad`;
}

type Ruled = Measured & Pick<Page, 'rg' | 'h'>;

/** Pixels between the lines of the grid at least: what is drawn is what snaps. */
const CLOSEST_LINES = 14;

/** Page inches between grid lines that are at least so many pixels apart at the present zoom. */
export function gridStep(page: Omit<Ruled, 'h'>, minPixels = CLOSEST_LINES, axis: 'h' | 'v' = 'h'): number {
  const { rg = {} } = page;
  const mode = axis === 'h' ? rg.gridH : rg.gridV;
  const fixed = (axis === 'h' ? rg.fixedH : rg.fixedV) ?? 0;
  if (mode === 'fixed' && fixed > 0) return fixed;
  const target = minPixels * (mode === 'fine' ? 0.5 : mode === 'coarse' ? 2 : 1);
  const least = ((axis === 'h' ? rg.minH : rg.minV) ?? 0) - 1e-9;
  const steps = unitOf(page).steps.map(step => fromUnits(page, step));
  const isWide = (step: number) => step * PPI * store.zoom >= target && step >= least;
  const found = steps.find(isWide);
  if (found !== undefined) return found;
  // On maps the steps go on by tens.
  let step = steps.at(-1)!;
  while (step > 0 && !isWide(step)) step *= 10;
  return step;
}

/** Pixels between the numbers of a ruler at least. */
export const CLOSEST_NUMBERS = 50;
const MOST_BETWEEN = 10;

/** So many steps of the grid lie between two heavy lines, which stand where the ruler has a number. */
export function heavyEvery(page: Measured, step: number): number {
  if (!isMetric(unitOf(page).id)) return 4;
  const number = gridStep({ units: page.units, scale: page.scale }, CLOSEST_NUMBERS);
  const isAtNumber = (steps: number) => Math.abs((steps * step) / number - Math.round((steps * step) / number)) < 1e-6;
  for (let steps = 2; steps <= MOST_BETWEEN; steps++) if (isAtNumber(steps)) return steps;
  return 5;
}

/** Page inches, across and down, between a shape and its next copy: a length that keeps to the page's unit. */
export const copyStep = (page: Measured): number => (isMetric(unitOf(page).id) ? 5 / PER_INCH.mm : 0.25);

export const snapToGrid = (value: number, step: number, origin = 0): number =>
  Math.round((value - origin) / step) * step + origin;

/** Where the grid begins, as a page point. */
export const gridOrigin = ({ rg, h }: Pick<Page, 'rg' | 'h'>): Point => ({
  x: rg?.originX ?? 0,
  y: h - (rg?.originY ?? 0),
});

/** Where the rulers begin, as a page point. */
export const rulerZero = ({ rg, h }: Pick<Page, 'rg' | 'h'>): Point => ({ x: rg?.zeroX ?? 0, y: h - (rg?.zeroY ?? 0) });
