import type { ParaStyle } from '../core/types/index.ts';
import { round5 } from './round.ts';

/** The attributes that keep a text as wide as it was measured when another font stands in for its own. */
export const keptWidth = (width: number) =>
  width > 0 ? { textLength: round5(width), lengthAdjust: 'spacingAndGlyphs' as const } : undefined;

/**
 * The place of a text whose left end and width are known, named by its middle or right end if it is aligned there: programs
 * that don't keep the width leave it centred all the same.
 */
export function placeByAlign(align: ParaStyle['align'], x: number, width: number) {
  if (align === 'center') return { x: round5(x + width / 2), 'text-anchor': 'middle' };
  if (align === 'right') return { x: round5(x + width), 'text-anchor': 'end' };
  return { x: round5(x) };
}
