import { descendants } from '../model/tree.ts';
import type { Master } from '../types/index.ts';
import { pageOfMaster } from './place-shapes.ts';

/** Names for the members that a master makes, in their order. A member goes on naming its part when the master changes. */
export function partsOf(master: Master): string[] {
  if (master.shapes?.length) {
    const page = pageOfMaster(master);
    return descendants(page, page.root[0]!).map(id => page.shapes[id]!.part ?? `${master.id}/${id}`);
  }
  return (master.sub ?? []).map((_, i) => `${master.id}/${i}`);
}

/**
 * The same for a master that became another one, with the old names: a file that was read again has new ones for all parts.
 */
export function partsSince(old: Master | undefined, master: Master): string[] {
  const parts = partsOf(master);
  const before = old ? partsOf(old) : [];
  if (!old || parts.some(part => before.includes(part))) return parts;
  const [was, is] = [namesOf(old), namesOf(master)];
  const free = new Set(before.keys());
  return parts.map((part, i) => {
    const at = [...free].find(other => was[other] === is[i]);
    if (at === undefined) return part;
    free.delete(at);
    return before[at]!;
  });
}

/** What the parts are called in the master, in the same order. */
function namesOf(master: Master): (string | undefined)[] {
  if (!master.shapes?.length) return [];
  const page = pageOfMaster(master);
  return descendants(page, page.root[0]!).map(id => page.shapes[id]!.name);
}
