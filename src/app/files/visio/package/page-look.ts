import type { Point } from '../../../core/types/index.ts';
import type { PageCells } from './page-sheet.ts';

/** What a page says about the look of its shapes. */
export interface PageLook {
  /** Whether shapes may leave their look to the theme. */
  hasTheme: boolean;
  /** Where shadows fall that say nothing themselves: inches to the right and upwards. */
  shadowOffset: Point;
}

/** That of a page that says nothing, and of style sheets. */
export const PLAIN_PAGE: PageLook = { hasTheme: true, shadowOffset: { x: 0.125, y: -0.125 } };

export function readPageLook(cells: PageCells, isScaled: boolean): PageLook {
  const { x, y } = PLAIN_PAGE.shadowOffset;
  return {
    hasTheme: cells.get('ThemeIndex') !== 0 && cells.get('ColorSchemeIndex') !== 0,
    shadowOffset: isScaled ? { x, y } : { x: cells.get('ShdwOffsetX') ?? x, y: cells.get('ShdwOffsetY') ?? y },
  };
}
