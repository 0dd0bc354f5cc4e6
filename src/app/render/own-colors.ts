import { resolveColor } from '../core/theme/color.ts';
import type { ColorRef, FullStyle, ResolvedPath, ResolvedTheme } from '../core/types/index.ts';
import { luminance } from '../lib/color.ts';
import { fillBaseColor } from './fill.tsx';

/** From this luminance on, white marks can't be seen on a fill. */
const LIGHT_GROUND = 0.6;

/**
 * The path with the colours that it takes from the shape in place of its own: marks that can be seen on the fill, and the
 * fill and line that somebody gave a shape with usual ones.
 */
export function inShapesColors(
  path: ResolvedPath,
  { fill, line }: Pick<FullStyle, 'fill' | 'line'>,
  theme: ResolvedTheme,
  layerColor?: ColorRef,
): ResolvedPath {
  const { usual, isMark } = path;
  if (isMark) {
    const ground = layerColor ? '#ffffff' : (fillBaseColor(theme, fill) ?? '#ffffff');
    const ink = luminance(ground) > LIGHT_GROUND ? (layerColor ?? line.color) : '#ffffff';
    return { ...path, color: ink, strokeColor: ink, isDetail: true };
  }
  if (!usual) return path;
  const isSame = (a?: ColorRef, b?: ColorRef) => resolveColor(a, theme) === resolveColor(b, theme);
  const shown = { ...path, isDetail: false };
  if (fill.type !== 'solid' || fill.transparency || !isSame(fill.color, usual.fill)) delete shown.color;
  const isUsualLine = ({ color, weight }: NonNullable<typeof usual.line>) =>
    line.pattern === 1 && line.weight === weight && isSame(line.color, color);
  if (usual.line && !isUsualLine(usual.line)) {
    delete shown.strokeColor;
    delete shown.strokeW;
  }
  return shown;
}
