import { createHash, randomBytes } from 'node:crypto';
import { constants, type Stats } from 'node:fs';
import {
  access,
  chmod,
  chown,
  mkdir,
  open,
  readdir,
  readlink,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const busy = new Map<string, Promise<unknown>>();

/** What is done under one name happens one after the other. */
function inTurn(name: string, task: () => Promise<void>): Promise<void> {
  const mine = (busy.get(name) ?? Promise.resolve()).catch(() => {}).then(task);
  busy.set(name, mine);
  const done = () => {
    if (busy.get(name) === mine) busy.delete(name);
  };
  mine.then(done, done);
  return mine;
}

/** Does something to a file when nothing else is done to it, by whatever path that knows it. */
const toFile = (path: string, task: (file: string) => Promise<void>) =>
  inTurn(`path ${path}`, async () => {
    const file = await fileOf(path);
    await inTurn(`file ${file}`, () => task(file));
  });

/** What a file is to hold; in pieces when it is large. */
export type Content = string | Uint8Array | AsyncIterable<Uint8Array>;

/**
 * Puts a file in place whole: whatever happens meanwhile, its path has either the old content or the new, and once this
 * settles the new for good. Makes missing folders. `check` throws when the new must not take its place any more.
 */
export const writeWhole = (path: string, data: Content, check?: Check) =>
  toFile(path, file => replace(file, data, check));

type State = Pick<Stats, 'size' | 'mtimeMs'> & { ino?: number };

/**
 * Gets what the old file was like when the new one was begun, what it is like when that is ready, and whether this process
 * had written the old one.
 */
type Check = (old: State | undefined, now: State | undefined, isOwn: boolean) => void;

/** Refuses to replace what another program has written while the new was. Some disks tell the time of a file a little late. */
export const checkUntouched = (old: State | undefined, now: State | undefined): void => {
  if (!now || now.mtimeMs === old?.mtimeMs) return;
  if (now.size !== old?.size || now.ino !== old.ino) throw new Error('Another program has written the file meanwhile.');
};

/** Deletes a file, and what is being written to it; one that is not there is no failure. */
export const removeWhole = (path: string) => toFile(path, () => rm(path, { force: true }));

/** Settles when nothing is being written any more. */
export async function allWritten(): Promise<void> {
  while (busy.size > 0) await Promise.allSettled(busy.values());
}

/** As many links as lead from one to the next; more are a circle. */
const MOST_LINKS = 40;

/** The file that a path means, behind all links, whether it is there or not. */
async function fileOf(path: string): Promise<string> {
  let file = resolve(path);
  for (let links = 0; links < MOST_LINKS; links++) {
    const found = await realpath(file).catch(() => undefined);
    if (found) return found;
    file = join(await realpath(dirname(file)).catch(() => dirname(file)), basename(file));
    const next = await readlink(file).catch(() => undefined);
    if (next === undefined) return file;
    file = resolve(dirname(file), next);
  }
  throw new Error('This link leads back to itself.');
}

/** Whoever owns the folder could replace any file in it, protected ones too. */
const isProtected = ({ mode }: Stats) => (mode & 0o222) === 0;

/** Whether a file can't be replaced. */
export const isReadOnly = async (path: string, about: Stats): Promise<boolean> =>
  isProtected(about) ||
  Promise.all([path, dirname(path)].map(one => access(one, constants.W_OK))).then(
    () => false,
    () => true,
  );

/** What this process has put in place last, by path. */
const own = new Map<string, string>();

/** Numbers of files are used again. */
const markOf = ({ ino, mtimeMs }: Stats) => `${ino} ${mtimeMs}`;

async function replace(file: string, data: Content, check?: Check): Promise<void> {
  const folder = dirname(file);
  await mkdir(folder, { recursive: true });
  const old = await stat(file).catch(() => undefined);
  if (old && !old.isFile()) throw new Error('There is something of this name that is not a file.');
  if (old && isProtected(old)) throw new Error('The file is read-only.');
  if (old) await access(file, constants.W_OK);
  const start = startOf(basename(file));
  const fresh = join(folder, `${start}${randomBytes(6).toString('hex')}${END}`);
  let mark: string;
  try {
    const handle = await open(fresh, 'wx', old && old.mode & 0o777);
    try {
      await writeFile(handle, data);
      await handle.sync();
      mark = markOf(await handle.stat());
    } finally {
      await handle.close();
    }
    if (old) {
      await chown(fresh, old.uid, old.gid).catch(() => chown(fresh, -1, old.gid).catch(() => {}));
      await chmod(fresh, old.mode & 0o777).catch(() => {});
    }
    check?.(old, await stat(file).catch(() => undefined), old !== undefined && markOf(old) === own.get(file));
    await putInPlace(fresh, file);
    own.set(file, mark);
  } catch (error) {
    await rm(fresh, { force: true }).catch(() => {});
    throw error;
  }
  await keepNames(folder);
  await clearLeftovers(folder, start).catch(() => {});
}

/** Milliseconds that another program, such as a virus scanner, may have a file open. Windows replaces none meanwhile. */
const IN_USE = 5000;

async function putInPlace(fresh: string, file: string): Promise<void> {
  for (const patience = performance.now() + IN_USE; ; await pause(50)) {
    try {
      return await rename(fresh, file);
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException;
      if (!/^E(?:PERM|ACCES|BUSY)$/.test(code) || performance.now() > patience) throw error;
    }
  }
}

const END = '.orvandel-tmp';

/** Bytes of the longest file name that common systems take, less what follows the start of a temporary one. */
const LONGEST_START = 255 - 12 - END.length;

/** How the names begin, beside a file, of what is going to replace it. */
function startOf(name: string): string {
  const start = `${name}.`;
  if (Buffer.byteLength(start) <= LONGEST_START) return start;
  return `${createHash('sha256').update(name).digest('hex')}.`;
}

/** Without this the old file would be back after a loss of power. Not all systems can do it, or need to. */
async function keepNames(folder: string): Promise<void> {
  const handle = await open(folder).catch(() => undefined);
  await handle?.sync().catch(() => {});
  await handle?.close();
}

/** Milliseconds after which nobody is still writing to a file that has not grown. */
const GIVEN_UP = 600_000;

/** Deletes what killed programs left of the file. */
async function clearLeftovers(folder: string, start: string): Promise<void> {
  for (const name of await readdir(folder)) {
    if (!name.startsWith(start) || !/^[0-9a-f]{12}\.orvandel-tmp$/.test(name.slice(start.length))) continue;
    const path = join(folder, name);
    if (Date.now() - (await stat(path)).mtimeMs > GIVEN_UP) await rm(path, { force: true });
  }
}
