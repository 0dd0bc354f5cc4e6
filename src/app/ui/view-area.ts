import { centerOf } from '../core/geometry/rect.ts';
import type { Point } from '../core/types/index.ts';
import { visibleRect } from '../core/view/viewport.ts';

export { visibleRect };

/** The page point in the middle of the canvas. */
export const viewCenter = (): Point => centerOf(visibleRect());
