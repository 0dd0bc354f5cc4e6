import { store } from '../../core/store/store.ts';
import type { OrgColumns } from './columns.ts';
import { orgFromRows } from './from-rows.ts';
import { staffOf } from './staff.ts';

const MOST_NAMED = 3;

/** Draws the chart of a table on the open page, and tells which managers the table lacks; false when it has no people. */
export function makeOrgChart(label: string, rows: readonly (readonly string[])[], columns: OrgColumns): boolean {
  const isMade = store.exec(label, (doc, page) => orgFromRows(doc, page, rows, columns), {
    arranges: true,
    select: [],
  });
  const { missing } = staffOf(rows.slice(1), columns);
  if (isMade && missing.length > 0) {
    const more = missing.length - MOST_NAMED;
    const names = [...missing.slice(0, MOST_NAMED), ...(more > 0 ? [`${more} more`] : [])];
    const list = new Intl.ListFormat('en').format(names);
    store.showToast(`The table has no row for ${list}: people who report to them stand without a manager.`);
  }
  return isMade;
}
