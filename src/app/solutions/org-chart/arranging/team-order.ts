import type { Page } from '../../../core/types/index.ts';
import { directReports } from '../positions.ts';
import { inLayoutOrder } from './sibling-order.ts';

/** The reports of a manager, or the heads of charts, in the order in which they are to stand. */
export interface TeamOrder {
  manager?: string;
  ids: readonly string[];
}

export function inWantedOrder(ids: readonly string[], manager: string | undefined, wanted?: TeamOrder): string[] {
  if (!wanted || wanted.manager !== manager) return [...ids];
  return [...wanted.ids.filter(id => ids.includes(id)), ...ids.filter(id => !wanted.ids.includes(id))];
}

/** The reports of a manager, or the heads of charts, in the order of the page before the edit if they all stood there. */
export function reportsInOrder(page: Page, ids: readonly string[], manager?: string, before = page): string[] {
  return inLayoutOrder(ids.every(id => before.shapes[id]) ? before : page, ids, manager);
}

/** All positions, each followed by its reports. */
export function outline(page: Page, heads: readonly string[], order?: TeamOrder, before?: Page): string[] {
  const all = new Set<string>();
  const waiting = heads.toReversed();
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    if (all.has(id) || page.shapes[id]!.hidden) continue;
    all.add(id);
    const reports = reportsInOrder(page, directReports(page, id), id, before);
    waiting.push(...inWantedOrder(reports, id, order).reverse());
  }
  return [...all];
}
