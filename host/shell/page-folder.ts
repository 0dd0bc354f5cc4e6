/**
 * Draws a dialog that lets the user pick files or a folder, from a description of one folder
 * handed in by the caller. Each call shows one folder and its promise gives one choice. Going
 * elsewhere, making a folder or changing the filter settles the promise but leaves the dialog
 * open, and the next call finds it by its class and fills it anew; taking names or cancelling
 * removes it. Within a call, mouse, keys and buttons share the marked places, the place of the
 * keys and the start of a Shift range.
 */
export interface FolderView {
  kind: 'open' | 'save' | 'folder';
  title: string;
  folder: string;
  /** The proposed file name. */
  name: string;
  multi: boolean;
  /** Folders above, from the root down, and places that are used often. */
  parents: { name: string; path: string }[];
  places: { name: string; path: string }[];
  /**
   * The order counts: an entry's index is also its place in the list and the number in its
   * element's id.
   */
  entries: { name: string; isFolder: boolean }[];
  /**
   * With no filters the choice of file type is hidden.
   */
  filters: string[];
  filter: number;
  /** What went wrong with the last choice. */
  note: string;
}

/** What the user does in a view of a folder: goes elsewhere, makes a folder, chooses another filter, or takes names. */
export type FolderChoice =
  { go: string } | { make: string; name: string } | { filter: number; name: string } | { take: string[] } | null;

/** Shows a folder to choose from. Runs in the page, and can use nothing from outside itself. */
export function showFolder(view: FolderView): Promise<FolderChoice> {
  // Names go in as text content, so a file name with angle brackets is shown as it is and not read
  // as markup.
  const add = <Name extends keyof HTMLElementTagNameMap>(to: Element, name: Name, text = '', part = '') => {
    const element = document.createElement(name);
    element.textContent = text;
    if (part) element.className = part;
    to.append(element);
    return element;
  };
  const old = document.querySelector<HTMLDialogElement>('.host-files');
  // Has to be read before the box is emptied, as removing the focused list loses the focus.
  const wasInList = document.activeElement?.getAttribute('role') === 'listbox';
  const box = old ?? document.createElement('dialog');
  box.className = 'host-dialog host-files';
  box.ariaLabel = view.title;
  box.replaceChildren();
  add(
    box,
    'style',
    `.host-files { border: 0; border-radius: var(--radius-large, 8px); padding: 16px 20px; width: min(760px, 92vw);
      height: min(540px, 90vh); box-sizing: border-box; color: var(--text, #1f2430); background: var(--surface, #fff);
      box-shadow: var(--shadow-dialog, 0 18px 48px rgb(24 32 52 / 28%)); font: 13px/1.4 var(--font, sans-serif); }
    .host-files[open] { display: grid; grid-template: auto auto 1fr auto auto / 150px 1fr; gap: 10px 14px; }
    .host-files::backdrop { background: var(--backdrop, rgb(24 32 52 / 30%)); }
    .host-files h2 { font-size: 15px; margin: 0; grid-column: 1 / -1; }
    .host-files :focus-visible { outline: 2px solid var(--focus, #2b57c0); outline-offset: -1px; }
    .host-files nav { display: flex; flex-wrap: wrap; gap: 2px; grid-column: 1 / -1; }
    .host-files .places { display: flex; flex-direction: column; gap: 2px; }
    .host-files button, .host-files input, .host-files select { font: inherit; height: 28px; color: inherit; box-sizing: border-box;
      border-radius: var(--radius, 4px); border: 1px solid var(--field-line, #8a92a4); background: var(--field, #fff); }
    .host-files nav button, .host-files .places button { border-color: transparent; background: none; text-align: left; padding: 0 8px; }
    .host-files button:hover, .host-files li:hover { background: var(--hover, #eaeef7); }
    .host-files ul { list-style: none; margin: 0; padding: 4px; overflow: auto; border: 1px solid var(--line-strong, #cdd2dd); }
    .host-files li { padding: 4px 8px; border-radius: 3px; cursor: default; user-select: none; }
    .host-files li::before { content: ''; display: inline-block; width: 16px; height: 16px; margin-right: 8px; vertical-align: -3px; }
    .host-files .folder::before { background: url('data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" fill="%23e0a63a"><path d="M1 3h5l2 2h7v9H1z"/></svg>'); }
    .host-files .file::before { background: url('data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" fill="%23fff" stroke="%238a92a4"><path d="M3.5 1.5h6l3 3v10h-9zM9.5 1.5v3h3"/></svg>'); }
    .host-files nav button + button::before { content: '›' / ''; margin-right: 10px; opacity: 0.6; }
    .host-files li input { width: 60%; height: 24px; }
    .host-files li[aria-selected=true] { background: var(--selected, #dbe4f8); }
    .host-files .name { grid-column: 1 / -1; display: flex; gap: 8px; }
    .host-files .name input { flex: 1; padding: 0 8px; }
    .host-files footer { grid-column: 1 / -1; display: flex; justify-content: flex-end; gap: 8px; }
    .host-files footer button { min-width: 80px; padding: 0 12px; }
    .host-files footer p { flex: 1; margin: 0; align-self: center; color: var(--danger, #b3261e); }
    .host-files .main { color: var(--on-accent, #fff); background: var(--accent, #2b57c0); border-color: transparent; }`,
  );
  add(box, 'h2', view.title);
  const path = add(box, 'nav');
  const places = add(box, 'div', '', 'places');
  const list = add(box, 'ul');
  list.tabIndex = 0;
  list.setAttribute('role', 'listbox');
  // The last of the parents is the shown folder itself, which is why goUp takes the one before it.
  // The path stands in when there are no parents.
  list.setAttribute('aria-label', `Files in ${view.parents.at(-1)?.name ?? view.folder}`);
  list.setAttribute('aria-multiselectable', String(view.multi));
  const line = add(box, 'div', '', 'name');
  const name = add(line, 'input');
  name.setAttribute('aria-label', 'File name');
  name.value = view.name;
  // When a folder is wanted, accept goes by the marked line and ignores this field.
  name.readOnly = view.kind === 'folder';
  const filter = add(line, 'select');
  filter.hidden = view.filters.length === 0;
  filter.ariaLabel = 'File type';
  for (const label of view.filters) add(filter, 'option', label);
  // Comes after the options are added: an index set on an empty select is lost.
  filter.selectedIndex = view.filter;
  const footer = add(box, 'footer');
  const newFolder = add(footer, 'button', 'New Folder');
  add(footer, 'p', view.note).setAttribute('role', view.note ? 'alert' : 'status');
  const label = { open: 'Open', save: 'Save', folder: 'Select Folder' }[view.kind];
  const take = add(footer, 'button', label, 'main');
  const cancel = add(footer, 'button', 'Cancel');

  return new Promise(done => {
    const items: HTMLLIElement[] = [];
    /** Places in the list: all that are marked, the one that the keys are at, and where Shift began. */
    let marked = new Set<number>();
    let at = -1;
    let from = 0;
    // Ends this call. The close handler goes first, or closing the box here would run it and
    // answer a second time with null.
    const answer = (choice: FolderChoice) => {
      box.onclose = null;
      if (!choice || 'take' in choice) {
        box.close();
        box.remove();
      }
      done(choice);
    };
    // Drops one slash or backslash at the end before joining, so "/" and "docs" give "/docs" and
    // not "//docs".
    const inFolder = (entry: string) => `${view.folder.replace(/[\\/]$/, '')}/${entry}`;
    const chosen = () => [...marked].flatMap(i => view.entries[i] ?? []);
    // A folder dialog takes the marked folder's name, or an empty text if none is marked.
    // Otherwise a folder marked without files is entered, several files are taken by their names,
    // and anything else goes by the name field. One marked file needs no case of its own, since
    // show has put its name there. With an empty field nothing happens and the dialog stays.
    const accept = () => {
      const files = chosen().filter(entry => !entry.isFolder);
      const folder = chosen().find(entry => entry.isFolder)?.name;
      if (view.kind === 'folder') return answer({ take: [folder ?? ''] });
      const typed = name.value.trim();
      if (folder && files.length === 0) answer({ go: inFolder(folder) });
      else if (files.length > 1) answer({ take: files.map(file => file.name) });
      else if (typed) answer({ take: [typed] });
    };
    const show = () => {
      for (const [i, item] of items.entries()) item.setAttribute('aria-selected', String(marked.has(i)));
      const files = chosen().filter(entry => !entry.isFolder);
      // Marking only folders leaves the field alone, so a name typed for saving isn't lost on the
      // way through them.
      if (files.length > 0) name.value = files.map(file => file.name).join(', ');
    };
    const mark = (to: number, { ctrlKey = false, shiftKey = false } = {}) => {
      // Keeps the place within the list, so PageDown near the end stops at the last line. In an
      // empty list this gives 0, and the return below keeps items[at] from being read.
      at = Math.max(0, Math.min(items.length - 1, to));
      if (items.length === 0) return;
      if (view.multi && shiftKey) {
        const [first, last] = [Math.min(from, at), Math.max(from, at)];
        // The range replaces what was marked. With the start at 2, Shift to 5 marks 2 to 5, and
        // Shift to 1 after that marks 1 and 2, because the start stays.
        marked = new Set(Array.from({ length: last - first + 1 }, (_, i) => first + i));
      } else {
        if (!view.multi || !ctrlKey) marked = new Set([at]);
        else if (!marked.delete(at)) marked.add(at);
        from = at;
      }
      show();
      // The list keeps the focus; screen readers say the name that the keys are at.
      list.setAttribute('aria-activedescendant', items[at]!.id);
      items[at]!.scrollIntoView({ block: 'nearest' });
    };
    // A place of -1 has no entry and so is no folder: Enter before anything is marked falls
    // through to accept and the name field.
    const open = (i: number) => (view.entries[i]?.isFolder ? answer({ go: inFolder(view.entries[i].name) }) : accept());
    const goUp = () => {
      const parent = view.parents.at(-2);
      if (parent) answer({ go: parent.path });
    };
    /** A line in the list where the new folder gets its name. */
    const nameFolder = () => {
      // This line isn't added to items, so places in items still match those in the entries.
      const item = document.createElement('li');
      item.className = 'folder';
      list.prepend(item);
      const field = add(item, 'input');
      field.setAttribute('aria-label', 'Name of the new folder');
      field.value = 'New Folder';
      field.onkeydown = event => {
        // The field lies inside the list, whose key handler would otherwise take the letters for a
        // search and swallow them.
        event.stopPropagation();
        // The file name goes along because the next call sets its field from the view it gets.
        if (event.key === 'Enter' && field.value.trim()) answer({ make: field.value.trim(), name: name.value });
        if (event.key !== 'Escape') return;
        // Escape gives up only the new folder; without this it would close the whole dialog.
        event.preventDefault();
        item.remove();
        newFolder.focus();
      };
      field.focus();
      field.select();
    };

    for (const [to, all] of [
      [path, view.parents],
      [places, view.places],
    ] as const)
      for (const one of all) add(to, 'button', one.name).onclick = () => answer({ go: one.path });
    for (const [i, entry] of view.entries.entries()) {
      const item = add(list, 'li', entry.name, entry.isFolder ? 'folder' : 'file');
      item.setAttribute('role', 'option');
      item.id = `host-file-${i}`;
      // The mouse event serves as the options of mark, which reads its ctrlKey and shiftKey.
      item.onclick = event => mark(i, event);
      item.ondblclick = () => open(i);
      items.push(item);
    }
    let typed = '';
    let typedAt = 0;
    /** Goes to the next name that begins with what is typed. */
    const search = (letter: string) => {
      const now = Date.now();
      // Letters less than a second apart add up to one text; after a longer pause a new one
      // begins.
      typed = now - typedAt < 1000 ? typed + letter.toLowerCase() : letter.toLowerCase();
      typedAt = now;
      // A single letter starts after the current place, so repeating it after a pause goes on to
      // the next match: from 2 of 5 lines it tries 3, 4, 0, 1, 2. A longer text starts at the
      // current place, which may still fit.
      const start = typed.length > 1 ? at : at + 1;
      for (let i = 0; i < items.length; i++) {
        const place = (start + i) % items.length;
        if (view.entries[place]?.name.toLowerCase().startsWith(typed)) return mark(place);
      }
    };
    list.onkeydown = event => {
      // One line less than fits, so that a line stays in sight: 300 pixels with lines of 28 hold
      // 10, which gives a step of 9. It's at least 1, and 28 stands in when there are no lines.
      const page = Math.max(1, Math.floor(list.clientHeight / (items[0]?.offsetHeight || 28)) - 1);
      const steps: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: page, PageUp: -page };
      // Alt with ArrowUp must be tested before the steps, which also hold ArrowUp.
      if (event.key === 'Backspace' || (event.altKey && event.key === 'ArrowUp')) goUp();
      else if (event.key in steps) mark(at < 0 ? 0 : at + steps[event.key]!, event);
      else if (event.key === 'Home') mark(0, event);
      else if (event.key === 'End') mark(items.length - 1, event);
      else if (event.key === 'Enter') open(at);
      else if (event.key === ' ' && view.multi && event.ctrlKey) mark(at, event);
      else if (event.key.length === 1 && !event.ctrlKey && !event.altKey) search(event.key);
      else return;
      // Stops the browser from scrolling the list by itself. Keys not handled here have returned
      // already, so Tab and Escape keep their usual effect.
      event.preventDefault();
    };
    list.onfocus = () => {
      // Only for focus that comes by keys; a click marks its own line.
      if (at < 0 && list.matches(':focus-visible')) mark(0);
    };
    filter.onchange = () => answer({ filter: filter.selectedIndex, name: name.value });
    newFolder.onclick = nameFolder;
    take.onclick = accept;
    cancel.onclick = () => answer(null);
    name.oninput = () => {
      // Typing drops the marks, as accept would otherwise prefer marked lines to the typed name.
      marked.clear();
      show();
    };
    // Escape closes the box without a button and counts as cancelling.
    box.onclose = () => answer(null);
    box.onkeydown = event => {
      event.stopPropagation();
      if (event.target !== name) return;
      if (event.key === 'Enter') accept();
      if (event.key === 'ArrowDown') list.focus();
    };
    // A reused box is already in the page and open.
    if (!old) {
      document.body.append(box);
      box.showModal();
    }
    // Someone who walks through folders by keys stays in the list after each refill.
    if (wasInList || view.kind === 'folder') list.focus();
    else name.focus();
    // Selects the name without its ending, so typing replaces only that: 7 letters of
    // "drawing.png". The lookbehind wants a letter before the dot, so ".profile" is selected
    // whole.
    name.setSelectionRange(0, name.value.replace(/(?<=.)\.\w{1,9}$/, '').length);
  });
}
