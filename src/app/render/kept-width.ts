import { round5 } from './round.ts';

/** The attributes that keep a text as wide as it was measured when another font stands in for its own. */
export const keptWidth = (width: number) =>
  width > 0 ? { textLength: round5(width), lengthAdjust: 'spacingAndGlyphs' as const } : undefined;
