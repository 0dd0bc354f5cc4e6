import { withFields } from '../fields.ts';
import type { Doc, Page, Shape } from '../types/index.ts';
import { isKeptBack } from './layers.ts';

const kept = new WeakMap<Page, Page>();

/**
 * A plain page as those outside the drawing may have it: without what its hidden layers keep out of sight. It is the page itself
 * where they hide nothing. Who writes lists or files for others reads this one.
 */
export function shownPage(page: Page): Page {
  if (page.layers.every(({ visible }) => visible)) return page;
  const known = kept.get(page);
  if (known) return known;
  const isThere = (id: string) => page.shapes[id] !== undefined && !isKeptBack(page, page.shapes[id]);
  const ids = Object.keys(page.shapes).filter(isThere);
  const left = new Set(ids);
  const withoutHidden = (shape: Shape): Shape => {
    const { children, cont } = shape;
    const isWhole = [...(children ?? []), ...(cont?.members ?? [])].every(id => left.has(id));
    if (isWhole) return shape;
    return withFields(shape, {
      ...(children && { children: children.filter(id => left.has(id)) }),
      ...(cont && { cont: { ...cont, members: cont.members.filter(id => left.has(id)) } }),
    });
  };
  const shown =
    ids.length === Object.keys(page.shapes).length
      ? page
      : {
          ...page,
          shapes: Object.fromEntries(ids.map(id => [id, withoutHidden(page.shapes[id]!)])),
          root: page.root.filter(id => left.has(id)),
          comments: page.comments.filter(({ shape }) => shape === undefined || left.has(shape)),
        };
  kept.set(page, shown);
  return shown;
}

/** The same for all pages of a plain document. */
export function shownDoc(doc: Doc): Doc {
  const pages = doc.pages.map(shownPage);
  return pages.every((page, i) => page === doc.pages[i]) ? doc : { ...doc, pages };
}
