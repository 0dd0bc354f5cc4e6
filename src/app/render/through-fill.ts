import { spanAt } from '../core/geometry/coverage.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef, FillStyle, Point, ResolvedPath, ResolvedTheme } from '../core/types/index.ts';
import { mixColors } from '../lib/color.ts';

/** What is seen of a ground through a fill, with the fill's own colour; nothing where one doesn't look through it. */
function throughFill({ type, color, transparency }: FillStyle, ground: ColorRef, theme: ResolvedTheme) {
  if (type !== 'solid' || !color || !transparency) return undefined;
  return mixColors(resolveColor(color, theme), resolveColor(ground, theme), transparency);
}

/** What is seen of a ground at a point of a shape that lies on it; nothing where the shape covers it. */
export function behindPart(
  paths: readonly ResolvedPath[],
  fill: FillStyle,
  { x, y }: Point,
  ground: ColorRef,
  theme: ResolvedTheme,
): ColorRef | undefined {
  const isSeen = (path: ResolvedPath) => path.fill && path.tone !== 'none' && (path.color || fill.type !== 'none');
  return paths.some(path => isSeen(path) && spanAt([path.segs], x, y)) ? throughFill(fill, ground, theme) : ground;
}
