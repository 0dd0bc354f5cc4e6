import { idsOfKind } from '../model/found-on-page.ts';
import { isOnlyMoved } from '../model/only-moved.ts';
import type { Page, Point } from '../types/index.ts';
import { touchedSince } from './changes.ts';

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-9;

const partsOfCharts = idsOfKind(({ sol }) => sol !== undefined);

/**
 * Whether an edit only moved all that is on a page by the same way, so that nothing changed between its shapes. Charts
 * may have been out of order before, and take the chance.
 */
export function isMovedAsWhole(before: Page, page: Page): boolean {
  const { root, guides } = page;
  const ids = [...touchedSince(before, page)];
  // Guides stay behind.
  if (ids.length === 0 || ids.length !== root.length || guides.length > 0 || partsOfCharts(page).length > 0)
    return false;
  const wayOf = (id: string): Point | undefined => {
    const [was, now] = [before.shapes[id], page.shapes[id]];
    const isMoved = was && now && now.parent === undefined && isOnlyMoved(was, now);
    return isMoved ? { x: now.x - was.x, y: now.y - was.y } : undefined;
  };
  const way = wayOf(ids[0]!);
  if (!way) return false;
  return ids.every(id => {
    const own = wayOf(id);
    return own !== undefined && isSame(own.x, way.x) && isSame(own.y, way.y);
  });
}
