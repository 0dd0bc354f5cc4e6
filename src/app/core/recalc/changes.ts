import { descendants } from '../model/tree.ts';
import type { Page } from '../types/index.ts';
import { indexOf } from './page-index.ts';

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
  if (!before || !old) return { changed: new Set(Object.keys(shapes)), deleted };
  let kept = 0;
  for (const id in shapes) {
    const was = old[id];
    if (was) kept++;
    if (was !== shapes[id]) changed.add(id);
  }
  if (kept < indexOf(before).count) for (const id in old) if (!shapes[id]) deleted.add(id);
  for (const id of [...changed]) {
    if (shapes[id]!.children) for (const below of descendants(page, id)) changed.add(below);
  }
  return { changed, deleted };
}
