import { store } from '../../core/store/store.ts';
import { setTippedTabs } from '../keys/key-tips.ts';
import { withAllKeyTips } from './all-key-tips.ts';
import { customizedTabs, soundCustomization } from './customization.ts';
import { knownTabs } from './known-controls.ts';
import type { RibbonTab } from './ribbon-tab.ts';
import { TABS } from './tabs.ts';

let made: { custom: unknown; count: number; tabs: readonly RibbonTab[] } | undefined;

/** All tabs with what the user customised, whether they show now or not. */
export function ribbonTabs(): readonly RibbonTab[] {
  const { ribbon: custom } = store.settings;
  if (!made || made.custom !== custom || made.count !== TABS.length) {
    const tabs = knownTabs(customizedTabs(TABS, soundCustomization(custom))).map(withAllKeyTips);
    made = { custom, count: TABS.length, tabs };
  }
  return made.tabs;
}

let shown: readonly RibbonTab[] = [];

/** The tabs that show now; the same list as before while nothing about them changed. */
export function visibleTabs(): readonly RibbonTab[] {
  const { showDeveloper, hiddenTabs } = store.settings;
  const tabs = ribbonTabs().filter(
    ({ id, visible }) => (id !== 'developer' || showDeveloper) && !hiddenTabs.includes(id) && (!visible || visible()),
  );
  if (tabs.length !== shown.length || tabs.some((tab, i) => tab !== shown[i])) shown = tabs;
  return shown;
}

setTippedTabs(visibleTabs);
