import { idsOfKind } from '../core/model/found-on-page.ts';
import type { Page, Shape } from '../core/types/index.ts';

/** Finds the shapes of a kind on a page that an edit left, so cheaply that a hook on every edit may ask. */
export function shapesOfKind(is: (shape: Shape) => boolean) {
  const all = idsOfKind(is);
  return (before: Page | undefined, base: Page, changed: ReadonlySet<string>): Shape[] => {
    if (!before) return all(base).map(id => base.shapes[id]!);
    const isOne = (id: string) => base.shapes[id] !== undefined && is(base.shapes[id]);
    const ids = new Set(all(before).filter(isOne));
    for (const id of changed) if (isOne(id)) ids.add(id);
    return [...ids].map(id => base.shapes[id]!);
  };
}
