import { C } from '../../ui/commands.ts';
import type { RibbonItem, RibbonTab } from './ribbon-tab.ts';

/** Controls whose command there is, with separators only between others. */
function knownItems(items: readonly RibbonItem[]): RibbonItem[] {
  const known: RibbonItem[] = [];
  for (const item of items) {
    if (item.t === 'col' || item.t === 'row') {
      const inner = knownItems(item.items);
      if (inner.length) known.push({ ...item, items: inner });
    } else if (item.t === 'sep') {
      if (known.length && known.at(-1)!.t !== 'sep') known.push(item);
    } else if (!('cmd' in item) || Object.hasOwn(C, item.cmd)) known.push(item);
  }
  if (known.at(-1)?.t === 'sep') known.pop();
  return known;
}

/** What the user made shows also while it is empty. */
const isOwn = (id: string) => id.startsWith('cu-');

/** The tabs without the controls, groups and tabs for which the program has no command. */
export function knownTabs(tabs: readonly RibbonTab[]): RibbonTab[] {
  return tabs
    .map(tab => ({
      ...tab,
      groups: tab.groups
        .map(group => ({ ...group, items: knownItems(group.items) }))
        .filter(({ id, items }) => items.length > 0 || isOwn(id)),
    }))
    .filter(({ id, groups }) => groups.length > 0 || isOwn(id));
}
