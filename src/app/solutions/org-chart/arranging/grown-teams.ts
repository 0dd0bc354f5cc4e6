import { boundsOfIds } from '../../../core/model/bounds.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { directReports, managerOf, orgLayoutStyle, orgShapes, pageDirection } from '../positions.ts';
import { layoutOrgPage } from './layout.ts';
import { roomiestStyles } from './roomiest-styles.ts';

declare module '../../../core/types/solution.ts' {
  interface SolutionData {
    /** How the reports of this manager were arranged before so many came that they needed another way; empty for the page's. */
    grownFrom?: string;
  }
}

const ROWS = ['h', 'hl', 'hr', 'stagger'];
const MARGIN = 0.5;

const widthOf = (page: Page): number => boundsOfIds(page, orgShapes(page))?.w ?? 0;

/**
 * People of a column don't come to stand in a row that is wider than the sheet because somebody takes them over, or their
 * manager takes over others: the team is arranged to fit. For a draft page that is laid out, and as it was before people moved.
 */
export function arrangeGrownTeams(doc: Doc, page: Page, before: Page): void {
  const now = plain(page);
  const { w, h } = now.autoBase ?? now;
  const [width, room] = [widthOf(now), w - 2 * MARGIN];
  if (pageDirection(now) || width <= room) return;
  const gained = (id: string) => {
    const had = directReports(before, id);
    return directReports(now, id).filter(report => before.shapes[report] && !had.includes(report));
  };
  const isInRow = (on: Page, id: string) => ROWS.includes(orgLayoutStyle(on, id));
  const grown = orgShapes(now).filter(
    id => isInRow(now, id) && (gained(id).length > 1 || (before.shapes[id] && !isInRow(before, id))),
  );
  // People without a manager stood in a row that nobody had chosen.
  const wereLoose = grown.some(id => gained(id).some(report => managerOf(before, report) === undefined));
  if (grown.length === 0 || (!wereLoose && width <= widthOf(before))) return;
  const { styles } = roomiestStyles(doc, now, { w: room, h: h - 2 * MARGIN }, id => grown.includes(id));
  for (const [id, style] of styles) {
    const { orgLayout = '', grownFrom = orgLayout } = now.shapes[id]!.sol!;
    Object.assign(page.shapes[id]!.sol!, { orgLayout: style, grownFrom });
  }
  layoutOrgPage(doc, page, { before, keepsCorner: true });
}

/** Arranges the team of a manager on a draft page as it was before others came who have another manager now. */
export function arrangeAsBeforeGrowth(page: Page, manager: string): void {
  const { grownFrom, orgLayout: _, ...sol } = plain(page).shapes[manager]!.sol!;
  if (grownFrom !== undefined) page.shapes[manager]!.sol = { ...sol, ...(grownFrom && { orgLayout: grownFrom }) };
}
