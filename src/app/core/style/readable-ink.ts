import { contrast } from '../../lib/color.ts';
import { resolveColor } from '../theme/color.ts';
import type { ColorRef, ResolvedTheme } from '../types/index.ts';

/** Letters with less contrast to what they stand on are lost there. */
export const LEAST_CONTRAST = 3;

/** The colour of letters on some grounds, or the theme's dark or light one where that one is lost on any of them. */
export function readableInk(ink: ColorRef | undefined, grounds: readonly ColorRef[], theme: ResolvedTheme): ColorRef {
  const worst = (color: ColorRef | undefined) =>
    Math.min(...grounds.map(ground => contrast(resolveColor(color, theme), resolveColor(ground, theme))));
  if (ink && worst(ink) >= LEAST_CONTRAST) return ink;
  return worst('@dk1') > worst('@lt1') ? '@dk1' : '@lt1';
}
