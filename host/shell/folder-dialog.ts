import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, extname, join, parse, resolve, sep } from 'node:path';
import { isFolder } from '../folders.ts';
import { beginning, type FileDialog } from './file-dialogs.ts';
import { showFolder } from './page-folder.ts';
import type { ShellWindow } from './window.ts';

/** A file dialog drawn in the window, for systems that have none. Gives the chosen paths, none when cancelled. */
export async function ownFileDialog(
  window: ShellWindow,
  dialog: FileDialog,
  documents: string,
  mayReplace: (path: string) => Promise<boolean>,
): Promise<string[]> {
  const { kind, title, filters, multi = false } = dialog;
  let { folder, name } = beginning(dialog);
  let chosenFilter = 0;
  const places = [
    { name: 'Home', path: homedir() },
    { name: 'Documents', path: documents },
  ];
  for (;;) {
    folder = resolve(folder);
    const extensions = filters[chosenFilter]?.extensions ?? ['*'];
    const entries = (await readdir(folder, { withFileTypes: true }).catch(() => []))
      .filter(entry => !entry.name.startsWith('.'))
      .map(entry => ({ name: entry.name, isFolder: entry.isDirectory() || isFolder(join(folder, entry.name)) }))
      .filter(
        entry =>
          entry.isFolder ||
          (kind !== 'folder' &&
            (extensions.includes('*') || extensions.includes(extname(entry.name).slice(1).toLowerCase()))),
      )
      .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name));
    const choice = await window.run(showFolder, {
      kind,
      title,
      folder,
      name,
      multi,
      parents: parentsOf(folder),
      places,
      entries,
      filters: filters.map(one => one.name),
      filter: chosenFilter,
    });
    if (!choice) return [];
    if ('take' in choice) {
      const taken = choice.take.map(one => resolve(folder, one));
      if (kind !== 'save' || (await mayReplace(taken[0]))) return taken;
      name = basename(taken[0]);
    } else if ('go' in choice) folder = choice.go;
    else {
      chosenFilter = choice.filter;
      name = choice.name;
    }
  }
}

function parentsOf(folder: string): { name: string; path: string }[] {
  const { root } = parse(folder);
  const names = folder.slice(root.length).split(sep).filter(Boolean);
  return [
    { name: root, path: root },
    ...names.map((name, i) => ({ name, path: root + names.slice(0, i + 1).join(sep) })),
  ];
}
