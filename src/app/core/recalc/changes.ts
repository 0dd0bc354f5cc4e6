import { descendants } from '../model/tree.ts';
import type { Page } from '../types/index.ts';

export interface PageChanges {
  changed: Set<string>;
  deleted: Set<string>;
}

/** What is kept of a page holds the one before it weakly, or no page of a long session would ever be let go. */
const kept = new WeakMap<Page, { before: WeakRef<Page>; changes: PageChanges }>();

/** The same for a plain page, asked again and again; the sets are to be read only. */
export function keptChanges(before: Page, page: Page): { [K in keyof PageChanges]: ReadonlySet<string> } {
  const known = kept.get(page);
  if (known?.before.deref() === before) return known.changes;
  const changes = findChanges(before, page);
  kept.set(page, { before: new WeakRef(before), changes });
  return changes;
}

/** The shapes that an edit changed, with everything in changed groups, and those that it deleted. */
export function pageChanges(before: Page | undefined, page: Page): PageChanges {
  const known = before && kept.get(page);
  if (!known || known.before.deref() !== before) return findChanges(before, page);
  return { changed: new Set(known.changes.changed), deleted: new Set(known.changes.deleted) };
}

function findChanges(before: Page | undefined, page: Page): PageChanges {
  const changed = new Set<string>();
  const deleted = new Set<string>();
  const { shapes } = page;
  const old = before?.shapes;
  if (shapes === old) return { changed, deleted };
  if (!before || !old) return { changed: new Set(Object.keys(shapes)), deleted };
  let kept = 0;
  for (const id in shapes) {
    const was = old[id];
    if (was) kept++;
    if (was !== shapes[id]) changed.add(id);
  }
  if (kept < Object.keys(old).length) for (const id in old) if (!shapes[id]) deleted.add(id);
  for (const id of [...changed]) {
    if (shapes[id]!.children) for (const below of descendants(page, id)) changed.add(below);
  }
  return { changed, deleted };
}
