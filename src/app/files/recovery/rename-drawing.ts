import { store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { copyUnsaved } from './auto-recover.ts';

/**
 * Gives the window's drawing an id of its own, in all steps that can be undone, too: it has parted from the one that
 * other windows show, and neither may take the place of the other's copy.
 */
export function renameDrawing(): void {
  store.cancelPreview();
  const id = newId('doc');
  const known = new Map<Doc, Doc>();
  const renamed = (doc: Doc): Doc => {
    const one = known.get(doc) ?? { ...doc, id };
    known.set(doc, one);
    return one;
  };
  store.doc = renamed(store.doc);
  store.savedDoc &&= renamed(store.savedDoc);
  for (const steps of [store.undoStack, store.redoStack]) for (const step of steps) step.doc = renamed(step.doc);
  store.emit();
  copyUnsaved();
}
