import { canTakePaths } from '../../core/cells/outline-text.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';

const HAS_NO_POINTS = new Set(['group', 'image', 'guide']);

/** The shape whose points can be edited now: the only selected one, in Edit Points or with the pencil. */
export function editPointsTarget(): Shape | null {
  if ((store.tool !== 'pencil' && !store.editPoints) || store.sel.length !== 1 || store.editing) return null;
  const shape = store.primary;
  if (!shape || HAS_NO_POINTS.has(shape.kind) || shape.prot?.vertices) return null;
  if (shape.kind === 'line') return shape.conn?.dynamic || shape.arc ? null : shape;
  return canTakePaths(store.renderDoc, shape) ? shape : null;
}
