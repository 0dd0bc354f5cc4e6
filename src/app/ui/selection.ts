import { store } from '../core/store/store.ts';
import type { Shape } from '../core/types/index.ts';

/** The selected shapes that belong to no group. */
export const topSel = (): string[] =>
  store.selShapes.filter(shape => shape.parent === undefined).map(shape => shape.id);

/** Whether there is a shape and it is no line. */
export const twoD = (shape: Shape | null | undefined): shape is Shape => Boolean(shape) && shape!.kind !== 'line';

/** The name of the drawing's file without its extension. */
export const baseName = (): string => store.fileName.replace(/\.[^.]*$/, '');
