import { isEqual } from '../../core/equal.ts';
import { emptyText } from '../../core/model/rich-text.ts';
import { redirectFormulas } from '../../core/pages/copied-formulas.ts';
import { recalcAfterEdit } from '../../core/recalc/recalc.ts';
import { soundDoc } from '../../core/records/sound.ts';
import { renameShapes } from '../../core/registries/references.ts';
import type { Doc, Page, RichText, Shape } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { changed, difference } from './change.ts';
import { mergedText } from './merged-text.ts';
import { withWholeTree } from './whole-tree.ts';

export interface Remade {
  doc: Doc;
  /** Something that was edited is no longer there. */
  isPartial: boolean;
}

/** Makes the edits that turned `before` into `mine` again on `theirs`, which somebody else made of `before` meanwhile. */
export function remake(before: Doc, mine: Doc, theirs: Doc): Remade {
  const own = withFreeIds(before, mine, theirs);
  const change = difference(before, own);
  if (!change) return { doc: theirs, isPartial: false };
  let isPartial = false;
  const doc = changed(theirs, change, () => {
    isPartial = true;
  });
  const nextId = Math.max(own.nextId, theirs.nextId);
  const whole = withWholeTrees(soundDoc({ ...doc, nextId }), theirs);
  const made = recalcAfterEdit(theirs, withoutLooseEnds(whole, theirs));
  const written = withBothTexts(made, before, own, theirs);
  // Charts take over what is typed on their shapes.
  return { doc: written === made ? made : recalcAfterEdit(made, written), isPartial };
}

/** Where both have changed the text of a shape, and nothing else said since what it shows, it has the words of both. */
function withBothTexts(doc: Doc, before: Doc, mine: Doc, theirs: Doc): Doc {
  const pageIn = ({ pages }: Doc, { id }: Page) => pages.find(page => page.id === id);
  return update(doc, draft => {
    doc.pages.forEach((page, i) => {
      const [old, own, other] = [before, mine, theirs].map(one => pageIn(one, page)?.shapes);
      if (!old || !own || !other || own === old || other === old) return;
      for (const id in page.shapes) {
        const shapes = [old[id], own[id], other[id]];
        if (shapes.some(shape => !shape) || shapes[0] === shapes[1] || shapes[0] === shapes[2]) continue;
        const [from, a, b] = shapes.map(shape => shape!.text ?? emptyText()) as [RichText, RichText, RichText];
        if (isEqual(a, from) || isEqual(b, from) || !isEqual(a, page.shapes[id]!.text ?? emptyText())) continue;
        draft.pages[i]!.shapes[id]!.text = mergedText(from, a, b);
      }
    });
  });
}

/** Both may have given one id to different new shapes: those in `mine` get others. */
function withFreeIds(before: Doc, mine: Doc, theirs: Doc): Doc {
  const old = idsIn(before);
  const taken = idsIn(theirs);
  let nextId = Math.max(mine.nextId, theirs.nextId);
  const newIds = new Map<string, string>();
  for (const id of idsIn(mine)) if (!old.has(id) && taken.has(id)) newIds.set(id, `s${nextId++}`);
  if (newIds.size === 0) return mine;
  const pages = mine.pages.map(page => {
    const from = before.pages.find(({ id }) => id === page.id);
    return page === from ? page : renamed(page, from, newIds);
  });
  return { ...mine, pages, nextId };
}

function idsIn({ pages }: Doc): Set<string> {
  const ids = new Set<string>();
  for (const { shapes } of pages) for (const id in shapes) ids.add(id);
  return ids;
}

/** The page with its new shapes under other ids, and what names them. */
function renamed(page: Page, before: Page | undefined, newIds: ReadonlyMap<string, string>): Page {
  const nameOf = (id: string) => newIds.get(id) ?? id;
  const shapes = Object.entries(page.shapes).map(([id, shape]): [string, Shape] => {
    if (shape === before?.shapes[id]) return [id, shape];
    const copy = structuredClone(shape);
    copy.id = nameOf(id);
    if (copy.parent !== undefined) copy.parent = nameOf(copy.parent);
    if (copy.children) copy.children = copy.children.map(nameOf);
    renameShapes(copy, nameOf);
    redirectFormulas(copy, page, newIds, () => true);
    return [copy.id, copy];
  });
  return { ...page, shapes: Object.fromEntries(shapes), root: page.root.map(nameOf) };
}

function withWholeTrees(doc: Doc, theirs: Doc): Doc {
  const pages = doc.pages.map(page => {
    const known = theirs.pages.find(({ id }) => id === page.id);
    return page === known ? page : withWholeTree(page, known);
  });
  return pages.every((page, i) => page === doc.pages[i]) ? doc : { ...doc, pages };
}

/** Nothing that was edited names shapes that somebody else deleted. */
function withoutLooseEnds(doc: Doc, theirs: Doc): Doc {
  return update(doc, draft => {
    doc.pages.forEach((page, i) => {
      const known = theirs.pages.find(({ id }) => id === page.id);
      for (const id in page.shapes) {
        const shape = page.shapes[id]!;
        if (shape === known?.shapes[id]) continue;
        renameShapes(
          shape,
          name => (Object.hasOwn(page.shapes, name) ? name : undefined),
          () => draft.pages[i]!.shapes[id]!,
        );
      }
    });
  });
}
