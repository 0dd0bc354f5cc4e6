import type { Page, Shape } from '../core/types/index.ts';

/**
 * Finds the shapes of a kind on a page that an edit left. They are looked for once on the page before the edit, and
 * after it only among the changed shapes, so that a hook on every edit may ask.
 */
export function shapesOfKind(is: (shape: Shape) => boolean) {
  const kept = new WeakMap<Page, readonly string[]>();
  const all = (page: Page): readonly string[] => {
    let ids = kept.get(page);
    if (!ids) {
      ids = Object.keys(page.shapes).filter(id => is(page.shapes[id]!));
      kept.set(page, ids);
    }
    return ids;
  };
  return (before: Page | undefined, base: Page, changed: ReadonlySet<string>): Shape[] => {
    if (!before) return all(base).map(id => base.shapes[id]!);
    const ids = new Set(all(before));
    for (const id of changed) ids.add(id);
    return [...ids].flatMap(id => (base.shapes[id] && is(base.shapes[id]) ? base.shapes[id] : []));
  };
}
