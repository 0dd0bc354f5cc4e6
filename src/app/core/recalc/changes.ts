import { descendants } from '../model/tree.ts';
import type { Page } from '../types/index.ts';

export interface PageChanges {
  changed: Set<string>;
  deleted: Set<string>;
}

/** The shapes that an edit changed, with everything in changed groups, and those that it deleted. */
export function pageChanges(before: Page | undefined, page: Page): PageChanges {
  const changed = new Set<string>();
  const deleted = new Set<string>();
  const { shapes } = page;
  const old = before?.shapes;
  if (shapes === old) return { changed, deleted };
  if (!old) return { changed: new Set(Object.keys(shapes)), deleted };
  for (const id in shapes) if (shapes[id] !== old[id]) changed.add(id);
  for (const id in old) if (!shapes[id]) deleted.add(id);
  for (const id of [...changed]) {
    if (shapes[id]!.children) for (const below of descendants(page, id)) changed.add(below);
  }
  return { changed, deleted };
}
