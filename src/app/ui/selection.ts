import { takesPart } from '../core/model/layers.ts';
import { isOnLockedLayer } from '../core/model/locked-layers.ts';
import { store } from '../core/store/store.ts';
import type { Doc, Shape } from '../core/types/index.ts';
import { stemOf } from '../lib/file-name.ts';

/** The selected shapes that belong to no group. */
export const topSel = (): string[] =>
  store.selShapes.filter(shape => shape.parent === undefined).map(shape => shape.id);

/** The selected shapes that an edit of the layers leaves to the user: what it hid or locked is selected no longer. */
export function shownSel({ pages }: Doc): string[] {
  const page = pages.find(({ id }) => id === store.pageId);
  const isLeft = (shape: Shape) => page && takesPart(page, shape) && !isOnLockedLayer(page, shape);
  return store.selShapes.filter(isLeft).map(shape => shape.id);
}

/** Whether there is a shape and it is no line. */
export const twoD = (shape: Shape | null | undefined): shape is Shape => Boolean(shape) && shape!.kind !== 'line';

/** The `ids` that a layout arranges: several selected shapes, or else all. Connectors alone, as just drawn, are none. */
export const selToArrange = (): { ids?: readonly string[] } =>
  store.sel.length > 1 && store.selShapes.some(twoD) ? { ids: store.sel } : {};

/** The name of the drawing's file without its extension. */
export const baseName = (): string => stemOf(store.fileName);
