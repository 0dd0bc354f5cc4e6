import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { packAside } from '../package/pack-aside.ts';
import { notePhotos } from '../package/photos.ts';
import { holdCopies } from './copies-in-use.ts';

/** The copy from which a drawing was recovered, by the drawing's id: it is kept until the drawing is safe. */
const origins = new Map<string, string>();

/** A copy that is still being written is not cleared before. */
const inTurn = taskQueue();

/** Has the host keep a copy of a drawing, in place of an earlier one; rejects when it can't. */
export const keepCopy = (doc: Doc, name: string): Promise<unknown> =>
  inTurn(async () => {
    const content = await packAside(doc);
    const path = await bridge?.recoverSave(doc.id, name, content);
    if (path) notePhotos(path, content);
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
