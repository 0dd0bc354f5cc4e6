/*
 * Searches the ribbon in tab order for the first group that offers a command, as a control or at
 * any depth of a control's menu, and joins the captions of tab and group. Menus are built anew for
 * each search.
 */
import type { MenuItem } from '../../core/types/index.ts';
import { flagValue } from '../../ui/menu-state.ts';
import { controlsOf } from './controls.ts';
import { ribbonTabs } from './tab-list.ts';

const offers = (items: readonly MenuItem[], id: string): boolean =>
  items.some(({ cmd, sub }) => cmd === id || (sub && offers(flagValue(sub), id)));

/** Where the ribbon has a command, such as "Home > Paragraph". */
export function commandPlace(id: string): string | undefined {
  for (const { label, groups } of ribbonTabs()) {
    const group = groups.find(({ items }) =>
      controlsOf(items).some(item => ('cmd' in item && item.cmd === id) || ('menu' in item && offers(item.menu(), id))),
    );
    if (group) return `${label} > ${group.label}`;
  }
  return undefined;
}
