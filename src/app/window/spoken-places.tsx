import { useRef } from 'preact/hooks';
import type { EditorStore } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { PANE_ORDER, PANES } from '../ui/pane-registry.ts';

type Places = Pick<EditorStore, 'pageId' | 'panes'> & { drawing: string };

const placesOf = ({ committedDoc, pageId, panes }: EditorStore): Places => ({
  drawing: committedDoc.id,
  pageId,
  panes,
});

/** The page that the window now shows, or the pane that has come or gone beside it. */
function changeBetween(before: Places, now: Places, page: string): string {
  if (before.drawing !== now.drawing) return '';
  if (before.pageId !== now.pageId) return page;
  const pane = PANE_ORDER.find(id => Boolean(before.panes[id]) !== Boolean(now.panes[id]));
  return pane ? `${PANES[pane]?.title ?? pane} ${now.panes[pane] ? 'opened' : 'closed'}` : '';
}

/** Says aloud what the keys bring beside the focus, which stays in the drawing: another page or a pane. */
export function SpokenPlaces() {
  const last = useRef<{ places?: Places; change: string }>({ change: '' });
  const change = useStoreValue(store => {
    const { current } = last;
    const places = placesOf(store);
    const latest = current.places && changeBetween(current.places, places, store.docPage.name);
    last.current = { places, change: latest || current.change };
    return last.current.change;
  });
  return (
    <div class="sr-only" aria-live="polite" data-testid="spoken-places">
      {change}
    </div>
  );
}
