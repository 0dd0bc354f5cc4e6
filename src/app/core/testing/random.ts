/*
 * Yields repeatable numbers from a seed, and lists in words where a page's records contradict each
 * other: a walk from the root notes what the tree reaches, then every shape is held against that
 * and its links.
 */
import type { Page } from '../types/index.ts';

/** Numbers from 0 up to 1, the same for the same seed. */
export function random(seed: number): () => number {
  let state = seed * 7919;
  return () => {
    // The product stays far below 2^53, so it is exact; seed 1 gives 133094633 first, about 0.062,
    // and seed 0 only zeros.
    state = (state * 16807) % 2147483647;
    return state / 2147483647;
  };
}

/** What is wrong with a page. */
export function faults({ root, shapes }: Page): string[] {
  const found: string[] = [];
  const inTree = new Set<string>();
  const walk = (ids: readonly string[], parent?: string) => {
    for (const id of ids) {
      if (inTree.has(id) || shapes[id]?.parent !== parent) found.push(`${id} stands wrong in ${parent ?? 'the page'}`);
      // Without this a circle of children would never end.
      if (inTree.has(id)) continue;
      inTree.add(id);
      walk(shapes[id]?.children ?? [], id);
    }
  };
  walk(root);
  for (const { id, kind, geom, children, parent, memberOf, cont, conn } of Object.values(shapes)) {
    if (!inTree.has(id)) found.push(`${id} is drawn nowhere`);
    if (kind === 'group' && !geom && !children?.length) found.push(`${id} is a group of nothing`);
    if (memberOf && !shapes[memberOf]?.cont?.members.includes(id)) found.push(`${id} is no member of ${memberOf}`);
    for (const member of cont?.members ?? []) {
      if (shapes[member]?.memberOf !== id) found.push(`${member} doesn't know its container ${id}`);
    }
    for (const end of [conn?.begin, conn?.end]) if (end && !shapes[end.shape]) found.push(`${id} is glued to nothing`);
    const above = new Set([parent, memberOf]);
    // A set's loop also visits what is added meanwhile, so this climbs to the outermost holders,
    // and ends in circles because nothing enters twice.
    for (const up of above) if (up) above.add(shapes[up]?.parent).add(shapes[up]?.memberOf);
    if (above.has(id)) found.push(`${id} holds itself`);
  }
  // Only the visit to each nested value counts; the text is dropped.
  JSON.stringify(shapes, (key, value) => {
    if (typeof value === 'number' && !Number.isFinite(value)) found.push(`${key} is no number`);
    return value;
  });
  return found;
}
