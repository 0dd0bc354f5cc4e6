import { type SetDocOptions, store } from '../../core/store/store.ts';
import type { Doc } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { nameLackingStencils } from '../../library/user-stencils/stencils-along.ts';
import { replaceDrawing } from './replace-drawing.ts';

/**
 * Makes a document that was read from a file the window's drawing. It gets an id of its own: drawings made from one
 * file, or one file open in two windows, would otherwise overwrite each other's copies of unsaved work.
 */
export function showDrawing(doc: Doc, options: SetDocOptions): void {
  replaceDrawing({ ...doc, id: newId('doc') }, options);
  store.set('backstage', null);
  void nameLackingStencils(doc);
}
