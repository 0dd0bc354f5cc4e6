import { touchedSince } from '../model/changes.ts';
import { idsOfKind, remadeSince } from '../model/found-on-page.ts';
import type { Page } from '../types/index.ts';

const isSame = (a: number, b: number) => Math.abs(a - b) < 1e-9;

const partsOfCharts = idsOfKind(({ sol }) => sol !== undefined);

/**
 * Whether an edit only moved all that is on a page by the same way, so that nothing changed between its shapes. Charts
 * may have been out of order before, and take the chance.
 */
export function isMovedAsWhole(before: Page, page: Page): boolean {
  const ids = [...touchedSince(before, page)];
  // Guides stay behind.
  if (ids.length === 0 || ids.length !== page.root.length || page.guides.length > 0) return false;
  if (remadeSince(before, page)?.length !== 0 || partsOfCharts(page).length > 0) return false;
  const wayOf = (id: string) => {
    const [was, now] = [before.shapes[id]!, page.shapes[id]!];
    return { x: now.x - was.x, y: now.y - was.y };
  };
  const way = wayOf(ids[0]!);
  return ids.every(id => {
    const { x, y } = wayOf(id);
    return page.shapes[id]!.parent === undefined && isSame(x, way.x) && isSame(y, way.y);
  });
}
