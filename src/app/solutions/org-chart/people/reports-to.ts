import { touchedSince } from '../../../core/model/changes.ts';
import { recalcHooks } from '../../../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../../../core/types/index.ts';
import { plain } from '../../../core/update.ts';
import { managerAnywhere } from '../pages/managers-elsewhere.ts';
import { allReports, directReports, headOf, isOrgShape, managerOf, positionsOn } from '../positions.ts';
import { keepInStep } from './keep-fields.ts';
import { managerName, type Naming, namingsOf, tellsManager } from './naming.ts';

/** Lets the shape data of positions on a draft page name the managers whom the chart shows. */
export function nameManagers(doc: Doc, page: Page, naming: Naming, ids: readonly string[], changed: Set<string>): void {
  const now = plain(page);
  const isField = ({ key }: { key: string }) => key === naming.reportsTo;
  const model = positionsOn(now)
    .flatMap(id => now.shapes[id]!.data ?? [])
    .find(isField);
  if (!model) return;
  for (const id of ids) {
    if (tellsManager(now, naming, id)) continue;
    const shape = now.shapes[id]!;
    const value = managerName(now, naming, id);
    const data = shape.data ?? [];
    const at = data.findIndex(isField);
    const next = { ...shape, data: at < 0 ? [...data, { ...model, value }] : data.with(at, { ...data[at]!, value }) };
    page.shapes[id]!.data = next.data;
    keepInStep(doc, page, shape, next, changed);
    changed.add(id);
  }
}

/** Whether managers may be others, or have other names, once a shape was changed so. */
function concerns(was: Shape | undefined, is: Shape | undefined): boolean {
  if (!was || !is) return (is ?? was)?.kind === 'line' || isOrgShape(is ?? was);
  return is.kind === 'line' ? was.conn !== is.conn : isOrgShape(is) && (was.data !== is.data || was.text !== is.text);
}

/** The head of the chart whose ways a position follows: its own before an edit, else its new manager's; none for a new chart. */
function chartFor(before: Page, now: Page, id: string): string | undefined {
  const isInChart = (one: string) => managerOf(before, one) !== undefined || directReports(before, one).length > 0;
  const member = [id, managerOf(now, id) ?? ''].find(isInChart);
  return member === undefined ? undefined : headOf(before, member);
}

// Who comes to another manager, or whose manager gets another name, doesn't go on naming the old one.
recalcHooks.add(({ doc, before, page, changed, base, isGoingOn }) => {
  if (!before || isGoingOn || positionsOn(before).length === 0) return;
  const now = plain(page);
  const touched = new Set([...touchedSince(before, base), ...changed]);
  if (![...touched].some(id => concerns(before.shapes[id], now.shapes[id]))) return;
  const isOther = (id: string) => {
    const manager = managerOf(now, id);
    // Who only waits there for another manager goes on naming that one.
    if (manager !== undefined && now.shapes[id]!.sol?.reportedTo === manager) return false;
    if (manager !== undefined && now.shapes[manager] !== before.shapes[manager]) return true;
    if (manager === managerOf(before, id)) return false;
    // The drawing as a whole is only asked about copies.
    const isCopy = now.shapes[id]!.sol?.syncId !== undefined;
    return manager !== undefined || !isCopy || !managerAnywhere(plain(doc), now, id);
  };
  const told = (state: Page, naming: Naming, id: string) => (state.shapes[id] ? managerName(state, naming, id) : '');
  const charts = new Map<string | undefined, string[]>();
  for (const id of positionsOn(now).filter(isOther)) {
    const head = chartFor(before, now, id);
    const others = charts.get(head);
    if (others) others.push(id);
    else charts.set(head, [id]);
  }
  for (const [head, ids] of charts) {
    // A chart that comes as a whole, as from a table, has its own way already.
    const fresh = head === undefined ? new Set(ids.flatMap(id => [managerOf(now, id) ?? id, id])) : undefined;
    if (fresh && namingsOf(now, [...fresh]).length > 0) continue;
    const people = head === undefined ? positionsOn(before) : [head, ...allReports(before, head)];
    for (const naming of namingsOf(before, people)) {
      const moved = ids.filter(id => told(now, naming, id) !== told(before, naming, id));
      nameManagers(doc, page, naming, moved, changed);
    }
  }
}, 'last');
