import { createHash } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import type { RecoverEntry } from './bridge.ts';
import { type Written, write } from './disk.ts';
import type { Disk } from './disk-process.ts';
import type { Handle } from './requests.ts';
import type { ShellWindow } from './shell/window.ts';

const DRAWING = '.orvandel';

/** The name under which a drawing is kept. Its id comes out of files, which may hold anything. */
const keptAs = (id: unknown): string =>
  /^[\w-]{1,80}$/.test(String(id)) ? String(id) : createHash('sha256').update(String(id)).digest('hex');

/** What windows kept that ended without being closed. */
export interface KeptCopies {
  /** The copies that these windows kept are for another one, or for the next that starts. */
  lost(windows: readonly ShellWindow[], heir?: ShellWindow): void;
  /** Whether the window has kept a copy of a drawing that is not safe. */
  has(window: ShellWindow): boolean;
  /** Whether something unsaved has no copy in the usual folder. */
  areMissed(): boolean;
}

/** Where copies of a drawing are that stand beside its file, and where the next one goes. */
async function copiesBeside(file: string): Promise<{ all: string[]; next: string }> {
  const stem = join(dirname(file), `${basename(file, extname(file))} (unsaved changes`);
  const all: string[] = [];
  for (let at = 1; ; at++) {
    const path = `${stem}${at > 1 ? ` ${at}` : ''})${DRAWING}`;
    if (!(await stat(path).catch(() => null))) return { all, next: path };
    all.push(path);
  }
}

/**
 * Copies of unsaved drawings: each a drawing file and, beside it, a record of its name and time. `openBefore` are the files
 * that were open when the program ended unasked the last time.
 */
export function handleRecover(
  handle: Handle,
  disk: Disk,
  folder: string,
  openBefore: readonly string[] = [],
): KeptCopies {
  const kept = new Map<string, ShellWindow>();
  /** Copies that stand beside the files of their drawings. */
  const beside = new Map<string, string>();
  /** Drawings of which no copy could be kept. */
  const failed = new Set<string>();
  const left = new Map<ShellWindow, string[]>();
  const forNext: string[][] = [];
  /** Whether the first window has asked, which is also told of what was left before this start. */
  let hasAsked = false;
  const drawing = (name: string) => join(folder, name + DRAWING);
  const record = (name: string) => join(folder, `${name}.json`);

  /** Files beside which the last time left copies. */
  const withCopies = new Set<string>();
  const found = Promise.all(
    openBefore.map(async file => {
      for (const copy of (await copiesBeside(file)).all) {
        withCopies.add(file);
        beside.set(keptAs(copy), copy);
      }
    }),
  );

  const recordOf = (id: string): Promise<Record<string, unknown>> =>
    readFile(record(id), 'utf8')
      .then(text => Object(JSON.parse(text)))
      .catch(() => ({}));
  const copies = async () =>
    (await readdir(folder).catch(() => [])).filter(name => name.endsWith(DRAWING)).map(name => basename(name, DRAWING));

  /** What is there from before this start and was not offered yet; from now on it was. */
  const earlier = async (): Promise<RecoverEntry[]> => {
    const all: RecoverEntry[] = [];
    for (const id of await copies()) {
      const about = await recordOf(id);
      if (kept.has(id) || about.isOffered === true) continue;
      for (const entry of await entryOf(id)) all.push({ ...entry, isEarlier: true });
      await write(disk, record(id), JSON.stringify({ ...about, isOffered: true })).catch(console.error);
    }
    await found;
    for (const id of beside.keys())
      if (!kept.has(id)) for (const entry of await entryOf(id)) all.push({ ...entry, isEarlier: true });
    for (const path of openBefore) {
      const name = basename(path);
      if (!withCopies.has(path) && !all.some(copy => copy.name === name))
        all.push({ id: path, name, time: 0, path, isEarlier: true, isFile: true });
    }
    return all;
  };

  const entryOf = async (id: string): Promise<RecoverEntry[]> => {
    const path = beside.get(id) ?? drawing(id);
    const about = await stat(path).catch(() => null);
    if (!about) return [];
    const { name, time } = await recordOf(id);
    return [
      {
        id,
        name: typeof name === 'string' ? name : beside.has(id) ? basename(path) : id,
        time: typeof time === 'number' ? time : about.mtimeMs,
        path,
      },
    ];
  };

  handle('recover:dir', () => folder);
  const removeBeside = async (copy: string) => {
    const path = beside.get(copy);
    beside.delete(copy);
    if (path) await disk.ask('file:remove', [path]).catch(console.error);
  };

  handle('recover:save', async (window, id: string, name: string, content: Written, file?: string) => {
    const copy = keptAs(id);
    failed.add(copy);
    if (file) {
      const path = beside.get(copy) ?? (await copiesBeside(file)).next;
      await write(disk, path, content);
      beside.set(copy, path);
    } else {
      await write(disk, drawing(copy), content);
      await write(disk, record(copy), JSON.stringify({ name, time: Date.now() }));
      await removeBeside(copy);
    }
    failed.delete(copy);
    kept.set(copy, window);
    return beside.get(copy) ?? drawing(copy);
  });
  handle('recover:clear', async (_window, id: string) => {
    const copy = keptAs(id);
    kept.delete(copy);
    failed.delete(copy);
    await removeBeside(copy);
    await Promise.allSettled([drawing(copy), record(copy)].map(path => disk.ask('file:remove', [path])));
    return true;
  });
  handle('recover:list', async (_window, openIds?: string[] | null) => {
    const open = new Set(openIds?.map(keptAs));
    await found;
    const names = [...new Set([...(await copies()), ...beside.keys()])].filter(name => !open.has(name));
    return (await Promise.all(names.map(entryOf))).flat();
  });
  handle('recover:lost', async window => {
    const ids = left.get(window) ?? forNext.shift();
    const isFirst = !hasAsked;
    hasAsked = true;
    left.delete(window);
    if (ids) return (await Promise.all(ids.map(entryOf))).flat();
    const before = isFirst ? await earlier() : [];
    return before.length > 0 ? before : null;
  });

  return {
    lost(windows, heir) {
      const ids = [...kept].filter(([, window]) => windows.includes(window)).map(([id]) => id);
      if (heir) left.set(heir, ids);
      else if (ids.length > 0 || forNext.length === 0) forNext.push(ids);
    },
    has: window => [...kept.values()].includes(window),
    areMissed: () => failed.size + [...beside.keys()].filter(copy => kept.has(copy)).length > 0,
  };
}
