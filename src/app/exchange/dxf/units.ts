import { isMetric, pageScaleFactor } from '../../core/model/page-scale.ts';
import type { Page, PageScale } from '../../core/types/index.ts';
import { inchesIn } from '../../lib/length-units.ts';

export type CadUnit = 'in' | 'ft' | 'yd' | 'mi' | 'mm' | 'cm' | 'm' | 'km';

/** The units that CAD drawings are read in, as they are offered. */
export const CAD_UNITS: readonly (readonly [id: CadUnit, label: string])[] = [
  ['in', 'Inches'],
  ['ft', 'Feet'],
  ['yd', 'Yards'],
  ['mi', 'Miles'],
  ['mm', 'Millimeters'],
  ['cm', 'Centimeters'],
  ['m', 'Meters'],
  ['km', 'Kilometers'],
];

/** Units by the code that stands in a file. */
export const INSUNITS_UNITS: Readonly<Record<number, CadUnit>> = {
  1: 'in',
  2: 'ft',
  3: 'mi',
  4: 'mm',
  5: 'cm',
  6: 'm',
  7: 'km',
  10: 'yd',
};

/** Feet for each inch on paper, in the scales of sites. */
export const FEET_PER_INCH = [10, 20, 30, 40, 50, 100, 200, 500, 1000, 2000, 5000, 10_000];

/** The usual scales in inches and feet: real inches for each page inch. */
const INCH_RATIOS = [
  ...[1, 2, 4, 8, 12, 16, 24, 32, 48, 64, 96, 128, 192],
  ...FEET_PER_INCH.map(feet => 12 * feet),
].sort((a, b) => a - b);

/** The same in metres. */
export const METRIC_RATIOS = [
  ...[1, 2, 5, 10, 20, 25, 50, 75, 100, 150, 200, 250, 300, 400, 500, 750, 1000, 1500, 2000, 2500, 5000],
  ...[10_000, 25_000, 50_000, 100_000, 250_000, 500_000, 1_000_000],
];

/** Real inches for each page inch of a page's drawing scale. */
export const pageRatio = (page: Pick<Page, 'scale'>): number => {
  const ratio = 1 / pageScaleFactor(page);
  // A scale of 1:100 in metres is 100 and not 99.99999999999999.
  const near = Number(ratio.toPrecision(12));
  return near > 0 && Number.isFinite(near) ? near : 1;
};

/** The usual scale at which something of a size fits into an area. All lengths in inches. */
export function fitRatio(w: number, h: number, areaW: number, areaH: number, metric: boolean): number {
  const ratio = Math.max(w / areaW, h / areaH);
  if (ratio <= 0.01) return 1;
  if (ratio <= 1) return 2 / Math.floor(2 / ratio);
  return (metric ? METRIC_RATIOS : INCH_RATIOS).find(usual => usual >= ratio * 0.9999) ?? Math.ceil(ratio);
}

/** Ratios that are given as a length on paper for each foot. */
const PER_FOOT = new Set([12, 16, 24, 32, 48, 64, 96, 128, 192, 384]);

/** The scale of a page that shows so many inches for each of its own; nothing for 1:1. */
export function scaleFor(ratio: number, unit: string): PageScale | undefined {
  if (Math.abs(ratio - 1) < 1e-9) return undefined;
  const scale = (page: number, drawing: number, inUnit: string): PageScale => ({
    page: Number(page.toPrecision(10)),
    drawing: Number(drawing.toPrecision(10)),
    unit: inUnit,
  });
  if (isMetric(unit)) {
    // Pages measure in metres at most.
    const shown = unit === 'km' ? 'm' : unit;
    return scale(1, ratio / inchesIn(shown), shown);
  }
  if (ratio >= 12) return PER_FOOT.has(ratio) ? scale(12 / ratio, 1, 'ft') : scale(1, ratio / 12, 'ft');
  return ratio < 1 ? scale(1 / ratio, 1, 'in') : scale(1, ratio, 'in');
}
