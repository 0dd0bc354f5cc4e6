import { topAncestor } from '../../core/model/tree.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

/** Whether the shape lies on a layer whose shapes can't be selected. */
export function onLockedLayer(shape: Shape | undefined): boolean {
  return Boolean(
    shape?.layers?.length && store.docPage.layers.some(({ id, lock }) => lock && shape.layers!.includes(id)),
  );
}

/** The shape that a press on `id` selects: a group first, and with every further press one level deeper into it. */
export function selectTarget(id: string): string {
  const { shapes } = store.docPage;
  const top = topAncestor(store.docPage, id);
  if (id === top || shapes[top]?.beh?.groupOnly) return top;
  const selected = new Set(store.sel);
  const isInside =
    selected.has(top) || store.sel.some(other => shapes[other]?.parent && topAncestor(store.docPage, other) === top);
  if (!isInside) return shapes[top]?.beh?.selectGroupFirst === false ? id : top;
  let at = id;
  for (let up = shapes[at]?.parent; up && up !== top && !selected.has(up); up = shapes[up]?.parent) at = up;
  return at;
}
