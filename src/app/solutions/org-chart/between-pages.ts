import { copyShapes } from '../../core/pages/copy.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { layoutOrgPage } from './layout.ts';
import { allReports, directReports, linesAmong, managerOf, orgPeople } from './positions.ts';
import { connectReport } from './reporting.ts';
import { hideTeamsAnew } from './subordinates.ts';
import { syncIdOf } from './sync-id.ts';

/** Somebody on a page for whom a table names another manager now, and who may be on the wrong pages. */
export interface Moved {
  page: string;
  shape: string;
  /** The table, and the manager's row in it. */
  rs: string;
  manager: string;
}

/** Who shows the row of a table on a plain page. */
const personOf = (page: Page, rs: string, row: string): string | undefined =>
  orgPeople(page).find(id => {
    const { dlink } = page.shapes[id]!;
    return dlink?.rs === rs && dlink.row === row;
  });

/**
 * The pages of departments are copies of a part of the chart: who gets a manager of another department goes to that page,
 * with those who report to them, and leaves the one that doesn't show the manager. The head of a page stays. False where no
 * page says so, and the user has to.
 */
export function moveToManager(doc: Doc, { page: pageId, shape, rs, manager }: Moved): boolean {
  const from = doc.pages.find(({ id }) => id === pageId)!;
  const now = plain(from);
  const { dlink } = now.shapes[shape] ?? {};
  const here = personOf(now, rs, manager);
  if (!dlink || !now.shapes[here ?? shape]!.sol?.syncId) return false;
  const pages = doc.pages.filter(page => personOf(plain(page), rs, manager));
  const isShown = (page: Page) => personOf(plain(page), rs, dlink.row) !== undefined;
  if (!pages.some(isShown)) return false;
  if (!here && managerOf(now, shape) === undefined) return true;

  const team = [shape, ...allReports(now, shape)];
  const hasTeam = (page: Page) => {
    const { shapes } = plain(page);
    const reports = directReports(plain(page), personOf(plain(page), rs, manager)!);
    return reports.some(report => shapes[report]!.dlink?.row !== dlink.row);
  };
  const isTeamElsewhere = pages.some(page => isShown(page) && hasTeam(page));
  for (const page of pages.filter(page => !isShown(page))) {
    // A page that shows none of the manager's team ends there.
    if (isTeamElsewhere && !hasTeam(page)) continue;
    for (const member of team) syncIdOf(from, member);
    const source = plain(from);
    const there = new Set(Object.values(plain(page).shapes).flatMap(({ sol }) => sol?.syncId ?? []));
    const coming = team.filter(id => !there.has(source.shapes[id]!.sol!.syncId!));
    const copies = new Map<string, string>();
    for (const copy of copyShapes(doc, source, page, [...linesAmong(source, coming), ...coming], 0, 0, copies)) {
      const made = page.shapes[copy]!;
      if (made.hidden) delete made.hidden;
      const { hiddenBy: _, collapsed: __, ...sol } = made.sol ?? {};
      made.sol = sol.syncId ? { ...sol, syncKeep: true } : sol;
    }
    connectReport(doc, page, personOf(plain(page), rs, manager)!, copies.get(shape)!);
    hideTeamsAnew(page);
    layoutOrgPage(doc, page, { fresh: coming.map(id => copies.get(id)!) });
  }
  if (here) return true;
  deleteShapes(from, [...linesAmong(plain(from), team), ...team], { ofItself: true });
  hideTeamsAnew(from);
  layoutOrgPage(doc, from);
  return true;
}
