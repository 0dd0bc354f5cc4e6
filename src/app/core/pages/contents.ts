import { idsOfKind } from '../model/found-on-page.ts';
import { topAncestor } from '../model/tree.ts';
import { namedShapes } from '../registries/references.ts';
import { copiedWithRules } from '../registries/rules.ts';
import type { Page, Shape } from '../types/index.ts';
import { original, plain } from '../update.ts';
import { companionsOf, withContainerMembers } from './move.ts';

const hiddenOn = idsOfKind(({ hidden, parent }) => hidden === true && parent === undefined);

/**
 * Some shapes of a plain page with those that are out of sight on their behalf, such as the team that a manager's card hides: to the
 * user they are one. Who copies a single card beside itself wants another one like it, without a team.
 */
export function withHidden(page: Page, ids: readonly string[], target: Page): readonly string[] {
  if (hiddenOn(page).length === 0) return ids;
  if (ids.length === 1 && page.id === target.id && Object.hasOwn(original(target).shapes, ids[0]!)) return ids;
  const all = new Set([...ids, ...withContainerMembers(page, ids)]);
  let left = hiddenOn(page).filter(id => !all.has(id));
  for (let size = -1; size !== all.size; ) {
    size = all.size;
    left = left.filter(id => {
      const { conn } = page.shapes[id]!;
      const ends = [conn?.begin, conn?.end].flatMap(end => (end ? topAncestor(page, end.shape) : []));
      // A hidden line means nothing without both its ends.
      const isTheirs =
        ends.length > 0
          ? ends.every(other => all.has(other))
          : namedShapes(page.shapes[id]!).some(other => all.has(other));
      if (isTheirs) all.add(id);
      return !isTheirs;
    });
  }
  return [...all];
}

/**
 * The shapes of a plain page with all that copies of them need: what their containers hold, and the connectors and
 * callouts of that, in the page's order behind the given ones.
 */
export function withContents(page: Page, ids: readonly string[]): string[] {
  const all = withContainerMembers(page, ids);
  for (const id of all) {
    const shape = page.shapes[id];
    if (shape) for (const rule of copiedWithRules) for (const other of rule(page, shape)) all.add(other);
  }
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
