/*
 * Gives a diagram type a view of the page as it stands and a way to move shapes on the draft, tied
 * together by the caller's set of changed ids: the move adds to it, and the view takes from the
 * draft only what it names.
 */
import { laidOver, layersOf } from '../model/laid-over.ts';
import { isOnLockedLayer } from '../model/locked-layers.ts';
import { moveFreely, withContainerMembers } from '../pages/move.ts';
import type { PageEdit } from '../registries/hooks.ts';
import type { Doc, Page } from '../types/index.ts';
import { plain } from '../update.ts';

type Given = Pick<PageEdit, 'before' | 'base' | 'changed' | 'isGoingOn'>;

/** An edit as diagram types get it, on a draft of the drawing. */
export function pageEdit(doc: Doc, page: Page, given: Given): PageEdit {
  const { base, changed } = given;
  const now = (): Page => {
    const { below, others } = layersOf(base.shapes);
    const records = { ...others };
    // Shapes that base lacks stay out of the view, even when listed as changed.
    for (const id of changed) if (base.shapes[id]) records[id] = plain(page.shapes[id]!);
    return { ...base, shapes: laidOver(below, records) };
  };
  const move: PageEdit['move'] = (ids, dx, dy) => {
    const state = now();
    const isHeld = (id: string) => isOnLockedLayer(state, state.shapes[id]);
    for (const id of withContainerMembers(state, ids)) if (!isHeld(id)) changed.add(id);
    moveFreely(page, ids, dx, dy, isHeld);
  };
  return { ...given, doc, page, now, move };
}
