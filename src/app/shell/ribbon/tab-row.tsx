/*
 * Draws the captions of the tabs, the File button and the button that folds the ribbon. Clicks and
 * arrow keys write the tab and the collapsed setting to the store; `current` then comes back as a
 * prop. `onShow` tells the parent that a press chose a tab, so that it can show the controls of a
 * collapsed ribbon.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { Icon } from '../../ui/icon.tsx';
import { shownKeys } from '../../ui/shown-keys.ts';
import { KeyTip } from './key-tip.tsx';
import type { RibbonTab } from './ribbon-tab.ts';

export interface TabRowProps {
  tabs: readonly RibbonTab[];
  current: RibbonTab | undefined;
  /** Another tab was chosen by a press. */
  onShow: () => void;
}

/** The captions of the tabs, and the button that hides the controls below them. */
export function TabRow({ tabs, current, onShow }: TabRowProps) {
  const collapsed = useStoreValue(store => store.ribbonCollapsed);
  const strip = useRef<HTMLDivElement>(null);
  /** Whether the ribbon was collapsed before the first click of a double click. */
  const wasCollapsed = useRef(false);

  // The strip can be wider than its room, so the active caption is scrolled into view after a
  // change of tab or of the list.
  useLayoutEffect(() => {
    strip.current!.querySelector('.active')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [current, tabs]);

  const choose = (tab: RibbonTab, clicks: number) => {
    // `clicks` is the browser's click count. The second click of a pair must not overwrite the
    // note, as the first may already have opened the ribbon.
    if (clicks < 2) wasCollapsed.current = store.ribbonCollapsed;
    if (tab === current && store.ribbonCollapsed) store.set('ribbonCollapsed', false);
    else {
      store.set('tab', tab.id);
      onShow();
    }
  };
  /** The arrow keys go from tab to tab. */
  const onKeyDown = (event: KeyboardEvent) => {
    // Other keys give undefined and are left alone. `ribbonKeys` sees the arrows first, in the
    // capture phase, so those it handles don't get here.
    const way = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!way || !current) return;
    event.preventDefault();
    // Adding the length keeps the index from going negative: left from the first of 5 tabs is (0 -
    // 1 + 5) % 5 = 4, the last.
    const next = tabs[(tabs.indexOf(current) + way + tabs.length) % tabs.length]!;
    store.set('tab', next.id);
    // The button is already there with `tabIndex` -1, which still lets a script focus it before
    // the next drawing.
    strip.current!.querySelector<HTMLElement>(`[data-testid="tab-${CSS.escape(next.id)}"]`)?.focus();
  };

  const pin = collapsed ? 'Pin the ribbon' : shownKeys('Collapse the Ribbon (Ctrl+F1)');
  return (
    <div class="rb-tabs">
      <div
        ref={strip}
        class="rb-strip"
        onKeyDown={onKeyDown}
        onWheel={event => {
          // Turns the vertical wheel into sideways scrolling.
          event.currentTarget.scrollLeft += event.deltaY;
        }}
      >
        <button
          type="button"
          class="rb-tab rb-file"
          data-kt="F"
          data-testid="tab-file"
          onClick={() => store.set('backstage', 'home')}
        >
          File
          <KeyTip kt="F" isTab />
        </button>
        <div class="rb-tab-list" role="tablist" aria-label="Ribbon tabs">
          {tabs.map(tab => (
            <button
              type="button"
              key={tab.id}
              class={tab === current ? 'rb-tab active' : 'rb-tab'}
              role="tab"
              aria-selected={tab === current}
              tabIndex={tab === current ? 0 : -1}
              title={tab.contextual && `${tab.contextual} Tools`}
              style={tab.ctxColor && { '--tab-color': tab.ctxColor }}
              data-kt={tab.kt}
              data-testid={`tab-${tab.id}`}
              onClick={event => choose(tab, event.detail)}
              onDblClick={() => store.set('ribbonCollapsed', !wasCollapsed.current)}
            >
              <span>{tab.label}</span>
              <KeyTip kt={tab.kt} isTab />
            </button>
          ))}
        </div>
      </div>
      <button
        type="button"
        class="rb-collapse"
        title={pin}
        aria-label={pin}
        data-testid="ribbon-collapse"
        onClick={() => store.set('ribbonCollapsed', !store.ribbonCollapsed)}
      >
        <Icon name={collapsed ? 'pin' : 'chevronUp'} size={14} />
      </button>
    </div>
  );
}
