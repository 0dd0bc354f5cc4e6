import { chmod, mkdir, open, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';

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
