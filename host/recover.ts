import { createHash } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { RecoverEntry } from './bridge.ts';
import type { Handle } from './requests.ts';
import { removeWhole, writeWhole } from './whole-file.ts';

const DRAWING = '.orvandel';

/** The name under which a drawing is kept. Its id comes out of files, which may hold anything. */
const keptAs = (id: unknown): string =>
  /^[\w-]{1,80}$/.test(String(id)) ? String(id) : createHash('sha256').update(String(id)).digest('hex');

/** Copies of unsaved drawings: each a drawing file and, beside it, a record of its name and time. */
export function handleRecover(handle: Handle, folder: string): void {
  const drawing = (name: string) => join(folder, name + DRAWING);
  const record = (name: string) => join(folder, `${name}.json`);

  handle('recover:dir', () => folder);
  handle('recover:save', async (_window, id: string, name: string, bytes: Uint8Array) => {
    const kept = keptAs(id);
    await writeWhole(drawing(kept), bytes);
    await writeWhole(record(kept), JSON.stringify({ name, time: Date.now() }));
    return true;
  });
  handle('recover:clear', async (_window, id: string) => {
    const kept = keptAs(id);
    await Promise.allSettled([removeWhole(drawing(kept)), removeWhole(record(kept))]);
    return true;
  });
  handle('recover:list', async (_window, openIds?: string[] | null) => {
    const open = new Set(openIds?.map(keptAs));
    const names = (await readdir(folder).catch(() => []))
      .filter(name => name.endsWith(DRAWING))
      .map(name => basename(name, DRAWING))
      .filter(name => !open.has(name));
    const entries = names.map(async (id): Promise<RecoverEntry[]> => {
      const path = drawing(id);
      const about = await stat(path).catch(() => null);
      if (!about) return [];
      const { name, time } = await readFile(record(id), 'utf8')
        .then(text => Object(JSON.parse(text)))
        .catch(() => ({}));
      return [
        {
          id,
          name: typeof name === 'string' ? name : id,
          time: typeof time === 'number' ? time : about.mtimeMs,
          path,
        },
      ];
    });
    return (await Promise.all(entries)).flat();
  });
}
