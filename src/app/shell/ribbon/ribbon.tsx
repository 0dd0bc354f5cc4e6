/*
 * Puts the row of tabs above the controls of the current tab and hosts the ScreenTip. The store
 * holds the tab and the collapsed setting, while `over` is kept here: a collapsed ribbon shows its
 * controls only as long as it is true.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import './ribbon.css';
import { RibbonBody } from './ribbon-body.tsx';
import { ribbonKeys } from './ribbon-keys.ts';
import { ScreenTipHost } from './screen-tip.tsx';
import { visibleTabs } from './tab-list.ts';
import { TabRow } from './tab-row.tsx';
import { untilChosen } from './until-chosen.ts';

/** The row of tabs and the controls of the current tab. */
export function Ribbon() {
  const tabs = useStoreValue(visibleTabs);
  const id = useStoreValue(store => store.tab);
  const collapsed = useStoreValue(store => store.ribbonCollapsed);
  /** Whether the tab's controls lie over the drawing until one is chosen. */
  const [over, setOver] = useState(false);
  // The stored tab may be hidden just now; it stays stored, so it returns once it is visible.
  const current = tabs.find(tab => tab.id === id) ?? tabs.find(tab => tab.id === 'home') ?? tabs[0];
  const root = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => setOver(false), [collapsed]);
  // Each tab has its own body element, so a change of tab must end the old watch and start one on
  // the new body.
  useLayoutEffect(() => {
    const body = over && root.current!.querySelector<HTMLElement>('.rb-body');
    return body ? untilChosen(root.current!, body, () => setOver(false)) : undefined;
  }, [over, current]);
  return (
    <div ref={root} class="ribbon" onKeyDownCapture={ribbonKeys}>
      <TabRow tabs={tabs} current={current} onShow={() => setOver(collapsed)} />
      {(!collapsed || over) && current && <RibbonBody key={current.id} tab={current} over={collapsed} />}
      <ScreenTipHost />
    </div>
  );
}
