import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { managerOf } from '../positions.ts';
import { copiesOn } from './moving-people.ts';

/** The manager of somebody on a plain page, or where the page shows none, on another one that has a copy of the card. */
export function managerAnywhere({ pages }: Pick<Doc, 'pages'>, page: Page, id: string): Shape | undefined {
  const here = page.shapes[managerOf(page, id) ?? ''];
  const { syncId } = page.shapes[id]!.sol ?? {};
  if (here || syncId === undefined) return here;
  for (const other of pages) {
    if (other.id === page.id) continue;
    for (const copy of copiesOn(other)) {
      const manager = managerOf(other, copy);
      if (manager !== undefined && other.shapes[copy]!.sol!.syncId === syncId) return other.shapes[manager];
    }
  }
  return undefined;
}
