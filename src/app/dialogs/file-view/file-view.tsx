/*
 * Shows the File view over the window while `store.backstage` holds a page's id, and hands the
 * focus back when it becomes null. `FileView` stays mounted and looks after opening, closing and
 * focus; `OpenFileView` exists while the view is open and draws the entries, the page and a
 * template's details. An entry either writes its id to the store, which swaps the page, or acts at
 * once. Pages that offer templates report a choice through `pick`, and while its details show, the
 * entries and the page are inert.
 */
import type { ComponentType, RefObject } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Template } from '../../library/templates/template.ts';
import { run } from '../../ui/commands.ts';
import { Icon } from '../../ui/icon.tsx';
import { keepPlace } from '../../ui/keep-place.ts';
import { AccountPage } from './account-page.tsx';
import { arrowKeys } from './arrow-keys.ts';
import './file-view.css';
import './templates.css';
import './template-detail.css';
import './file-rows.css';
import './info-page.css';
import './print-page.css';
import { ExportPage } from './export-page.tsx';
import { HomePage } from './home-page.tsx';
import { InfoPage } from './info-page.tsx';
import { NewPage } from './new-page.tsx';
import { OpenPage } from './open-page.tsx';
import { PrintPage } from './print-page.tsx';
import { SaveAsPage } from './save-as-page.tsx';
import { SharePage } from './share-page.tsx';
import { TemplateDetail } from './template-detail.tsx';
import type { PickTemplate } from './template-tile.tsx';

interface Entry {
  /**
   * Must be unique across all groups, since it is also the value of `store.backstage` that shows
   * the page.
   */
  id: string;
  label: string;
  icon: string;
  /** What the entry shows, or what it does at once. */
  page?: ComponentType<{ pick: PickTemplate }>;
  /**
   * Takes precedence over a page: a click runs it and leaves `store.backstage` to the action.
   */
  act?: () => unknown;
}

/** Groups of entries from top to bottom. */
const ENTRIES: readonly (readonly Entry[])[] = [
  [
    { id: 'home', label: 'Home', icon: 'home', page: HomePage },
    { id: 'new', label: 'New', icon: 'filePlus', page: NewPage },
    { id: 'open', label: 'Open', icon: 'open', page: OpenPage },
  ],
  [
    { id: 'info', label: 'Info', icon: 'info', page: InfoPage },
    { id: 'save', label: 'Save', icon: 'save', act: () => run('save') },
    { id: 'saveas', label: 'Save As', icon: 'save', page: SaveAsPage },
    { id: 'print', label: 'Print', icon: 'print', page: PrintPage },
    { id: 'share', label: 'Share', icon: 'share', page: SharePage },
    { id: 'export', label: 'Export', icon: 'export', page: ExportPage },
    { id: 'close', label: 'Close', icon: 'x', act: () => run('closeDrawing') },
  ],
  [
    { id: 'account', label: 'Account', icon: 'user', page: AccountPage },
    { id: 'options', label: 'Options', icon: 'settings', act: () => store.openDialog('options') },
  ],
];

const close = () => store.set('backstage', null);

/**
 * Covers the window below its title bar while `store.backstage` names a page, such as "home". It takes the focus and
 * gives it back.
 */
export function FileView() {
  const shown = useStoreValue(store => store.backstage);
  const isOpen = shown !== null;
  const view = useRef<HTMLDivElement>(null);
  const cameFrom = useRef<Element | null>(null);
  // Noted while rendering, before the view takes the focus. The ref is still null then; on later
  // renders it is set, so moves of the focus inside the view don't overwrite the place to return
  // to.
  if (isOpen && !view.current) cameFrom.current = document.activeElement;
  // Depends on opening and closing alone: going from Home to Print keeps the focus on the entry
  // that was used.
  useLayoutEffect(() => {
    if (!isOpen) return;
    // Ctrl+P and Enter print.
    const main = view.current!.querySelector<HTMLElement>('.file-page .primary:not(:disabled)');
    // Without a usable main button the view itself takes the focus, so that its arrow keys work
    // from the start.
    (main ?? view.current!).focus();
    return () => {
      // The body means that nothing had the focus before; the canvas gets it then, so that keys
      // reach the drawing.
      const back = cameFrom.current === document.body ? document.querySelector('.canvas') : cameFrom.current;
      (back as HTMLElement | null)?.focus({ preventScroll: true });
    };
  }, [isOpen]);
  return isOpen ? <OpenFileView view={view} shown={shown} /> : null;
}

function OpenFileView({ view, shown }: { view: RefObject<HTMLDivElement | null>; shown: string }) {
  const [detail, setDetail] = useState<Template | null>(null);
  const status = useStoreValue(store => store.status);
  const opener = useRef<HTMLElement | null>(null);
  const pick: PickTemplate = template => {
    // Must be noted before the details open and move the focus into themselves.
    opener.current = document.activeElement as HTMLElement | null;
    setDetail(template);
  };
  useLayoutEffect(() => {
    // Runs after the render that took `inert` off the page, as an inert element can't be focused.
    // On the first run there is no opener, and one that has left the document is passed over.
    if (!detail && opener.current?.isConnected) opener.current.focus();
    const onKeyDown = (event: KeyboardEvent) => {
      // Details, a dialog and a menu each lie above the view, so Escape must not close the view
      // beneath them. The listener is set up anew when `detail` changes, or it would go by an
      // outdated value.
      if (event.key === 'Escape' && !detail && !store.dialog && !store.menu) close();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [detail]);

  // An id without a page, such as one that no entry has, shows Home. The page is keyed by `shown`
  // below, so each change mounts it afresh with its state reset.
  const Page = ENTRIES.flat().find(({ id }) => id === shown)?.page ?? HomePage;
  return (
    <div
      ref={view}
      class="file-view"
      role="region"
      aria-label="File"
      tabIndex={-1}
      onKeyDownCapture={arrowKeys}
      onFocusOut={keepPlace}
    >
      <nav class="file-nav" aria-label="File" inert={detail !== null}>
        <button type="button" class="back-button" title="Back" aria-label="Back" onClick={close}>
          <Icon name="chevronLeft" size={18} />
        </button>
        {ENTRIES.map(group => (
          <div key={group[0]!.id} class="nav-group">
            {group.map(({ id, label, icon, act }) => (
              <button
                type="button"
                key={id}
                class="nav-entry"
                aria-current={id === shown ? 'page' : undefined}
                data-testid={`file-${id}`}
                onClick={() => (act ? act() : store.set('backstage', id))}
              >
                <Icon name={icon} size={16} />
                {label}
              </button>
            ))}
          </div>
        ))}
        {/* The status bar is covered. */}
        <p class="nav-status" role="status">
          {status}
        </p>
      </nav>
      <div key={shown} class="file-page" inert={detail !== null}>
        <Page pick={pick} />
      </div>
      {detail && <TemplateDetail template={detail} onClose={() => setDetail(null)} />}
    </div>
  );
}
