import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { colorMenu } from '../../ui/color-grid.tsx';
import { C, run } from '../../ui/commands.ts';
import { flagValue, type MenuPlace, openMenu } from '../../ui/menu-state.ts';
import { withoutDots } from './control-text.ts';
import { controlsOf } from './controls.ts';
import type { MenuButtonItem, SplitItem } from './ribbon-tab.ts';
import { ribbonTabs } from './tab-list.ts';

/** Choices that no control of the ribbon offers. */
const ELSEWHERE: Readonly<Record<string, () => MenuItem[]>> = {
  highlight: () => colorMenu(color => run('highlight', color), { none: true }),
};

/** Where a command's choices are: in a menu, or shown by a control of a tab. */
type Choices = { menu: MenuItem[] } | { tab: string; kt: string | undefined };

/** The innermost menu whose entries run a command, each with an argument. */
function menuOf(id: string, items: MenuItem[]): MenuItem[] | undefined {
  if (items.some(({ cmd, arg }) => cmd === id && arg !== undefined)) return items;
  for (const { sub } of items) {
    const found = sub && menuOf(id, flagValue(sub));
    if (found) return found;
  }
  return undefined;
}

function choicesAt(id: string, item: MenuButtonItem | SplitItem): MenuItem[] | undefined {
  const isOwn = item.offers?.includes(id) || (item.t === 'split' && item.cmd === id);
  return isOwn ? item.menu() : menuOf(id, item.menu());
}

/** What the ribbon lets the user choose from for a command, or the menu of a selected shape. */
export function choicesOf(id: string): Choices | undefined {
  if (Object.hasOwn(ELSEWHERE, id)) return { menu: ELSEWHERE[id]!() };
  for (const { id: tab, groups } of ribbonTabs()) {
    for (const item of groups.flatMap(group => controlsOf(group.items))) {
      if (item.t === 'custom' && item.offers?.includes(id)) return { tab, kt: item.kt };
      const menu = item.t === 'menu' || item.t === 'split' ? choicesAt(id, item) : undefined;
      if (menu) return { menu };
    }
  }
  for (const shape of store.selShapes) {
    for (const entries of shapeMenuHooks) {
      const menu = menuOf(id, entries(shape) ?? []);
      if (menu) return { menu };
    }
  }
  return undefined;
}

/** Runs a command that the user asked for by its name alone; one that needs a choice offers it at a place. */
export function runByName(id: string, place: MenuPlace): void {
  if (C[id]?.needs !== 'choice') {
    run(id);
    return;
  }
  const choices = choicesOf(id);
  if (!choices) return;
  if ('menu' in choices) {
    openMenu(choices.menu, place, withoutDots(C[id].label ?? id));
    return;
  }
  store.ribbonCollapsed = false;
  store.set('tab', choices.tab);
  setTimeout(() => {
    document.querySelector<HTMLElement>(`.ribbon [data-kt="${choices.kt}"] :is(button, input, select)`)?.focus();
  });
}
