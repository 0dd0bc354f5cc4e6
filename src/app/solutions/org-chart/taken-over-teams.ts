import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { best } from './naming.ts';
import { directReports, managerOf, orgPeople } from './positions.ts';
import { setSubordinatesHidden } from './subordinates.ts';

/** Who takes over the team of another manager on a draft page has it arranged as that one did. */
export function arrangeTeamsAsBefore(page: Page, before: Page): void {
  const now = plain(page);
  for (const old of orgPeople(before)) {
    const team = directReports(before, old).filter(id => now.shapes[id]);
    if (team.length === 0 || !now.shapes[old]) continue;
    const taken = (one: string) => directReports(now, one).filter(id => team.includes(id)).length;
    const heir = best([...new Set(team.flatMap(id => managerOf(now, id) ?? []))], taken, team.length);
    if (heir === undefined || heir === old || directReports(now, old).some(id => id !== heir)) continue;
    const { orgLayout: _, ...sol } = now.shapes[heir]!.sol!;
    const { orgLayout } = now.shapes[old]!.sol!;
    page.shapes[heir]!.sol = { ...sol, ...(orgLayout && { orgLayout }) };
    if (sol.collapsed && team.some(id => !before.shapes[id]!.hidden)) showTeamsBelow(page, heir);
  }
}

/** Who takes over people that showed hides them no longer; those who were hidden hide their own teams. */
function showTeamsBelow(page: Page, manager: string): void {
  const now = plain(page);
  const wereHidden = directReports(now, manager).filter(id => now.shapes[id]!.hidden);
  setSubordinatesHidden(page, [manager], true);
  setSubordinatesHidden(page, wereHidden, false);
}
