import { branchesOf, isBranchOf, putOn } from '../../core/connectors/branches.ts';
import { nearestFraction } from '../../core/geometry/polyline.ts';
import { pageRoutePoints } from '../../core/model/bounds.ts';
import type { Page, Point } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';

/**
 * Leaves the branches of a line that was parted at a place on the piece where they were seen from there, however that has
 * been led since. `before` is the page with the whole line.
 */
export function keepBranches(page: Page, before: Page, line: string, parted: Point, pieces: [string, string]): void {
  const branches = branchesOf(before, line);
  if (branches.length === 0) return;
  const now = plain(page);
  const way = pageRoutePoints(before, before.shapes[line]!);
  for (const branch of branches) {
    const piece = pieces[nearestFraction(way, branch.at) < nearestFraction(way, parted) ? 0 : 1];
    if (now.shapes[piece] && !isBranchOf(now, piece, branch)) putOn(page, now, piece, branch);
  }
}
