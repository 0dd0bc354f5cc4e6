import type { Doc, Page } from '../../core/types/index.ts';
import { copiesOn } from './moving-people.ts';
import { directReports, managerOf } from './positions.ts';
import { chartHeads } from './sibling-order.ts';

/** Who leads the department that a plain page shows, and reports to somebody on another one; nothing on other pages. */
export function departmentHead({ pages }: Pick<Doc, 'pages'>, page: Page): string | undefined {
  if (copiesOn(page).length === 0) return undefined;
  const others = pages.filter(({ id }) => id !== page.id);
  const reportsElsewhere = (syncId: string) =>
    others.some(other =>
      copiesOn(other).some(id => other.shapes[id]!.sol!.syncId === syncId && managerOf(other, id) !== undefined),
    );
  const heads = chartHeads(page).filter(id => reportsElsewhere(page.shapes[id]!.sol!.syncId ?? ''));
  const leading = heads.filter(id => directReports(page, id).length > 0);
  const [head, second] = leading.length > 0 ? leading : heads;
  return second === undefined ? head : undefined;
}
