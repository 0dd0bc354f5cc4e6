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
  entries: { name: string; isFolder: boolean }[];
  filters: string[];
  filter: number;
}

/** What the user does in a view of a folder: goes elsewhere, chooses another filter, or takes names in it. */
export type FolderChoice = { go: string } | { filter: number; name: string } | { take: string[] } | null;

/** Shows a folder to choose from. Runs in the page, and can use nothing from outside itself. */
export function showFolder(view: FolderView): Promise<FolderChoice> {
  const add = <Name extends keyof HTMLElementTagNameMap>(to: Element, name: Name, text = '', part = '') => {
    const element = document.createElement(name);
    element.textContent = text;
    if (part) element.className = part;
    to.append(element);
    return element;
  };
  const old = document.querySelector<HTMLDialogElement>('.host-files');
  const box = old ?? document.createElement('dialog');
  box.className = 'host-dialog host-files';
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
    .host-files nav button + button::before { content: '›'; margin-right: 10px; opacity: 0.6; }
    .host-files li[aria-selected=true] { background: var(--selected, #dbe4f8); }
    .host-files .name { grid-column: 1 / -1; display: flex; gap: 8px; }
    .host-files .name input { flex: 1; padding: 0 8px; }
    .host-files footer { grid-column: 1 / -1; display: flex; justify-content: flex-end; gap: 8px; }
    .host-files footer button { min-width: 80px; }
    .host-files .main { color: var(--on-accent, #fff); background: var(--accent, #2b57c0); border-color: transparent; }`,
  );
  add(box, 'h2', view.title);
  const path = add(box, 'nav');
  const places = add(box, 'div', '', 'places');
  const list = add(box, 'ul');
  list.tabIndex = 0;
  const line = add(box, 'div', '', 'name');
  const name = add(line, 'input');
  name.setAttribute('aria-label', 'File name');
  name.value = view.name;
  name.readOnly = view.kind === 'folder';
  const filter = add(line, 'select');
  filter.hidden = view.filters.length === 0;
  for (const label of view.filters) add(filter, 'option', label);
  filter.selectedIndex = view.filter;
  const footer = add(box, 'footer');
  const label = { open: 'Open', save: 'Save', folder: 'Select Folder' }[view.kind];
  const take = add(footer, 'button', label, 'main');
  const cancel = add(footer, 'button', 'Cancel');

  return new Promise(done => {
    /** Files to take, and the folder that is marked. */
    let chosen: string[] = [];
    let folder = '';
    const answer = (choice: FolderChoice) => {
      box.onclose = null;
      if (!choice || 'take' in choice) {
        box.close();
        box.remove();
      }
      done(choice);
    };
    const inFolder = (entry: string) => `${view.folder.replace(/[\\/]$/, '')}/${entry}`;
    const accept = () => {
      if (view.kind === 'folder') return answer({ take: [folder] });
      const typed = name.value.trim();
      const names = chosen.length > 1 ? chosen : typed ? [typed] : [];
      const into = folder || view.entries.find(entry => entry.isFolder && entry.name === typed)?.name;
      if (into) answer({ go: inFolder(into) });
      else if (names.length > 0) answer({ take: names });
    };
    for (const [to, all] of [
      [path, view.parents],
      [places, view.places],
    ] as const)
      for (const one of all) add(to, 'button', one.name).onclick = () => answer({ go: one.path });
    for (const entry of view.entries) {
      const item = add(list, 'li', entry.name, entry.isFolder ? 'folder' : 'file');
      item.onclick = event => {
        folder = entry.isFolder ? entry.name : '';
        if (entry.isFolder) chosen = [];
        else chosen = view.multi && event.ctrlKey ? [...new Set([...chosen, entry.name])] : [entry.name];
        if (!entry.isFolder) name.value = chosen.join(', ');
        for (const [i, other] of [...list.children].entries())
          other.setAttribute('aria-selected', String(other === item || chosen.includes(view.entries[i].name)));
      };
      item.ondblclick = () => (entry.isFolder ? answer({ go: inFolder(entry.name) }) : accept());
    }
    filter.onchange = () => answer({ filter: filter.selectedIndex, name: name.value });
    take.onclick = accept;
    cancel.onclick = () => answer(null);
    name.oninput = () => {
      folder = '';
      chosen = [];
    };
    box.onclose = () => answer(null);
    box.onkeydown = event => {
      event.stopPropagation();
      if (event.key === 'Enter' && event.target === name) accept();
    };
    if (!old) {
      document.body.append(box);
      box.showModal();
    }
    name.focus();
    name.setSelectionRange(0, name.value.replace(/\.[^.]*$/, '').length);
  });
}
