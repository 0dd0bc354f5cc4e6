/*
 * Runs a slide show over the foreground pages. The index of the page on show is local state, and
 * keys, clicks, the context menu and the buttons of the bar change it through one function that
 * keeps it in range. Enter and a click first look for a hyperlink at the focus or the pointer, and
 * turn the page only when there is none. Ending the show hands its page back to the store, clears
 * the flag that mounted it and leaves full screen.
 */
import type { TargetedPointerEvent } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { followHyperlink } from '../../canvas/menus/follow-hyperlink.ts';
import { isForeground, linkedPage } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Shape } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { defaultLink, ownPlace } from '../../render/shape-link.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { px } from '../../ui/px.ts';
import './presentation.css';
import { focusNextLink, linkedShape } from './links.ts';
import { Slide } from './slide.tsx';

const NEXT = new Set(['ArrowRight', 'ArrowDown', 'PageDown', ' ', 'Enter', 'n']);
const PREVIOUS = new Set(['ArrowLeft', 'ArrowUp', 'PageUp', 'Backspace', 'p']);

/** Shows the foreground pages one at a time on the whole screen while `store.presentation` is set. */
export function Presentation() {
  return useStoreValue(store => store.presentation) ? <Show /> : null;
}

function Show() {
  // The filter works on what the hook gives, since inside the selector it would make a new array
  // at each run.
  const pages = useStoreValue(store => store.doc.pages).filter(isForeground);
  // Begins at the page open in the editor. A background page isn't in the list, so findIndex gives
  // -1 and the show begins at 0.
  const [shown, setShown] = useState(() =>
    Math.max(
      0,
      pages.findIndex(page => page.id === store.pageId),
    ),
  );
  // The list can get shorter while the show runs, so the index is limited again here. Without
  // foreground pages it is -1 and `page` is undefined, which the code below allows for.
  const at = Math.min(shown, pages.length - 1);
  const page = pages[at];
  const root = useRef<HTMLDivElement>(null);
  /** Where the link is that the keys have reached. */
  const [link, setLink] = useState<DOMRect>();
  // The focus goes back to the root because the focused link goes away with its slide. From there
  // no link is the current one, so the next Tab begins at the first.
  const leaveLink = () => {
    setLink(undefined);
    root.current!.focus();
  };
  // Stops at both ends instead of going round: with 5 pages, go(5) stays at 4 and go(-1) at 0.
  const go = (to: number) => {
    setShown(Math.max(0, Math.min(to, pages.length - 1)));
    leaveLink();
  };
  // A link to a page of the show turns to that page. Any other target, a background page too,
  // gives -1 here and is left to followHyperlink.
  const follow = (shape: Shape) => {
    const sub = ownPlace(defaultLink(shape)!);
    const target = sub ? linkedPage(store.doc.pages, sub) : undefined;
    const to = pages.findIndex(page => page.id === target?.id);
    if (to >= 0) go(to);
    else followHyperlink(shape);
  };

  // The flag and the page are both set before emit, so listeners find them changed together.
  // Without a host there is no full screen to leave, and a failure there is only logged.
  const end = () => {
    store.presentation = false;
    if (page) store.setPage(page.id);
    store.emit();
    bridge?.fullScreen(false).catch(console.error);
  };
  const onKey = (event: KeyboardEvent) => {
    if (store.menu) return;
    const { key } = event;
    // Returns before preventDefault, so that the browser still sends the contextmenu event that
    // onMenu answers.
    if (key === 'ContextMenu' || (key === 'F10' && event.shiftKey)) return;
    // Must come before the test of NEXT, which holds Enter too; otherwise a focused link could
    // never be followed by key.
    const chosen = key === 'Enter' && linkedShape(document.activeElement ?? root.current!);
    if (chosen) follow(chosen);
    else if (key === 'Tab') {
      // Past the last link there is none, and the focus returns to the root. With 3 links, Tab on
      // the third asks for index 3 and gets nothing; Tab again begins at 0, Shift+Tab at 2.
      const next = focusNextLink(root.current!, event.shiftKey ? -1 : 1);
      if (next) setLink(next);
      else leaveLink();
    } else if (NEXT.has(key)) go(at + 1);
    else if (PREVIOUS.has(key)) go(at - 1);
    else if (key === 'Home') go(0);
    else if (key === 'End') go(pages.length - 1);
    else if (key === 'Escape' || key === 'F5') end();
    // Keys that do nothing in the show are stopped as well, or they would work on the drawing
    // behind it.
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // The key for menus asks the element that has the focus.
  useLayoutEffect(() => root.current!.focus(), []);
  // The listener is added once, but `onKey` closes over the page and list of one render. The ref
  // leads it to the newest handler.
  const keys = useRef(onKey);
  keys.current = onKey;
  // At once, or keys that come before the next picture would be for the drawing.
  useLayoutEffect(() => {
    const listen = (event: KeyboardEvent) => keys.current(event);
    addEventListener('keydown', listen, true);
    return () => removeEventListener('keydown', listen, true);
  }, []);

  const onClick = (event: MouseEvent) => {
    if (store.menu) return;
    const shape = linkedShape(event.target as Element);
    if (shape) follow(shape);
    else go(at + 1);
  };
  // Sets the style on the element itself, so that moving the pointer causes no render.
  const showHand = ({ target, currentTarget }: TargetedPointerEvent<HTMLDivElement>) => {
    currentTarget.style.cursor = linkedShape(target as Element) ? 'pointer' : '';
  };
  const onMenu = (event: MouseEvent) => {
    event.preventDefault();
    openMenu(
      [
        { label: 'Next', action: () => go(at + 1) },
        { label: 'Previous', action: () => go(at - 1) },
        {
          label: 'Go to Page',
          sub: pages.map((page, i) => ({ label: `${i + 1}  ${page.name}`, checked: i === at, action: () => go(i) })),
        },
        { sep: true },
        { label: 'End Show', action: end },
      ],
      { x: event.clientX, y: event.clientY },
    );
  };
  return (
    <div
      ref={root}
      class="presentation"
      role="group"
      aria-label="Presentation"
      aria-describedby="presentation-page"
      tabIndex={-1}
      data-testid="presentation"
      onContextMenu={onMenu}
    >
      <div class="presentation-stage" onClick={onClick} onPointerMove={showHand}>
        {page && <Slide key={page.id} page={page} />}
      </div>
      {link && (
        <div
          class="presentation-link"
          style={{ left: px(link.left), top: px(link.top), width: px(link.width), height: px(link.height) }}
        />
      )}
      <div class="presentation-bar">
        <button type="button" title="Previous page" aria-label="Previous page" onClick={() => go(at - 1)}>
          ‹
        </button>
        <span id="presentation-page" aria-live="polite">
          {page ? `${page.name} (${at + 1} of ${pages.length})` : ''}
        </span>
        <button type="button" title="Next page" aria-label="Next page" onClick={() => go(at + 1)}>
          ›
        </button>
        <button type="button" title="End presentation (Esc)" onClick={end}>
          End
        </button>
      </div>
    </div>
  );
}
