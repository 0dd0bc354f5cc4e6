import { endReferences } from '../registries/references.ts';
import type { Page } from '../types/index.ts';

/** What hangs on another shape through these fields is brought up to date when that one is gone. */
const FOLLOWING = ['conn', 'cont', 'sol'];

/** Ends what shapes of a draft page say about deleted ones. `base` is the page as the edit left it. */
export function releaseDeleted(page: Page, base: Page, deleted: ReadonlySet<string>, changed: Set<string>): void {
  if (base.readingOrder?.some(id => deleted.has(id))) {
    const order = base.readingOrder.filter(id => !deleted.has(id));
    if (order.length) page.readingOrder = order;
    else delete page.readingOrder;
  }

  for (const [id, fields] of endReferences(page, base, deleted)) {
    if (FOLLOWING.some(field => fields.has(field))) changed.add(id);
  }
}
