import type { Doc, Page } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { layoutTeamsAnew } from '../arranging/subordinates.ts';
import { allReports, managerOf } from '../positions.ts';
import { connectReport } from '../reporting.ts';
import { copiesOn, keyOf, pagesOfCharts, personOf } from './moving-people.ts';

/** Somebody who stands on a page beside the manager whom another page of the chart shows; both by what names them. */
interface Apart {
  page: string;
  report: string;
  manager: string;
}

function apartOn(pages: readonly Page[]): Apart[] {
  const charts = pagesOfCharts(pages);
  return pages.flatMap(page => {
    const others = pages.filter(({ id }) => id !== page.id && charts.get(page.id)!.has(id));
    const heads = others.length > 0 ? copiesOn(page).filter(id => managerOf(page, id) === undefined) : [];
    return heads.flatMap(id => {
      const report = keyOf(page.shapes[id]);
      const managers = others.map(other => keyOf(other.shapes[managerOf(other, personOf(other, report) ?? '') ?? '']));
      const manager = managers.find(key => {
        const boss = key && personOf(page, key);
        return boss && boss !== id && !allReports(page, id).includes(boss);
      });
      return manager ? [{ page: page.id, report, manager }] : [];
    });
  });
}

/**
 * Whoever stands on a page of a draft without the manager, though that one is there, and another page shows both together,
 * comes to the manager. What was so before an edit stays.
 */
export function joinManagers(before: Doc, doc: Doc): void {
  const nameOf = ({ page, report, manager }: Apart) => `${page} ${report} ${manager}`;
  const had = new Set(apartOn(before.pages).map(nameOf));
  const apart = apartOn(doc.pages.map(page => plain(page))).filter(one => !had.has(nameOf(one)));
  for (const page of doc.pages) {
    const here = apart.filter(one => one.page === page.id);
    for (const { report, manager } of here) {
      const now = plain(page);
      const [id, boss] = [personOf(now, report)!, personOf(now, manager)!];
      if (!allReports(now, id).includes(boss)) connectReport(doc, page, boss, id);
    }
    if (here.length === 0) continue;
    layoutTeamsAnew(doc, page);
  }
}
