import type { Doc, Page } from '../../../core/types/index.ts';
import { chartHeads } from '../arranging/sibling-order.ts';
import { directReports } from '../positions.ts';
import { managerAnywhere } from './managers-elsewhere.ts';
import { copiesOn } from './moving-people.ts';

/** Who leads the department that a plain page shows, and reports to somebody on another one; nothing on other pages. */
export function departmentHead({ pages }: Pick<Doc, 'pages'>, page: Page): string | undefined {
  if (copiesOn(page).length === 0) return undefined;
  const heads = chartHeads(page).filter(id => managerAnywhere({ pages }, page, id) !== undefined);
  const leading = heads.filter(id => directReports(page, id).length > 0);
  const [head, second] = leading.length > 0 ? leading : heads;
  return second === undefined ? head : undefined;
}
