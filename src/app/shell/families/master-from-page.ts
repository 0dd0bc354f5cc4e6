import { masterFromShape } from '../../core/masters/from-shape.ts';
import { groupShapes } from '../../core/pages/group.ts';
import type { Doc, Master, Page } from '../../core/types/index.ts';
import { deepCopy, update } from '../../core/update.ts';

/** The master that is drawn on a page for editing it, several shapes as a group. An empty page leaves it as it was. */
export function masterFromPage(doc: Doc, page: Page, old: Master): Master {
  const drawn = page.root.filter(id => page.shapes[id] && page.shapes[id].kind !== 'guide');
  if (drawn.length === 0) return deepCopy(old);
  let id: string | null = drawn[0]!;
  const grouped = update(doc, draft => {
    const target = draft.pages[doc.pages.indexOf(page)]!;
    if (drawn.length > 1) id = groupShapes(draft, target, drawn);
  });
  const now = grouped.pages[doc.pages.indexOf(page)]!;
  // What a shape on a page doesn't say stays as it was.
  const { name, keywords, prompt, stencil, textRect, conns } = old;
  return deepCopy({
    id: old.id,
    name,
    keywords,
    prompt,
    stencil,
    textRect,
    conns,
    ...masterFromShape(grouped, now, now.shapes[id!]!),
  });
}
