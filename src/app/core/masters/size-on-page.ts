import { isMetric, pageScaleFactor } from '../model/page-scale.ts';
import type { Master, Page } from '../types/index.ts';

/** Where people build in metres, 30 cm take the place of a foot: doors are 90 cm wide, not 91.4. */
export const METRIC_FOOT = 30 / 30.48;

/** And cars park on 2.50 by 5 m in place of 9 by 18 feet. */
const METRIC_STALL = 2.5 / (9 * 0.3048);

/**
 * How large a new shape is on a page. On one with a drawing scale, furniture and other real things have their real size;
 * symbols have the same size on every paper.
 */
export function sizeOnPage(
  { w, h, scale, sol, stencil }: Pick<Master, 'w' | 'h' | 'scale' | 'sol' | 'stencil'>,
  page: Pick<Page, 'scale'>,
): { w: number; h: number } {
  if (!scale || !page.scale) return { w, h };
  const usual = sol && 'stall' in sol ? METRIC_STALL : METRIC_FOOT;
  // What somebody has drawn is as large as they drew it.
  const by = scale * pageScaleFactor(page) * (stencil && isMetric(page.scale.unit) ? usual : 1);
  return { w: w * by, h: h * by };
}
