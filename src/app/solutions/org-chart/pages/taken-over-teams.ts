import type { Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { setSubordinatesHidden } from '../arranging/subordinates.ts';
import { directReports, managerOf, orgPeople } from '../positions.ts';

/** Who leads more than half of a former team now, the successor not counted; `managerOf` tells whom each has now. */
export function heirOf<T>(team: readonly T[], managerOf: (member: T) => T | undefined): T | undefined {
  return team.map(managerOf).find(heir => {
    const others = team.filter(member => member !== heir);
    return heir !== undefined && others.filter(member => managerOf(member) === heir).length * 2 > others.length;
  });
}

/** Who takes over the team of another manager on a draft page has it arranged as that one did. */
export function arrangeTeamsAsBefore(page: Page, before: Page): void {
  const now = plain(page);
  for (const old of orgPeople(before)) {
    const team = directReports(before, old).filter(id => now.shapes[id]);
    if (team.length === 0 || !now.shapes[old]) continue;
    const heir = heirOf(team, id => managerOf(now, id));
    if (heir === undefined || heir === old || directReports(now, old).some(id => id !== heir)) continue;
    // It may hide a team of its own since another manager's was shown.
    const { orgLayout: _, ...sol } = plain(page).shapes[heir]!.sol!;
    const { orgLayout } = now.shapes[old]!.sol!;
    page.shapes[heir]!.sol = { ...sol, ...(orgLayout && { orgLayout }) };
    if (sol.collapsed && team.some(id => !before.shapes[id]!.hidden)) showTeamsBelow(page, heir);
  }
  // Who comes to lead the own manager doesn't hide that one.
  for (const id of orgPeople(before)) {
    const old = managerOf(before, id);
    if (old === undefined || before.shapes[old]!.hidden || !now.shapes[id]?.sol?.collapsed) continue;
    if (managerOf(now, old) === id) showTeamsBelow(page, id);
  }
}

/** Who takes over people that showed hides them no longer; those who were hidden hide their own teams. */
function showTeamsBelow(page: Page, manager: string): void {
  const now = plain(page);
  const wereHidden = directReports(now, manager).filter(id => now.shapes[id]!.hidden);
  setSubordinatesHidden(page, [manager], true);
  setSubordinatesHidden(page, wereHidden, false);
}
