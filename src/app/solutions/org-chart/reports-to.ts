import { touchedSince } from '../../core/recalc/changes.ts';
import { recalcHooks } from '../../core/registries/hooks.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { keepInStep } from './keep-fields.ts';
import { managerName, type Naming, namingOn, positionsOn, tellsManager } from './naming.ts';
import { isOrgShape } from './positions.ts';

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

// Who comes to another manager, or whose manager gets another name, doesn't go on naming the old one.
recalcHooks.add((doc, before, page, changed, base, isGoingOn) => {
  if (!before || isGoingOn || positionsOn(before).length === 0) return;
  const now = plain(page);
  const touched = new Set([...touchedSince(before, base), ...changed]);
  if (![...touched].some(id => concerns(before.shapes[id], now.shapes[id]))) return;
  const naming = namingOn(before);
  if (!naming) return;
  const told = (state: Page, id: string) => (state.shapes[id] ? managerName(state, naming, id) : '');
  const moved = positionsOn(now).filter(id => told(now, id) !== told(before, id));
  nameManagers(doc, page, naming, moved, changed);
}, 'last');
