import { contrast } from '../../lib/color.ts';
import { resolveColor } from '../theme/color.ts';
import type { ColorRef, ResolvedTheme } from '../types/index.ts';

/** Letters with less contrast to what they stand on are hard to read. */
export const LEAST_CONTRAST = 4.5;

/** Lines with less contrast to what they lie on are lost there. */
export const LEAST_LINE_CONTRAST = 3;

/** The colour of letters on some grounds, or the theme's dark or light one where that one is hard to read on any of them. */
export function readableInk(
  ink: ColorRef | undefined,
  grounds: readonly ColorRef[],
  theme: ResolvedTheme,
  least = LEAST_CONTRAST,
): ColorRef {
  const worst = (color: ColorRef | undefined) =>
    Math.min(...grounds.map(ground => contrast(resolveColor(color, theme), resolveColor(ground, theme))));
  if (ink && worst(ink) >= least) return ink;
  return worst('@dk1') > worst('@lt1') ? '@dk1' : '@lt1';
}

/** The same for a line on a ground. */
export const lineInk = (color: ColorRef | undefined, ground: ColorRef, theme: ResolvedTheme): ColorRef =>
  readableInk(color, [ground], theme, LEAST_LINE_CONTRAST);
