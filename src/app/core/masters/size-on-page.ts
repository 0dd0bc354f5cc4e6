import { pageScaleFactor } from '../model/page-scale.ts';
import type { Master, Page } from '../types/index.ts';

/**
 * How large a new shape is on a page. On one with a drawing scale, furniture and other real things have their real size;
 * symbols have the same size on every paper.
 */
export function sizeOnPage({ w, h, scale }: Pick<Master, 'w' | 'h' | 'scale'>, page: Pick<Page, 'scale'>) {
  const by = scale && page.scale ? scale * pageScaleFactor(page) : 1;
  return { w: w * by, h: h * by };
}
