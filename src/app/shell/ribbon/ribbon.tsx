import { useStoreValue } from '../../core/store/use-store.ts';
import './ribbon.css';
import { RibbonBody } from './ribbon-body.tsx';
import { ribbonKeys } from './ribbon-keys.ts';
import { ScreenTipHost } from './screen-tip.tsx';
import { visibleTabs } from './tab-list.ts';
import { TabRow } from './tab-row.tsx';

/** The row of tabs and the controls of the current tab. */
export function Ribbon() {
  const tabs = useStoreValue(visibleTabs);
  const id = useStoreValue(store => store.tab);
  const collapsed = useStoreValue(store => store.ribbonCollapsed);
  const current = tabs.find(tab => tab.id === id) ?? tabs.find(tab => tab.id === 'home') ?? tabs[0];
  return (
    <div class="ribbon" onKeyDownCapture={ribbonKeys}>
      <TabRow tabs={tabs} current={current} />
      {!collapsed && current && <RibbonBody key={current.id} tab={current} />}
      <ScreenTipHost />
    </div>
  );
}
