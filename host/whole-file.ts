import { chmod, mkdir, open, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';

const writing = new Map<string, Promise<unknown>>();

/**
 * Puts a file in place whole: whatever happens meanwhile, its path has either the old content or the new. Makes missing
 * folders. Writes to one path happen one after the other.
 */
export function writeWhole(path: string, data: string | Uint8Array): Promise<void> {
  const before = writing.get(path) ?? Promise.resolve();
  const mine = before.catch(() => {}).then(() => replace(path, data));
  writing.set(path, mine);
  const done = () => {
    if (writing.get(path) === mine) writing.delete(path);
  };
  mine.then(done, done);
  return mine;
}

/** Settles when nothing is being written any more. */
export async function allWritten(): Promise<void> {
  while (writing.size > 0) await Promise.allSettled(writing.values());
}

async function replace(path: string, data: string | Uint8Array): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  // A link stays a link, and a file keeps who may read it.
  const target = await realpath(path).catch(() => path);
  const mode = await stat(target).then(
    about => about.mode & 0o777,
    () => undefined,
  );
  const fresh = `${target}.orvandel-tmp`;
  try {
    const file = await open(fresh, 'w');
    try {
      await file.writeFile(data);
      await file.sync();
    } finally {
      await file.close();
    }
    if (mode !== undefined) await chmod(fresh, mode).catch(() => {});
    await rename(fresh, target);
  } catch (error) {
    await rm(fresh, { force: true }).catch(() => {});
    throw error;
  }
}
