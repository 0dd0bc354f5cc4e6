import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { reasonOf } from '../../lib/reason.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { ownFile } from '../disk-file.ts';
import { packAside } from '../package/pack-aside.ts';
import { notePhotos } from '../package/photos.ts';
import { holdCopies } from './copies-in-use.ts';

/** The copy from which a drawing was recovered, by the drawing's id: it is kept until the drawing is safe. */
const origins = new Map<string, string>();

/** A copy that is still being written is not cleared before. */
const inTurn = taskQueue();

/**
 * Has the host keep a copy of a drawing, in place of an earlier one: where its folder can't be written, beside the drawing. Rejects
 * when that can't be, either. The user is told as long as something is wrong.
 */
export const keepCopy = (doc: Doc, name: string): Promise<unknown> =>
  inTurn(async () => {
    const content = await packAside(doc);
    const keep = async (file?: string) => {
      const path = await bridge?.recoverSave(doc.id, name, content, file);
      if (path) notePhotos(path, content);
      return path;
    };
    try {
      await keep();
      if (store.copyFault) store.set('copyFault', null);
    } catch (error) {
      const reason = reasonOf(error);
      const file = store.filePath ?? ownFile()?.path;
      const path = file && (await keep(file).catch(console.warn));
      store.set('copyFault', { reason, ...(path && { path }) });
      if (!path) throw error;
    }
  });

/** Whether the host still has the copy of a drawing; another window may have cleared it. */
export async function hasCopy(id: string): Promise<boolean> {
  const entries = await inTurn(async () => bridge?.recoverList([]));
  return entries?.some(entry => entry.id === id) ?? false;
}

/** Removes the copies of a drawing that is safe, or that the user gave up. */
export async function clearCopy(id: string): Promise<void> {
  const ids = [id, origins.get(id) ?? []].flat();
  origins.delete(id);
  for (const one of ids) await inTurn(async () => bridge?.recoverClear(one)).catch(console.warn);
}

/** Remembers the copy from which the window's drawing was recovered. */
export function keepOrigin(copy: string): void {
  origins.set(store.doc.id, copy);
  holdOwnCopies();
}

/** The ids of all copies that belong to the window's drawing. */
export const ownCopies = (): string[] => [store.doc.id, origins.get(store.doc.id) ?? []].flat();

let holder = '';

/** Keeps other windows from offering the copies that belong to the drawing of this one. */
export function holdOwnCopies(): void {
  const ids = ownCopies();
  if (ids.join() === holder) return;
  holder = ids.join();
  holdCopies(ids);
}
