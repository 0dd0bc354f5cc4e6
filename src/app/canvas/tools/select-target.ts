import { topAncestor } from '../../core/model/tree.ts';
import { isOnShownLayer } from '../../core/pages/layers.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** Whether the shape lies on a layer whose shapes can't be selected. */
export function onLockedLayer(shape: Shape | undefined): boolean {
  return Boolean(
    shape?.layers?.length && store.docPage.layers.some(({ id, lock }) => lock && shape.layers!.includes(id)),
  );
}

/** Whether a shape of the current page can be selected with others: it shows, and nothing bars it. */
export const isSelectable = (shape: Shape): boolean =>
  !shape.hidden && !shape.prot?.select && !onLockedLayer(shape) && isOnShownLayer(store.docPage, shape);

/**
 * The shape that a press on `id` selects: a group first, and with every further press one level deeper into it. Beside what
 * is selected there, its neighbours are as near.
 */
export function selectTarget(id: string): string {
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
