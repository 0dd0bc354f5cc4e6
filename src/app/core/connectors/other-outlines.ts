import { isEqual } from '../equal.ts';
import { connectorsOf } from '../model/glued-lines.ts';
import type { Doc, Page } from '../types/index.ts';

/** What a simple shape leaves to its master and connectors ask for. */
const OUTLINE = ['geom', 'adj', 'conns'] as const;

/**
 * The connectors of a page that are glued to shapes whose outline or connection points are others since an edit changed their
 * master: the records of these shapes say nothing of it.
 */
export function linesAtOtherOutlines(before: Doc, after: Doc, page: Page): string[] {
  if (before.masters === after.masters) return [];
  const others = new Set(
    Object.values(after.masters).flatMap(master => {
      const old = before.masters[master.id];
      return old && old !== master && OUTLINE.some(key => !isEqual(old[key], master[key])) ? master.id : [];
    }),
  );
  if (others.size === 0) return [];
  const shapes = Object.values(page.shapes).flatMap(({ id, master }) => (master && others.has(master) ? id : []));
  return connectorsOf(page, new Set(shapes));
}
