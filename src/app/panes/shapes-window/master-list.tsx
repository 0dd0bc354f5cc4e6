/*
 * Shows masters as a list box of tiles and puts off drawing the pictures of those far down. The
 * first tiles draw theirs at once; a later tile registers through watchSight, and one observer for
 * the whole list calls it back when it comes near. The selection, theme and view come from the
 * store, so a change there draws the list again.
 */
import type { RefObject } from 'preact';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Master } from '../../core/types/index.ts';
import { asEdited } from '../../library/master-by-id.ts';
import { openMenu } from '../../ui/menu-state.ts';
import './master-list.css';
import { MasterTile, type WatchSight } from './master-tile.tsx';
import { stencilSpaceMenu } from './stencil-menus.ts';
import { stencilView } from './views.ts';

/** So many masters may be in sight at first; their pictures don't wait for the layout. */
const FIRST_SIGHT = 48;
/**
 * Tiles count as near up to 300 pixels above or below the visible part.
 */
const NEAR = '300px 0px';

/** Tells tiles when they come near the visible part of their list. */
function useSight(list: RefObject<HTMLElement | null>): WatchSight {
  const observer = useRef<IntersectionObserver | null>(null);
  const waiting = useRef(new Map<Element, () => void>());
  useEffect(() => () => observer.current?.disconnect(), []);
  return useCallback((element, seen) => {
    // Made at the first call, which tiles make after mounting: during the first render
    // list.current is still null.
    observer.current ??= new IntersectionObserver(
      entries => {
        for (const { target, isIntersecting } of entries) if (isIntersecting) waiting.current.get(target)?.();
      },
      { root: list.current, rootMargin: NEAR },
    );
    waiting.current.set(element, seen);
    observer.current.observe(element);
    // The tile runs this as its effect's cleanup, once seen or removed, so it is called back only
    // once.
    return () => {
      waiting.current.delete(element);
      observer.current?.unobserve(element);
    };
  }, []);
}

export interface MasterListProps {
  masters: readonly Master[];
  /** What is listed, such as the id of a stencil; another list begins at its top. */
  source: string;
  label: string;
}

/** Masters to drag onto the page, in the view of the active stencil. */
export function MasterList({ masters: listed, source, label }: MasterListProps) {
  const edited = useStoreValue(store => store.doc.masters);
  const masters = listed.map(master => asEdited({ masters: edited }, master));
  const theme = useStoreValue(store => store.theme);
  const selected = useStoreValue(store => store.quickMaster);
  const stencil = useStoreValue(store => store.activeStencil);
  const textSize = useStoreValue(store => store.settings.stencilTextSize);
  const view = useStoreValue(() => stencilView(stencil));
  const list = useRef<HTMLDivElement>(null);
  const watchSight = useSight(list);
  // Runs before the browser paints, so the new list never appears at the old scroll position.
  useLayoutEffect(() => {
    list.current!.scrollTop = 0;
  }, [source]);
  // Without a selected master findIndex gives -1, and the first tile becomes the Tab stop. Going
  // by index keeps a single stop even if two stencils share an id.
  const stop = Math.max(
    0,
    masters.findIndex(({ id }) => id === selected),
  );
  return (
    <div
      ref={list}
      class={`masters ${view} text-${textSize}`}
      role="listbox"
      aria-label={label}
      data-testid="masters"
      onContextMenu={event => {
        event.preventDefault();
        openMenu(stencilSpaceMenu(stencil), { x: event.clientX, y: event.clientY });
      }}
    >
      {masters.map((master, index) => (
        <MasterTile
          key={`${master.stencil} ${master.id}`}
          master={master}
          theme={theme}
          selected={master.id === selected}
          isStop={index === stop}
          atOnce={index < FIRST_SIGHT}
          watchSight={watchSight}
        />
      ))}
    </div>
  );
}
