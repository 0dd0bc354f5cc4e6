import { boundsOfIds } from '../../../core/model/bounds.ts';
import type { Page } from '../../../core/types/index.ts';
import {
  allReports,
  directReports,
  isOrgShape,
  managerOf,
  orgLayoutStyle,
  orgShapes,
  pageDirection,
} from '../positions.ts';

const round = (value: number) => Math.round(value * 1e6);

/** Whether the reports of a manager are read from the top down; from left to right otherwise. */
function readsDown(page: Page, manager: string | undefined): boolean {
  const direction = pageDirection(page);
  if (direction) return direction === 'lr';
  return manager !== undefined && orgLayoutStyle(page, manager).startsWith('v');
}

/** Positions in the order in which the layout takes the reports of a manager, or the heads of charts. */
export function inLayoutOrder(page: Page, ids: readonly string[], manager?: string): string[] {
  const isInColumns = manager !== undefined && !pageDirection(page) && orgLayoutStyle(page, manager).startsWith('side');
  if (isInColumns && ids.length > 1) return byColumns(page, ids);
  const [first, second] = readsDown(page, manager) ? (['y', 'x'] as const) : (['x', 'y'] as const);
  const pin = (id: string) => page.shapes[id]!;
  return [...ids].sort(
    (a, b) => round(pin(a)[first]) - round(pin(b)[first]) || round(pin(a)[second]) - round(pin(b)[second]),
  );
}

/** Down one column after the other. The teams of a column begin at the same place on the left. */
function byColumns(page: Page, ids: readonly string[]): string[] {
  const teams = ids.map(id => {
    const team = [id, ...allReports(page, id).filter(report => !page.shapes[report]!.hidden)];
    return { id, left: boundsOfIds(page, team)!.x, y: page.shapes[id]!.y };
  });
  teams.sort((a, b) => a.left - b.left);
  const wide = Math.min(...ids.map(id => page.shapes[id]!.w)) / 2;
  let start = teams[0]!.left;
  const columns = new Map<string, number>();
  for (const { id, left } of teams) {
    if (left - start > wide) start = left;
    columns.set(id, start);
  }
  const column = ({ id }: { id: string }) => columns.get(id)!;
  return teams.sort((a, b) => column(a) - column(b) || round(a.y) - round(b.y)).map(({ id }) => id);
}

/** An assistant without reports of its own stands beside the line to the others. */
export const standsAside = (page: Page, id: string): boolean =>
  page.shapes[id]!.sol?.org === 'Assistant' && directReports(page, id).length === 0;

/**
 * The heads of the charts of a page, from left to right: the positions without a manager, and of positions that report to
 * each other in a ring the first.
 */
export function chartHeads(page: Page): string[] {
  const positions = orgShapes(page);
  const shown = new Set(positions);
  const heads = positions.filter(id => {
    const manager = managerOf(page, id);
    return manager === undefined || !shown.has(manager);
  });
  const reached = new Set<string>();
  const reach = (head: string) => {
    const waiting = [head];
    for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
      if (reached.has(id)) continue;
      reached.add(id);
      waiting.push(...directReports(page, id));
    }
  };
  heads.forEach(reach);
  for (const id of positions) {
    if (reached.has(id)) continue;
    heads.push(id);
    reach(id);
  }
  return inLayoutOrder(page, heads);
}

/** The positions among which one can be moved, itself included, in their order. */
export function siblings(page: Page, id: string): string[] {
  const manager = managerOf(page, id);
  const isHead = manager === undefined || !isOrgShape(page.shapes[manager]) || chartHeads(page).includes(id);
  if (isHead) return chartHeads(page);
  const aside = standsAside(page, id);
  const reports = directReports(page, manager).filter(
    other => !page.shapes[other]!.hidden && standsAside(page, other) === aside,
  );
  return inLayoutOrder(page, reports, manager);
}

/** The order in which new positions come behind all that report to their manager already. */
export const behind = (page: Page, manager: string, ids: readonly string[]): { manager: string; ids: string[] } => ({
  manager,
  ids: [...inLayoutOrder(page, directReports(page, manager), manager).filter(id => !ids.includes(id)), ...ids],
});
