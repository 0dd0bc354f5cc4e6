/*
 * Lays the text out as the drawing does, spans a box around the lines that have runs, and returns
 * it as CSS values scaled by `px`, or null when no such line exists.
 */
import { layoutText } from '../../core/text/layout.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { FullStyle, ResolvedTheme, RichText } from '../../core/types/index.ts';
import type { TextPlace } from './place.ts';

/** The colour behind the text of a block that has one, as the drawing has it: a little larger than all lines. */
export function backdrop(
  text: RichText,
  { char, para, block }: FullStyle,
  theme: ResolvedTheme,
  place: TextPlace,
  px: number,
) {
  const { marginT = 4, marginB = 4, marginL = 4, vAlign = 'middle' } = block;
  // Margins larger than the place would otherwise make this zero or negative.
  const height = Math.max(1, place.h - marginT - marginB);
  const lines = layoutText(text, char, para, place.width, height, vAlign, undefined, place.wrap).lines.filter(
    line => line.runs.length > 0,
  );
  const [first] = lines;
  const last = lines.at(-1);
  if (!first || !last) return null;
  const left = Math.min(...lines.map(line => line.x)) - 2;
  const right = Math.max(...lines.map(line => line.x + line.w)) + 2;
  // With `y` 12 and `ascent` 10 this is 1; a top margin of 4 and `px` 2 then give "10px".
  const top = first.y - first.ascent - 1;
  return {
    left: `${(marginL - place.overhang + left) * px}px`,
    top: `${(marginT + top) * px}px`,
    width: `${(right - left) * px}px`,
    height: `${(last.y + last.descent + 1 - top) * px}px`,
    background: resolveColor(block.background, theme, '#ffffff'),
    opacity: 1 - (block.bgTransparency ?? 0),
  };
}
