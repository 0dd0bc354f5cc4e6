import { topAncestor } from '../../core/model/tree.ts';
import { isWithinReach } from '../../core/pages/touch.ts';
import { store } from '../../core/store/store.ts';

/**
 * The shape that a press on `id` selects, whatever button or tool it is made with: a group first, and with every further
 * press one level deeper into it. In place of a member that is protected from selection its group is selected; nothing
 * when that can't be either.
 */
export function selectTarget(id: string): string | undefined {
  const { shapes } = store.docPage;
  for (let at: string | undefined = nearestTarget(id); at; at = shapes[at]?.parent) {
    if (isWithinReach(store.docPage, shapes[at])) return at;
  }
  return undefined;
}

/** Beside what is selected in a group, its neighbours are as near. */
function nearestTarget(id: string): string {
  const { shapes } = store.docPage;
  const top = topAncestor(store.docPage, id);
  if (id === top || shapes[top]?.beh?.groupOnly) return top;
  /** The selected shapes, and the groups that the user is in with them. */
  const open = new Set<string>();
  for (const selected of store.sel) {
    for (let up: string | undefined = selected; up && !open.has(up); up = shapes[up]?.parent) open.add(up);
  }
  if (!open.has(top)) return shapes[top]?.beh?.selectGroupFirst === false ? id : top;
  let at = id;
  for (let up = shapes[at]?.parent; up && !open.has(up); up = shapes[up]?.parent) at = up;
  return at;
}
