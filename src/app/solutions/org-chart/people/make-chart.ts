/*
 * Draws an org chart from a table as one store command, then reads the same table again to tell in
 * a single toast what was doubtful about it. Drawing gives the ids of the positions and staffOf
 * gives people by index; both follow the same order, which is how a doubtful person is found on
 * the page and selected.
 */
import { store } from '../../../core/store/store.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { compared } from '../../../data/recordsets/auto-link.ts';
import { counted } from '../../../lib/counted.ts';
import { listed } from '../../../lib/listed.ts';
import type { OrgColumns } from './columns.ts';
import { orgFromRows } from './from-rows.ts';
import { cellOf, staffOf } from './staff.ts';

/**
 * Draws the chart of a table on the open page, and tells which people and managers the table lacks, who can't be each other's
 * managers, and whose manager isn't the only one of that name; false when it has no people.
 */
export function makeOrgChart(label: string, rows: readonly (readonly string[])[], columns: OrgColumns): boolean {
  let ids: readonly string[] = [];
  const draw = (doc: Doc, page: Page) => {
    ids = orgFromRows(doc, page, rows, columns);
  };
  const isMade = store.exec(label, draw, { arranges: true, select: [] });
  if (!isMade) return false;
  // The header is cut off here just as orgFromRows does it, so people[i] is the person whose
  // position is ids[i].
  const { people, missing, namesakes, rings } = staffOf(rows.slice(1), columns);
  // Wholly blank rows don't count. With 10 rows of which 1 is blank and 7 became people, 9 - 7 = 2
  // are told as nameless.
  const nameless = rows.slice(1).filter(row => row.some(cell => cell.trim())).length - people.length;
  const told: string[] = [];
  if (nameless > 0) told.push(`${counted(nameless, 'row')} without a name ${nameless > 1 ? 'were' : 'was'} left out.`);
  const unknown = new Map<string, string>();
  // Several people may name the same absent manager. Names that compare as equal are told once, in
  // the spelling met first.
  for (const name of missing.values()) if (!unknown.has(compared(name))) unknown.set(compared(name), name);
  if (unknown.size > 0) {
    const row = nameless > 0 ? 'row with a name' : 'row';
    told.push(
      `The table has no ${row} for ${listed([...unknown.values()])}: people who report to them stand without a manager.`,
    );
  }
  for (const ring of rings) {
    const names = ring.map(at => cellOf(people[at]!, columns.name));
    told.push(`${listed(names)} report to each other: ${names[0]} stands without a manager.`);
  }
  const unsure = [...namesakes.keys()];
  if (unsure.length > 0) {
    // The indexes are those of the reports, not of the managers: the column reportsTo gives the
    // ambiguous names, the column name gives who has to be checked.
    const said = (column: number | undefined) => unsure.map(at => cellOf(people[at]!, column));
    const managers = listed([...new Set(said(columns.reportsTo))]);
    const [whose, are] = [listed(said(columns.name)), unsure.length > 1 ? 'are' : 'is'];
    told.push(`Several people are called ${managers}: check the manager of ${whose}, who ${are} selected now.`);
    store.select(unsure.map(at => ids[at]!));
  }
  if (told.length > 0) store.showToast(told.join(' '));
  return true;
}
