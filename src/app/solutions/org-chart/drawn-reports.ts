import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { layoutOrgPage } from './arranging/layout.ts';
import { behind } from './arranging/sibling-order.ts';
import { allReports, headOf, managerOf, reportOf } from './positions.ts';
import { addSolution, connectReport, endReport, leadReport, putBehindCards } from './reporting.ts';

interface Drawn {
  line: string;
  manager: string;
  report: string;
}

/** What the user has joined by a line, or by one of its ends. Lines that came with their positions stay as they are. */
function drawnReport(before: Page, base: Page, line: Shape): Drawn | undefined {
  const was = before.shapes[line.id];
  if (line.parent !== undefined || was?.conn === line.conn || (!was && line.sol?.orgLine)) return undefined;
  const joined = reportOf(base, line);
  if (!joined || [joined.manager, joined.report].some(id => !before.shapes[id] || base.shapes[id]!.hidden)) {
    return undefined;
  }
  const old = was && reportOf(before, was);
  const isSame = old?.manager === joined.manager && old.report === joined.report;
  // Others take the place of shapes that are gone.
  const isPulled = [was?.conn?.begin, was?.conn?.end].every(end => !end || base.shapes[end.shape]);
  return isSame || !isPulled ? undefined : { line: line.id, ...joined };
}

/** All that hangs together with a position. */
function chartOf(page: Page, id: string): string[] {
  const head = headOf(page, id);
  return [head, ...allReports(page, head)];
}

/** Makes a line the one by which a position reports to its manager. */
function join(doc: Doc, page: Page, before: Page, { line, manager, report }: Drawn): void {
  const above = managerOf(before, report);
  if (allReports(before, report).includes(manager)) {
    // Who comes to lead the own manager takes that one's place.
    endReport(page, manager);
    if (above !== undefined && above !== manager) connectReport(doc, page, above, manager);
  }
  endReport(page, report, line);
  leadReport(page, page.shapes[line]!, manager, report);
  putBehindCards(page, [line]);
}

/** Of two charts the smaller one comes to the larger. */
function comingTo(before: Page, { manager, report }: Drawn): string[] {
  const team = [report, ...allReports(before, report)];
  const others = chartOf(before, manager);
  return others.includes(report) || others.length >= team.length ? team : others;
}

// A line from one position to another is how the one comes to report to the other, and to nobody else.
recalcHooks.add(({ doc, before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn) return;
  const drawn = [...changed].flatMap(id => {
    const line = base.shapes[id];
    return (line?.kind === 'line' && drawnReport(before, base, line)) || [];
  });
  const [first] = drawn;
  if (!first) return;
  const now = plain(page);
  addSolution(doc);
  for (const one of drawn) if (page.shapes[one.line]) join(doc, page, before, one);
  const isOne = drawn.length === 1;
  layoutOrgPage(
    doc,
    page,
    isOne
      ? { fresh: comingTo(before, first), order: behind(before, first.manager, [first.report]), was: before }
      : { was: before },
  );
  const after = plain(page);
  for (const id in after.shapes) if (after.shapes[id] !== now.shapes[id]) changed.add(id);
});
