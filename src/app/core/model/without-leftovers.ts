import { builtinMaster } from '../catalogue/catalogue.ts';
import { leftoverHooks } from '../registries/hooks.ts';
import type { Doc } from '../types/index.ts';
import { unusedParts } from './unused-parts.ts';

/** Stencils have these masters, and not the drawing alone. */
const isFromStencil = ({ masters }: Doc, id: string): boolean =>
  !masters[id]!.edited && (id.startsWith('um') || builtinMaster(id) !== undefined);

const isEmpty = (ids: readonly string[]) => ids.length === 0;

const without = <T>(record: Record<string, T>, ids: readonly string[]): Record<string, T> => {
  const gone = new Set(ids);
  return isEmpty(ids) ? record : Object.fromEntries(Object.entries(record).filter(([id]) => !gone.has(id)));
};

/**
 * The drawing as it goes into files: without what was left by shapes that are gone. Nobody sees that any more, and others would
 * read it. In memory it stays, for Undo. What the user made himself is kept: his masters and data graphics.
 */
export function withoutLeftovers(given: Doc): Doc {
  let doc = given;
  for (const hook of leftoverHooks) doc = hook(doc);
  const { assets } = unusedParts(doc, { keepsMasters: true });
  const masters = unusedParts(doc).masters.filter(id => isFromStencil(doc, id));
  const linked = new Set(
    doc.pages.flatMap(({ shapes }) =>
      Object.values(shapes).flatMap(({ dlink }) => (dlink ? `${dlink.rs} ${dlink.row}` : [])),
    ),
  );
  const recordsets = doc.recordsets.map(set => {
    const gone = set.gone?.filter(({ id }) => linked.has(`${set.id} ${id}`));
    if (!gone || gone.length === set.gone!.length) return set;
    const { gone: _, ...rest } = set;
    return gone.length > 0 ? { ...rest, gone } : rest;
  });
  const isSame = recordsets.every((set, i) => set === doc.recordsets[i]);
  if (isEmpty(assets) && isEmpty(masters) && isSame) return doc;
  return { ...doc, assets: without(doc.assets, assets), masters: without(doc.masters, masters), recordsets };
}
