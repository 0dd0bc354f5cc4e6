import { type SetDocOptions, store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { mirrorPeerCount } from '../mirror/mirror.ts';
import { clearCopy } from '../recovery/copies.ts';

/**
 * Makes a document the window's drawing. What was kept of the one before is removed: it was saved, or the user gave it up.
 * While another window shows it, its copy stays.
 */
export function replaceDrawing(doc: Doc, options: SetDocOptions): void {
  const { id } = store.doc;
  // Asked while this window still belongs to the others.
  const others = mirrorPeerCount();
  store.setDoc(doc, options);
  others.then(count => (count === 0 ? clearCopy(id) : undefined)).catch(console.warn);
}
