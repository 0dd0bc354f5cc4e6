import type { Doc, Master } from '../types/index.ts';
import { plain, update } from '../update.ts';
import { pageOfMaster } from './place-shapes.ts';
import { rebuildInstances } from './rebuild.ts';

/**
 * The masters of a draft document that hold shapes made from a changed one: these follow it there, as those on pages do.
 * Else they would be as they were when their own master changes.
 */
export function followInMasters(doc: Doc, master: Master, old: Master): void {
  for (const holder of Object.values(plain(doc).masters)) {
    const [first, ...members] = holder.shapes ?? [];
    const made = members.filter(shape => shape.master === master.id);
    if (!first || made.length === 0 || holder.id === master.id) continue;
    const ids = made.map(({ id }) => id);
    const page = update(pageOfMaster(holder), draft => rebuildInstances(doc, draft, ids, master, old));
    const { [first.id]: _, ...others } = page.shapes;
    doc.masters[holder.id] = { ...holder, shapes: [first, ...Object.values(others)] };
  }
}
