import { descendants } from '../model/tree.ts';
import type { Master, Page, Shape } from '../types/index.ts';
import { pageOfMaster } from './place-shapes.ts';

/** What each member that a master makes is called, in their order. It goes on naming its part when the master changes. */
export function partNames(master: Master): string[] {
  if (!master.shapes?.length) return (master.sub ?? []).map((_, i) => `${master.id}/${i}`);
  const page = pageOfMaster(master);
  return descendants(page, page.root[0]!).map(id => page.shapes[id]!.part ?? `${master.id}/${id}`);
}

/**
 * The part that a member is of the group `top`. A group in it that has a master of its own names its members itself, and
 * stands there perhaps more than once.
 */
export function partOf(
  { shapes }: Pick<Page, 'shapes'>,
  top: string,
  id: string,
  nameOf: (shape: Shape) => string = ({ part = '' }) => part,
): string {
  let part = nameOf(shapes[id]!);
  for (let up = shapes[shapes[id]!.parent ?? '']; up && up.id !== top; up = shapes[up.parent ?? '']) {
    if (up.master) part = `${nameOf(up)}/${part}`;
  }
  return part;
}

/** All parts of the groups that a master makes, in the order of their members. */
export function partsOf(master: Master): string[] {
  if (!master.shapes?.length) return partNames(master);
  const page = pageOfMaster(master);
  const [root] = page.root as [string];
  const nameOf = ({ id, part = `${master.id}/${id}` }: Shape) => part;
  return descendants(page, root).map(id => partOf(page, root, id, nameOf));
}

/**
 * The same for a master that became another one, with the old names: a file that was read again has new ones for all parts.
 */
export function partsSince(old: Master | undefined, master: Master): string[] {
  const parts = partsOf(master);
  const before = old ? partsOf(old) : [];
  if (!old || parts.some(part => before.includes(part))) return parts;
  const [was, is] = [namesOf(old), namesOf(master)];
  const free = new Set(before.keys());
  return parts.map((part, i) => {
    const at = [...free].find(other => was[other] === is[i]);
    if (at === undefined) return part;
    free.delete(at);
    return before[at]!;
  });
}

/** What the parts are called in the master, in the same order. */
function namesOf(master: Master): (string | undefined)[] {
  if (!master.shapes?.length) return [];
  const page = pageOfMaster(master);
  return descendants(page, page.root[0]!).map(id => page.shapes[id]!.name);
}
