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
