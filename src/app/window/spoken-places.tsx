import { useRef } from 'preact/hooks';
import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { stencilName } from '../library/open-stencils.ts';
import { visibleTabs } from '../shell/ribbon/tab-list.ts';
import { PANE_ORDER, PANES } from '../ui/pane-registry.ts';
import { lastSaid } from '../ui/say.ts';

type Places = Pick<EditorStore, 'pageId' | 'panes' | 'keyTips' | 'stencils'> & { drawing: string; said: number };

const placesOf = ({ committedDoc, pageId, panes, keyTips, stencils }: EditorStore): Places => ({
  drawing: committedDoc.id,
  pageId,
  panes,
  keyTips,
  stencils,
  said: lastSaid().count,
});

/** The tab of the ribbon that now waits for letters or arrow keys. */
function tippedTab({ keyTips, tab }: EditorStore): string {
  const tabs = visibleTabs();
  const { label } = tabs.find(({ id }) => id === (keyTips === 'tabs' ? tab : keyTips)) ?? tabs[0]!;
  return keyTips === 'tabs' ? `Ribbon, ${label} tab` : `${label} tab`;
}

/** A stencil that has come into the Shapes window or left it. */
function stencilChange(before: readonly string[], now: readonly string[]): string {
  const opened = now.find(id => !before.includes(id));
  if (opened) return `${stencilName(opened)} opened`;
  const closed = before.find(id => !now.includes(id));
  return closed ? `${stencilName(closed)} closed` : '';
}

/** The page that the window now shows, or the pane or the stencil that has come or gone beside it. */
function changeBetween(before: Places, now: Places, store: EditorStore): string {
  if (before.said !== now.said) return lastSaid().text;
  if (before.drawing !== now.drawing) return '';
  if (before.pageId !== now.pageId) return store.docPage.name;
  if (now.keyTips && before.keyTips !== now.keyTips) return tippedTab(store);
  const pane = PANE_ORDER.find(id => Boolean(before.panes[id]) !== Boolean(now.panes[id]));
  if (pane) return `${PANES[pane]?.title ?? pane} ${now.panes[pane] ? 'opened' : 'closed'}`;
  return before.stencils === now.stencils ? '' : stencilChange(before.stencils, now.stencils);
}

/** Says aloud what the keys bring beside the focus, which stays where it is: another page, a pane, the ribbon's letters. */
export function SpokenPlaces() {
  const last = useRef<{ places?: Places; change: string; count: number }>({ change: '', count: 0 });
  const count = useStoreValue(store => {
    const { current } = last;
    const places = placesOf(store);
    const change = current.places && changeBetween(current.places, places, store);
    current.places = places;
    if (change) Object.assign(current, { change, count: current.count + 1 });
    return current.count;
  });
  return (
    <div class="sr-only" aria-live="polite" data-testid="spoken-places">
      {count > 0 && <span key={count}>{last.current.change}</span>}
    </div>
  );
}
