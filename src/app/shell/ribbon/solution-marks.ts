import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';

/** What a shape keeps for a diagram type, by a key that the type's own module declares. */
export const solutionPart = (shape: Shape, key: string): unknown => (shape.sol as Record<string, unknown>)?.[key];

const marks = new WeakMap<Page, ReadonlySet<string>>();

/** The diagram types that have shapes on a page, found once for each page record. */
function marksOf(page: Page): ReadonlySet<string> {
  let found = marks.get(page);
  if (!found) {
    const keys = new Set<string>();
    for (const id in page.shapes) {
      const { sol } = page.shapes[id]!;
      for (const key in sol) if (sol[key as keyof typeof sol]) keys.add(key);
    }
    found = keys;
    marks.set(page, keys);
  }
  return found;
}

/** Whether some shape of the current page belongs to a diagram type. While a drag goes on nothing new appears. */
export function pageHolds(...keys: string[]): boolean {
  const found = marksOf(store.committedPage);
  return keys.some(key => found.has(key));
}
