/*
 * Keeps a chart together when managers are deleted, by comparing the page before a change with the
 * one after it. Reports left without a manager get a line to the nearest one above who is still
 * there, and then the page is laid out. Ids of new lines and of shapes that the layout alters go
 * into `changed`.
 */
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Page } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { arrangeGrownTeams } from './arranging/grown-teams.ts';
import { layoutOrgPage } from './arranging/layout.ts';
import { directReports, isOrgShape, managerOf } from './positions.ts';
import { connectReport } from './reporting.ts';

/** The next manager above a deleted one who is still there. */
function heirOf(before: Page, base: Page, id: string): string | undefined {
  // Ends the walk where managers report in a circle. If A leads B and B leads C, deleting B and C
  // together gives C's team to A.
  const seen = new Set([id]);
  let next = managerOf(before, id);
  while (next !== undefined && !base.shapes[next] && !seen.has(next)) {
    seen.add(next);
    next = managerOf(before, next);
  }
  return next !== undefined && isOrgShape(base.shapes[next]) ? next : undefined;
}

/** When a manager is deleted, the team reports to the next one above. */
recalcHooks.add(({ doc, before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn || before.root === base.root) return;
  let hasMoved = false;
  for (const id of before.root) {
    if (base.shapes[id] || !isOrgShape(before.shapes[id])) continue;
    const team = directReports(before, id).filter(report => isOrgShape(base.shapes[report]));
    const heir = team.length > 0 ? heirOf(before, base, id) : undefined;
    if (heir === undefined) continue;
    for (const report of team) {
      // Who already has another manager after the change keeps that one.
      if (managerOf(base, report) === undefined) changed.add(connectReport(doc, page, heir, report).id);
    }
    hasMoved = true;
  }
  if (!hasMoved) return;
  // Taken after the new lines were added, so the comparison below finds just what the layout
  // altered.
  const now = plain(page);
  layoutOrgPage(doc, page, { before });
  arrangeGrownTeams(doc, page, before);
  const after = plain(page);
  for (const id in after.shapes) if (after.shapes[id] !== now.shapes[id]) changed.add(id);
}, 'first');
