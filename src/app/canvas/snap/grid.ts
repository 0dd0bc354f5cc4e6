import { store } from '../../core/store/store.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { gridOrigin, gridStep, rulerZero, snapToGrid } from '../../core/view/units.ts';

/** Pixels between the marks of a ruler that can be snapped to. */
const RULER_MARKS = 6;
const FINENESS: Record<string, number> = { fine: 0.5, coarse: 2 };

/** Moves a point onto the grid, or onto the marks of the rulers; an axis that is held stays. */
export function gridSnap(
  page: Page,
  p: Point,
  held: { x?: boolean; y?: boolean } = {},
): { p: Point; kind: 'grid' | 'ruler' | null } {
  const { snapTo } = store.view;
  if ((held.x && held.y) || !(snapTo.grid || snapTo.rulers)) return { p, kind: null };
  const onto = (stepX: number, stepY: number, origin: Point): Point => ({
    x: held.x ? p.x : snapToGrid(p.x, stepX, origin.x),
    y: held.y ? p.y : snapToGrid(p.y, stepY, origin.y),
  });
  if (snapTo.grid) return { p: onto(gridStep(page), gridStep(page, undefined, 'v'), gridOrigin(page)), kind: 'grid' };
  const { subH = '', subV = '' } = page.rg ?? {};
  const stepX = gridStep(page, RULER_MARKS * (FINENESS[subH] ?? 1));
  const stepY = gridStep(page, RULER_MARKS * (FINENESS[subV] ?? 1), 'v');
  return { p: onto(stepX, stepY, rulerZero(page)), kind: 'ruler' };
}
