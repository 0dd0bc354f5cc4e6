import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { allReports, directReports, orgPeople, orgShapes } from '../positions.ts';
import { layoutOrgPage } from './layout.ts';
import { setSubordinatesHidden } from './subordinates.ts';

/** Each shows one team more. */
const MOST_TURNS = 50;

/** A card by its own id, and by what its copies on other pages have in common with it. */
const namesOf = ({ id, sol }: Shape): string[] => [id, sol?.syncId ?? id];

const inSight = (pages: readonly Page[]): ReadonlySet<string> =>
  new Set(pages.flatMap(page => orgShapes(page).flatMap(id => namesOf(page.shapes[id]!))));

/** Shows a manager's team again; of those below only the teams in which somebody is wanted. */
function showTeam(doc: Doc, page: Page, manager: string, isWanted: (shape: Shape) => boolean): void {
  setSubordinatesHidden(page, [manager], true);
  const now = plain(page);
  const isNeeded = (id: string) => allReports(now, id).some(report => isWanted(now.shapes[report]!));
  const others = directReports(now, manager).filter(id => !now.shapes[id]!.sol!.collapsed && !isNeeded(id));
  setSubordinatesHidden(page, others, false);
  layoutOrgPage(doc, page);
}

/**
 * People who move from page to page may come where only a number tells of them: whoever could be seen before an edit can still
 * be seen on one page of a draft.
 */
export function keepInSight(before: Doc, doc: Doc): void {
  const had = inSight(before.pages);
  for (let turn = 0; turn < MOST_TURNS; turn++) {
    const pages = doc.pages.map(page => plain(page));
    const seen = inSight(pages);
    const isLost = (shape: Shape) => {
      const names = namesOf(shape);
      return names.some(name => had.has(name)) && !names.some(name => seen.has(name));
    };
    const hiding = pages.flatMap((page, at) =>
      orgPeople(page).flatMap(id => {
        let manager = page.shapes[id]!.hidden && isLost(page.shapes[id]!) ? page.shapes[id]!.sol!.hiddenBy : undefined;
        // Who hides them may be hidden, too.
        const asked = new Set<string>();
        while (manager && page.shapes[manager]?.hidden && !asked.has(manager)) {
          asked.add(manager);
          manager = page.shapes[manager]!.sol?.hiddenBy;
        }
        const count = Number(page.shapes[manager ?? '']?.sol?.collapsed);
        return manager && count > 0 ? { at, manager, count } : [];
      }),
    );
    // Where the fewest have to be shown for that.
    const [least] = hiding.sort((a, b) => a.count - b.count);
    if (!least) return;
    showTeam(doc, doc.pages[least.at]!, least.manager, isLost);
  }
}
