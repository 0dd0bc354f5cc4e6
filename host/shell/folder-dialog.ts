import { homedir } from 'node:os';
import { basename, dirname, extname, join, parse, resolve, sep } from 'node:path';
import type { FileFilter } from '../bridge.ts';
import { soon } from '../disk.ts';
import type { Disk } from '../disk-process.ts';
import { beginning, type FileDialog } from './file-dialogs.ts';
import { showFolder } from './page-folder.ts';
import type { ShellWindow } from './window.ts';

/** Milliseconds in which a folder that the user wants to see has to answer: disks that slept take seconds. */
const PATIENCE = 10_000;

interface Entry {
  name: string;
  isFolder: boolean;
}

/** A file dialog drawn in the window, for systems that have none. Gives the chosen paths, none when cancelled. */
export async function ownFileDialog(
  window: ShellWindow,
  dialog: FileDialog,
  documents: string,
  disk: Disk,
  mayReplace: (path: string) => Promise<boolean>,
): Promise<string[]> {
  const { kind, title, filters, multi = false } = dialog;
  let { folder, name } = beginning(dialog);
  let chosenFilter = Math.max(
    0,
    filters.findIndex(({ extensions }) => extensions.includes(extensionOf(name))),
  );
  let note = '';
  const isFolder = (path: string) => soon<boolean>(disk, 'folder:exists', path);
  const isThere = (path: string) => soon<boolean>(disk, 'file:exists', path);
  const places = [{ name: 'Home', path: homedir() }];
  if (documents !== homedir() && (await isFolder(documents))) places.push({ name: 'Documents', path: documents });

  /** What is in the folder, or in the nearest one above it that is there. */
  const look = async (): Promise<Entry[]> => {
    const entries = await soon<Entry[] | null>(disk, 'folder:entries', folder, PATIENCE);
    if (entries) return entries;
    const isLate = entries === undefined;
    if (isLate) note = `The disk with "${basename(folder)}" doesn't answer.`;
    const next = isLate ? homedir() : dirname(folder);
    if (next === folder) return [];
    folder = next;
    return look();
  };

  for (;;) {
    folder = resolve(folder);
    const found = await look();
    const choice = await window.run(showFolder, {
      kind,
      title,
      folder,
      name,
      multi,
      parents: parentsOf(folder),
      places,
      entries: shown(found, kind === 'folder' ? [] : (filters[chosenFilter]?.extensions ?? ['*'])),
      filters: filters.map(one => one.name),
      filter: chosenFilter,
      note,
    });
    note = '';
    if (!choice) return [];
    if ('go' in choice) folder = choice.go;
    else if ('make' in choice) {
      name = choice.name;
      const made = join(folder, choice.make);
      // A name, and no way to elsewhere.
      const isName = basename(choice.make) === choice.make && !/^\.*$|[\\/\0]/.test(choice.make);
      if (!isName) note = `A folder can't be named "${choice.make}".`;
      else if (await isThere(made)) note = `"${choice.make}" already exists.`;
      else if (!(await disk.ask('file:mkdir', [made]).catch(() => false)))
        note = `"${choice.make}" can't be made here.`;
      else folder = made;
    } else if ('filter' in choice) {
      chosenFilter = choice.filter;
      name = kind === 'save' ? asType(choice.name, filters, chosenFilter) : choice.name;
    } else {
      const taken = choice.take.map(one => resolve(folder, one));
      if (kind === 'folder') return taken;
      const [first = folder] = taken;
      if (taken.length === 1 && (await isFolder(first))) {
        folder = first;
        name = '';
      } else if (kind === 'open') {
        const areThere = await Promise.all(taken.map(isThere));
        const missing = taken[areThere.indexOf(false)];
        if (!missing) return taken;
        name = basename(missing);
        note = `There is no file "${name}" here.`;
      } else {
        const path = asType(first, filters, chosenFilter, true);
        if (!(await isFolder(dirname(path)))) {
          // Whoever writes "Q1/Q2" means a name.
          name = choice.take[0] ?? '';
          note = `There is no folder "${dirname(path)}", and a name can't hold "${sep}".`;
        } else if (await mayReplace(path)) return [path];
        else name = basename(path);
      }
    }
  }
}

const extensionOf = (name: string) => extname(name).slice(1).toLowerCase();

/** The name with the extension of the chosen type: in place of one that belongs to a type, unless `keeps` says to keep that. */
function asType(name: string, filters: FileFilter[], chosen: number, keeps = false): string {
  const [extension = '*'] = filters[chosen]?.extensions ?? [];
  const isKnown = filters.some(({ extensions }) => extensions.includes(extensionOf(name)));
  if (extension === '*' || !name || (isKnown && keeps)) return name;
  return `${isKnown ? name.slice(0, -extname(name).length) : name}.${extension}`;
}

/** Folders first, then the files with one of the extensions. */
function shown(entries: readonly Entry[], extensions: readonly string[]): Entry[] {
  return entries
    .filter(entry => entry.isFolder || extensions.includes('*') || extensions.includes(extensionOf(entry.name)))
    .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name));
}

function parentsOf(folder: string): { name: string; path: string }[] {
  const { root } = parse(folder);
  const names = folder.slice(root.length).split(sep).filter(Boolean);
  return [
    { name: root, path: root },
    ...names.map((name, i) => ({ name, path: root + names.slice(0, i + 1).join(sep) })),
  ];
}
