/*
 * Builds a chart from table rows in a single store command, then goes through the same rows again
 * to word a toast about what found no place. The first row is taken as the header and is skipped
 * in that second pass. The command's result decides whether the toast appears, so a table without
 * people stays silent.
 */
import { store } from '../../core/store/store.ts';
import { counted } from '../../lib/counted.ts';
import type { OrgColumns } from './columns.ts';
import { orgFromRows } from './from-rows.ts';
import { staffOf } from './staff.ts';

const MOST_NAMED = 3;

/**
 * Draws the chart of a table on the open page, and tells which people and managers the table lacks; false when it has no
 * people.
 */
export function makeOrgChart(label: string, rows: readonly (readonly string[])[], columns: OrgColumns): boolean {
  const isMade = store.exec(label, (doc, page) => orgFromRows(doc, page, rows, columns), {
    arranges: true,
    select: [],
  });
  const { people, missing } = staffOf(rows.slice(1), columns);
  // Rows blank in each cell do not count: six filled rows with five people among them give 1.
  const nameless = rows.slice(1).filter(row => row.some(cell => cell.trim())).length - people.length;
  const told: string[] = [];
  if (nameless > 0) told.push(`${counted(nameless, 'row')} without a name ${nameless > 1 ? 'were' : 'was'} left out.`);
  if (missing.length > 0) {
    // Five missing managers become three names and "2 more"; with three or fewer, nothing is
    // added.
    const more = missing.length - MOST_NAMED;
    const names = [...missing.slice(0, MOST_NAMED), ...(more > 0 ? [`${more} more`] : [])];
    const list = new Intl.ListFormat('en').format(names);
    const row = nameless > 0 ? 'row with a name' : 'row';
    told.push(`The table has no ${row} for ${list}: people who report to them stand without a manager.`);
  }
  if (isMade && told.length > 0) store.showToast(told.join(' '));
  return isMade;
}
