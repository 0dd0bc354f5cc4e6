import type { PathSource } from '../../../core/catalogue/master.ts';
import { rounded } from '../../../lib/round.ts';
import { glass, outlineOnly, planCircle, planRect, planRoundRect } from './figures.ts';

// Things that stand in several stencils.

/** A burner in a square place of a cooktop. */
export const burner = (cx: number, cy: number, place: number): PathSource =>
  outlineOnly(planCircle(cx, cy, 0.32 * place) + planCircle(cx, cy, 0.16 * place));

/** Four burners. */
export const burnerRings = (x: number, y: number, w: number, h: number): PathSource[] =>
  [0.25, 0.75].flatMap(row => [0.25, 0.75].map(column => burner(x + column * w, y + row * h, Math.min(w, h) / 2)));

/** A bed for two, its cover turned back at a corner. */
export const bedFigure = (w: number, h: number): PathSource[] => [
  planRect(0, 0, w, h),
  planRoundRect(0.08 * w, 3, 0.38 * w, 10, 3),
  planRoundRect(0.54 * w, 3, 0.38 * w, 10, 3),
  `M0 ${0.3 * h}H${w}M0 ${0.3 * h}L${0.15 * w} ${0.42 * h}H${w}`,
];

/** A car with its nose up. */
export const carFigure = (w: number, h: number): PathSource[] => [
  planRoundRect(0, 0, w, h, 0.22 * w),
  glass(`M${0.1 * w} ${0.24 * h}H${0.9 * w}L${0.84 * w} ${0.4 * h}H${0.16 * w}Z`),
  glass(`M${0.16 * w} ${0.74 * h}H${0.84 * w}L${0.9 * w} ${0.84 * h}H${0.1 * w}Z`),
];

/** On 20 by 28 inches. */
export const TOILET: PathSource[] = [
  planRect(2, 0, 16, 7),
  'M10 7C18 7 19 14 19 18C19 25 14 28 10 28C6 28 1 25 1 18C1 14 2 7 10 7Z',
  outlineOnly('M10 10C15 10 16 15 16 18C16 23 13 25 10 25C7 25 4 23 4 18C4 15 5 10 10 10Z'),
];

/** On 48 by 96 inches, its forks up. */
export const FORKLIFT: PathSource[] = [planRoundRect(0, 30, 48, 66, 6), planRect(8, 50, 32, 30), 'M10 0V30M38 0V30'];

/** The air outlet of a ceiling, on 24 by 24 inches. */
export const DIFFUSER: PathSource[] = [
  planRect(0, 0, 24, 24),
  outlineOnly(planRect(8, 8, 8, 8)),
  'M0 0L24 24M24 0L0 24',
];

/** On 20 by 12. */
export const VALVE_BODY: PathSource[] = ['M0 0L10 6L0 12Z', 'M20 0L10 6L20 12Z'];

const LOBES = 9;

/** The crown of a tree or shrub from above: lobes around a circle. */
export function scallopPath(cx: number, cy: number, r: number): string {
  const at = (radius: number, step: number) => {
    const angle = (2 * Math.PI * step) / LOBES;
    return `${rounded(cx + radius * Math.cos(angle), 2)} ${rounded(cy + radius * Math.sin(angle), 2)}`;
  };
  const lobes = Array.from({ length: LOBES }, (_, k) => `Q${at(1.25 * r, k + 0.5)} ${at(r, k + 1)}`);
  return `M${at(r, 0)}${lobes.join('')}Z`;
}
