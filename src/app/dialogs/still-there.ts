import { store } from '../core/store/store.ts';
import type { Shape } from '../core/types/index.ts';

/** Shapes as they are now: while a dialog was open, another window may have changed or deleted some. */
export const stillThere = (shapes: readonly Shape[]): Shape[] =>
  shapes.flatMap(({ id }) => store.docPage.shapes[id] ?? []);
