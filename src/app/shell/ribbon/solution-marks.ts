import { foundOnPage } from '../../core/model/found-on-page.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** What a shape keeps for a diagram type, by a key that the type's own module declares. */
export const solutionPart = (shape: Shape, key: string): unknown => (shape.sol as Record<string, unknown>)?.[key];

/** The diagram types that have shapes on a page. */
const marksOn = foundOnPage<ReadonlySet<string>>(
  shapes => {
    const keys = new Set<string>();
    for (const id in shapes) {
      const { sol } = shapes[id]!;
      for (const key in sol) if (sol[key as keyof typeof sol]) keys.add(key);
    }
    return keys;
  },
  (was, now) => was?.sol === now?.sol,
);

/** Whether some shape of the current page belongs to a diagram type. While a drag goes on nothing new appears. */
export function pageHolds(...keys: string[]): boolean {
  const found = marksOn(store.committedPage);
  return keys.some(key => found.has(key));
}
