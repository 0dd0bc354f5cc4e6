import { isMetric, pageScaleFactor } from '../model/page-scale.ts';
import type { Page, Shape } from '../types/index.ts';

/** The thickness of the masters, in inches of the page. */
const ON_PAPER = 0.125;

/** That of real walls, in inches. */
const METRIC = 150 / 25.4;
const IMPERIAL = 6;

/** The thickness that new walls begin with, in inches of the page: with a drawing scale that of real walls. */
export function usualThickness(page: Pick<Page, 'scale'>): number {
  if (!page.scale) return ON_PAPER;
  return (isMetric(page.scale.unit) ? METRIC : IMPERIAL) * pageScaleFactor(page);
}

/** Gives the walls of a shape the usual thickness of a page, if they had that of another one, by default that on paper. */
export function thickenWalls({ sol }: Pick<Shape, 'sol'>, page: Pick<Page, 'scale'>, from = ON_PAPER): void {
  for (const walls of [sol?.wall, sol?.wallRoom] as ({ t?: number } | undefined)[]) {
    if (walls?.t !== undefined && Math.abs(walls.t - from) < 1e-6) walls.t = usualThickness(page);
  }
}

/** The stalls of a parking lot are as wide as it is large. */
export function scaleStalls({ sol }: Pick<Shape, 'sol'>, by: number): void {
  const lot = sol as { stall?: number } | undefined;
  if (lot?.stall && Number.isFinite(by)) lot.stall *= by;
}

/** The same, with walls as thick as before in the real world. */
export function scaleRealThings(shape: Pick<Shape, 'sol'>, by: number): void {
  for (const walls of [shape.sol?.wall, shape.sol?.wallRoom] as ({ t?: number } | undefined)[]) {
    if (walls?.t !== undefined) walls.t *= by;
  }
  scaleStalls(shape, by);
}
