import { builtinMaster } from '../core/catalogue/catalogue.ts';
import type { Doc, Master } from '../core/types/index.ts';
import { userStencils } from './user-stencils/user-stencil.ts';

/** The document's own master of an id, else the built-in one, else the one in a stencil of the user's. */
export function masterById(doc: Doc, id: string): Master | undefined {
  if (Object.hasOwn(doc.masters, id)) return doc.masters[id];
  return (
    builtinMaster(id) ?? userStencils().flatMap(({ masters }) => masters.find(master => master.id === id) ?? [])[0]
  );
}
