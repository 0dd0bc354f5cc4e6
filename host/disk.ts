import { createReadStream, type Dirent } from 'node:fs';
import { mkdir, readdir, readFile, realpath, stat, unlink } from 'node:fs/promises';
import { extname, join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { FileStat } from './bridge.ts';
import type { Content, Disk, DiskTasks } from './disk-process.ts';
import type { Handle } from './requests.ts';
import { LARGE } from './shell/window.ts';
import { checkUntouched, isReadOnly, removeWhole, type Content as WholeContent, writeWhole } from './whole-file.ts';

/** Milliseconds in which a disk that is there says something about a path. */
const PATIENCE = 1000;

/** What a disk says, or nothing when it takes too long. */
export const soon = async <T>(disk: Disk, task: string, path: unknown, patience = PATIENCE): Promise<T | undefined> =>
  Promise.race([disk.ask(task, [path]) as Promise<T>, pause(patience, undefined, { ref: false })]);

/** Names of writes that nobody waits for any longer. */
const givenUp = new Set<string>();

/** What pages ask about files, and the process for them does. */
export const DISK_TASKS = {
  'file:read': (path: string) => readFile(path),
  async 'file:write'(path: string, name: string | null, seen: FileStat | null, data: WholeContent) {
    try {
      await writeWhole(path, data, (old, now, isOwn) => {
        if (name !== null && givenUp.has(name)) throw new Error('Nobody waits for this file any longer.');
        // What this program has written since, its windows know of each other.
        if (seen && !isOwn) checkUntouched({ ...seen, mtimeMs: seen.mtime }, old);
        checkUntouched(old, now);
      });
    } finally {
      if (name !== null) givenUp.delete(name);
    }
    return true;
  },
  async 'file:giveUp'(name: string) {
    givenUp.add(name);
  },
  async 'file:copy'(from: string, to: string) {
    await writeWhole(to, createReadStream(from));
    return true;
  },
  async 'file:remove'(path: string) {
    await removeWhole(path);
  },
  'file:exists': async (path: string) => (await statOf(path)) !== null,
  async 'file:stat'(path: string) {
    const about = await statOf(path);
    if (!about) return null;
    const program = process.platform !== 'win32' && about.isFile() && (about.mode & 0o111) !== 0;
    const readOnly = await isReadOnly(path, about);
    const { size, mtimeMs: mtime, ino } = about;
    const folder = about.isDirectory();
    return { size, mtime, ino, ...(program && { program }), ...(readOnly && { readOnly }), ...(folder && { folder }) };
  },
  /** The one path of a file that has several. */
  'file:real': (path: string) => realpath(path).catch(() => resolve(path)),
  async 'file:list'(folder: string, extensions?: string[] | null) {
    const names = await readdir(folder).catch(() => []);
    return names
      .filter(name => !extensions || extensions.includes(extname(name).toLowerCase()))
      .map(name => join(folder, name));
  },
  /** Folders and files that aren't hidden; null where there is no folder. */
  async 'folder:entries'(folder: string) {
    if (!(await statOf(folder))?.isDirectory()) return null;
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
    const isFolder = async (entry: Dirent) => {
      if (!entry.isSymbolicLink()) return entry.isDirectory();
      // It may lead to another disk.
      const target = await Promise.race([statOf(join(folder, entry.name)), pause(PATIENCE, null)]);
      return target?.isDirectory() ?? false;
    };
    const seen = entries.filter(({ name }) => !name.startsWith('.'));
    return Promise.all(seen.map(async entry => ({ name: entry.name, isFolder: await isFolder(entry) })));
  },
  'folder:exists': async (path: string) => (await statOf(path))?.isDirectory() ?? false,
  async 'file:mkdir'(folder: string) {
    await mkdir(folder, { recursive: true });
    return true;
  },
  'file:delete': (path: string) =>
    unlink(path).then(
      () => true,
      () => false,
    ),
} satisfies DiskTasks;

/** What pages write: a text, or bytes. */
export type Written = string | Uint8Array | Content;

/** Puts a file in place whole. */
export const write = (
  disk: Disk,
  path: string,
  data: Written,
  name: string | null = null,
  seen: FileStat | null = null,
): Promise<unknown> =>
  disk.ask(
    'file:write',
    [path, name, seen],
    typeof data === 'string' ? [Buffer.from(data)] : data instanceof Uint8Array ? [data] : data,
  );

const statOf = (path: string) => stat(path).catch(() => null);

/** Answers what pages ask about files. */
export function handleDisk(handle: Handle, disk: Disk): void {
  for (const task in DISK_TASKS) handle(task, (_window, ...values) => disk.ask(task, values));
  // The browser reads large files for the page itself, many times as fast as they could be sent.
  handle('file:read', async (window, path: string, ref?: number) => {
    const about = ref === undefined ? null : ((await disk.ask('file:stat', [path])) as FileStat | null);
    if (ref === undefined || !about || about.size <= LARGE) return disk.ask('file:read', [path]);
    await window.giveFile(ref, path);
    return null;
  });
  handle('file:write', (_window, path: string, data: Written, name?: string, seen?: FileStat) =>
    write(disk, path, data, name, seen),
  );
  handle('file:readText', async (_window, path: string) => String(await disk.ask('file:read', [path])));
  handle('file:pathFor', (window, ref: number) => window.filePath(ref).catch(() => ''));
}
