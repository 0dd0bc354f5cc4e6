/*
 * Draws the strip of page tabs and lets the user switch, rename, move and add pages from it.
 * Clicks, arrow keys and menus end in store.setPage or in a command, and the strip is drawn again
 * from the store. The one state kept here is the id of the page being renamed, whose tab gives way
 * to a text field until that field reports that it is done.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { isForeground, pageNameProblem } from '../core/pages/page-list.ts';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import type { MenuItem, Page } from '../core/types/index.ts';
import { run } from '../ui/commands.ts';
import { IconButton } from '../ui/icon-button.tsx';
import { openMenu } from '../ui/menu-state.ts';
import './page-tabs.css';
import { useTabDrag } from './tab-drag.ts';

/** A master that is being edited is no page of the drawing. */
const masterMenu = (rename: () => void): MenuItem[] => [
  { label: 'Close and Update', icon: 'check', cmd: 'closeMaster' },
  { label: 'Close Without Saving', icon: 'x', cmd: 'closeMaster', arg: 'discard' },
  { sep: true },
  { label: 'Rename', icon: 'pen', action: rename },
  { label: 'Page Setup...', cmd: 'pageSetup' },
];

function pageMenu(page: Page, rename: () => void): MenuItem[] {
  if (page.masterEdit) return masterMenu(rename);
  // The last foreground page can't be deleted, however many backgrounds there are. With one
  // foreground and two backgrounds, Delete is off for the foreground and on for the other two.
  const isOnlyOne = isForeground(page) && store.doc.pages.filter(isForeground).length < 2;
  // Only Delete and Rename are tied to this page; the other commands get no id, which is why a
  // right click makes the page current before the menu opens.
  return [
    { label: 'Insert', icon: 'filePlus', cmd: 'newPage' },
    { label: 'Delete', icon: 'trash', disabled: isOnlyOne, action: () => run('deletePage', page.id) },
    { label: 'Rename', icon: 'pen', action: rename },
    { label: 'Duplicate', icon: 'copy', cmd: 'duplicatePage' },
    { label: 'Reorder Pages...', keys: 'Ctrl+Alt+P', cmd: 'reorderPages' },
    { sep: true },
    { label: 'Page Setup...', cmd: 'pageSetup' },
  ];
}

/**
 * Built anew on each click. A master being edited is listed only while it is the current page, as
 * in the strip.
 */
const allPages = (): MenuItem[] =>
  store.doc.pages
    .filter(page => !page.masterEdit || page.id === store.pageId)
    .map(page => ({ label: page.name, checked: page.id === store.pageId, action: () => store.setPage(page.id) }));

/** The strip below the page with a tab for each page. */
export function PageTabs() {
  const pages = useStoreValue(store => store.renderDoc.pages);
  const current = useStoreValue(store => store.pageId);
  const currentName = pages.find(({ id }) => id === current)?.name;
  const [renaming, setRenaming] = useState<string | null>(null);
  const strip = useRef<HTMLDivElement>(null);
  const drag = useTabDrag((id, before) => run('movePageTo', { id, before }));
  // Gives the tab under the drag " drop" for a place before it, " drop after" for one behind it,
  // and other tabs nothing.
  const dropMark = (id: string) => (drag.over?.id !== id ? '' : drag.over.after ? ' drop after' : ' drop');

  // The current tab stays in sight, also in a window that gets narrower.
  useLayoutEffect(() => {
    // The effect also depends on the name and the number of pages, because either can push the
    // current tab out of sight.
    const show = () =>
      strip.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    show();
    addEventListener('resize', show);
    return () => removeEventListener('resize', show);
  }, [current, currentName, pages.length]);

  /** The arrow keys go from page to page, F2 renames the one that has the focus. */
  const onKeyDown = (event: KeyboardEvent) => {
    const tab = (event.target as Element).closest<HTMLElement>('[data-page]');
    // Other keys give undefined, and so does a press outside a tab. At either end the sibling is
    // null, so the focus doesn't wrap round and the key is left alone.
    const next = { ArrowRight: tab?.nextElementSibling, ArrowLeft: tab?.previousElementSibling }[event.key];
    if (next instanceof HTMLElement) {
      next.focus();
      // The click does the switching through the tab's own handler.
      next.click();
    } else if (tab && event.key === 'F2') setRenaming(tab.dataset.page!);
    else return;
    event.preventDefault();
  };

  return (
    <div class="page-tabs">
      <IconButton icon="chevronLeft" tip="Previous page" onClick={() => run('prevPage')} />
      <IconButton icon="chevronRight" tip="Next page" onClick={() => run('nextPage')} />
      <div
        ref={strip}
        class="page-tab-strip"
        role="tablist"
        aria-label="Pages"
        onKeyDown={onKeyDown}
        {...drag.handlers}
      >
        {pages
          .filter(page => !page.masterEdit || page.id === current)
          .map(page =>
            page.id === renaming ? (
              <RenameField key={page.id} page={page} done={() => setRenaming(null)} />
            ) : (
              <button
                key={page.id}
                type="button"
                role="tab"
                class={`page-tab${page.bg ? ' background' : ''}${dropMark(page.id)}`}
                aria-selected={page.id === current}
                tabIndex={page.id === current ? 0 : -1}
                title={page.bg ? `${page.name} (background)` : page.name}
                data-page={page.id}
                data-testid={`page-tab-${page.name}`}
                onClick={() => store.setPage(page.id)}
                onDblClick={() => setRenaming(page.id)}
                onContextMenu={event => {
                  event.preventDefault();
                  store.setPage(page.id);
                  openMenu(
                    pageMenu(page, () => setRenaming(page.id)),
                    { x: event.clientX, y: event.clientY },
                  );
                }}
              >
                {page.name}
              </button>
            ),
          )}
      </div>
      <IconButton icon="plus" tip="Insert Page" onClick={() => run('newPage')} />
      <IconButton
        icon="list"
        tip="All pages"
        onClick={event => openMenu(allPages(), event.currentTarget.getBoundingClientRect())}
      />
    </div>
  );
}

function RenameField({ page, done }: { page: Page; done: () => void }) {
  const input = useRef<HTMLInputElement>(null);
  // A ref and not state, since it must hold at once: closing the field can make it lose the focus,
  // which calls end again.
  const ended = useRef(false);
  useLayoutEffect(() => {
    input.current!.select();
    input.current!.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, []);
  const end = (keep: boolean, byKey = false) => {
    if (ended.current) return;
    const name = input.current!.value;
    // Only Enter stops at a problem: the field stays open with its text selected for another try.
    // When the focus leaves, the name goes to the command as typed.
    const problem = byKey ? pageNameProblem(store.doc, page.id, name) : undefined;
    if (problem) {
      store.showToast(problem, 'error');
      input.current!.select();
      return;
    }
    // Must come before done(), which takes the field away. Otherwise a blur on removal would save
    // the name after Escape, or rename twice after Enter.
    ended.current = true;
    done();
    if (keep) run('renamePage', { id: page.id, name });
  };
  return (
    <input
      ref={input}
      class="field page-tab-name"
      defaultValue={page.name}
      size={Math.max(8, page.name.length)}
      aria-label="Page name"
      spellcheck={false}
      onBlur={() => end(true)}
      onKeyDown={event => {
        // Keeps typing from the strip's key handler and from listeners further up, so that arrows
        // move the caret and not the page.
        event.stopPropagation();
        // While an input method is composing, Enter and Escape belong to it and must not end the
        // renaming.
        if (event.isComposing) return;
        if (event.key === 'Enter') end(true, true);
        else if (event.key === 'Escape') end(false);
      }}
    />
  );
}
