import { boundsOfIds } from '../../../core/model/bounds.ts';
import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { directReports, orgLayoutStyle, orgShapes, pageDirection } from '../positions.ts';
import { layoutOrgPage } from './layout.ts';
import { roomiestStyles } from './roomiest-styles.ts';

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
  if (pageDirection(now) || widthOf(now) <= Math.max(w - 2 * MARGIN, widthOf(before))) return;
  const gained = (id: string) => {
    const had = directReports(before, id);
    return directReports(now, id).filter(report => before.shapes[report] && !had.includes(report)).length;
  };
  const isInRow = (on: Page, id: string) => ROWS.includes(orgLayoutStyle(on, id));
  const grown = orgShapes(now).filter(
    id => isInRow(now, id) && (gained(id) > 1 || (before.shapes[id] && !isInRow(before, id))),
  );
  if (grown.length === 0) return;
  const room = { w: w - 2 * MARGIN, h: h - 2 * MARGIN };
  const { styles } = roomiestStyles(doc, now, room, id => grown.includes(id));
  for (const [id, style] of styles) page.shapes[id]!.sol!.orgLayout = style;
  layoutOrgPage(doc, page, { before, keepsCorner: true });
}
