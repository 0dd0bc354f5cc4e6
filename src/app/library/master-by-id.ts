import { builtinMaster } from '../core/catalogue/catalogue.ts';
import type { Doc, Master } from '../core/types/index.ts';
import { userStencils } from './user-stencils/user-stencil.ts';

/** What a master of a stencil is in a document: a built-in one may have been edited there. */
export function asEdited({ masters }: Pick<Doc, 'masters'>, master: Master): Master {
  const own = Object.hasOwn(masters, master.id) ? masters[master.id]! : master;
  return own.edited ? own : master;
}

/** The document's own master of an id, else the built-in one, else the one in a stencil of the user's. */
export function masterById(doc: Doc, id: string): Master | undefined {
  if (Object.hasOwn(doc.masters, id)) return doc.masters[id];
  return (
    builtinMaster(id) ?? userStencils().flatMap(({ masters }) => masters.find(master => master.id === id) ?? [])[0]
  );
}
