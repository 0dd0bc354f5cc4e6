import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import type { Doc, Master } from '../../core/types/index.ts';

/** The document's own master of an id, else the built-in one. */
export const masterById = (doc: Doc, id: string): Master | undefined =>
  Object.hasOwn(doc.masters, id) ? doc.masters[id] : builtinMaster(id);
