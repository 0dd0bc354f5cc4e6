import { topAncestor } from '../model/tree.ts';
import type { Page, Shape } from '../types/index.ts';
import { plain } from '../update.ts';
import { companionsOf, withContainerMembers } from './move.ts';

/**
 * The shapes of a plain page with all that copies of them need: what their containers hold, and the connectors and
 * callouts of that, in the page's order behind the given ones.
 */
export function withContents(page: Page, ids: readonly string[]): string[] {
  const all = withContainerMembers(page, ids);
  const given = new Set(ids);
  if (all.size === given.size) return [...ids];
  const isIn = (id: string | undefined) => id !== undefined && (all.has(id) || all.has(topAncestor(page, id)));
  const belongs = ({ id, conn, callout }: Shape) =>
    all.has(id) || isIn(callout?.target) || (isIn(conn?.begin?.shape) && isIn(conn?.end?.shape));
  const held = page.root.filter(id => !given.has(id) && page.shapes[id] && belongs(page.shapes[id]));
  return [...ids, ...held];
}

/** Whether other shapes go along with one. */
const takesAlong = (page: Page, shape: Shape): boolean =>
  shape.cont !== undefined || companionsOf(page, shape).length > 0;

/**
 * The shapes of a list but for those that go along with another one in it: what the user takes hold of. `counts` may ask
 * more of the ones that take others along.
 */
export function withoutContents(on: Page, ids: readonly string[], counts = takesAlong): string[] {
  const page = plain(on);
  const held = new Set<string>();
  for (const id of ids) {
    const shape = page.shapes[id];
    if (!shape || held.has(id) || !counts(page, shape)) continue;
    const contents = withContents(page, [id]);
    for (const other of contents.slice(1)) held.add(other);
  }
  return ids.filter(id => !held.has(id));
}
