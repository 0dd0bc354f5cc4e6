import { createHash } from 'node:crypto';
import { constants, type Stats } from 'node:fs';
import { access, chmod, chown, mkdir, open, realpath, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

const busy = new Map<string, Promise<unknown>>();

/** What is done to one path happens one after the other. */
function inTurn(path: string, task: () => Promise<void>): Promise<void> {
  const mine = (busy.get(path) ?? Promise.resolve()).catch(() => {}).then(task);
  busy.set(path, mine);
  const done = () => {
    if (busy.get(path) === mine) busy.delete(path);
  };
  mine.then(done, done);
  return mine;
}

/**
 * Puts a file in place whole: whatever happens meanwhile, its path has either the old content or the new. Makes missing
 * folders.
 */
export const writeWhole = (path: string, data: string | Uint8Array) => inTurn(path, () => replace(path, data));

/** Deletes a file, and what is being written to it; one that is not there is no failure. */
export const removeWhole = (path: string) => inTurn(path, () => rm(path, { force: true }));

/** Settles when nothing is being written any more. */
export async function allWritten(): Promise<void> {
  while (busy.size > 0) await Promise.allSettled(busy.values());
}

async function replace(path: string, data: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  // A link stays a link, and a file keeps who may read it.
  const target = await realpath(path).catch(() => path);
  const old = await stat(target).catch(() => undefined);
  if (old && !old.isFile()) throw new Error('There is something of this name that is not a file.');
  // Whoever owns the folder could replace any file in it, protected ones too.
  if (old && (old.mode & 0o222) === 0) throw new Error('The file is read-only.');
  if (old) await access(target, constants.W_OK);
  if (!(await put(target, temporary(target), data, old)))
    await put(target, temporary(target, `.${process.pid}`), data, old, true);
}

/** Bytes of the longest file name that common systems take. */
const LONGEST_NAME = 255;

/** The name, beside a file, of what is going to replace it. */
function temporary(target: string, mark = ''): string {
  const name = basename(target);
  const whole = `${name}${mark}.orvandel-tmp`;
  if (Buffer.byteLength(whole) <= LONGEST_NAME) return join(dirname(target), whole);
  return join(dirname(target), `${createHash('sha256').update(name).digest('hex')}${mark}.orvandel-tmp`);
}

/** Gives false when another program has taken the temporary name meanwhile, unless that name is ours for sure. */
async function put(target: string, fresh: string, data: string | Uint8Array, old?: Stats, isOurs = false) {
  // What a killed program left. Another one that is still writing there goes on in a file of its own.
  await rm(fresh, { force: true });
  const file = await open(fresh, 'wx', old && old.mode & 0o777).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'EEXIST' && !isOurs) return undefined;
    throw error;
  });
  if (!file) return false;
  try {
    let id: number;
    try {
      await file.writeFile(data);
      await file.sync();
      id = (await file.stat()).ino;
    } finally {
      await file.close();
    }
    if (!isOurs && (await stat(fresh).catch(() => undefined))?.ino !== id) return false;
    if (old) {
      await chown(fresh, old.uid, old.gid).catch(() => chown(fresh, -1, old.gid).catch(() => {}));
      await chmod(fresh, old.mode & 0o777).catch(() => {});
    }
    await rename(fresh, target);
    return true;
  } catch (error) {
    await rm(fresh, { force: true }).catch(() => {});
    throw error;
  }
}
