/*
 * Finds which parts of a quick style must be written into the shape itself. In `effectiveStyle` a
 * quick style lies under the master and its sheets, so it shows by itself wherever those are
 * silent; only fields they set need a copy on top.
 */
import { quickStyleToStyle } from '../theme/quick-style.ts';
import type { Doc, QuickStyle, ResolvedTheme, Shape, Style } from '../types/index.ts';
import { isTextOnPaper } from './behind-text.ts';
import { inheritedStyle } from './effective.ts';
import { masterOf } from './master.ts';
import { shapeGeometry } from './shape-geometry.ts';

/** What a quick style has to say in the shape's own style, because its master says something else there. */
export function quickOverMaster(
  doc: Doc,
  theme: ResolvedTheme,
  shape: Shape,
  quick: QuickStyle | undefined,
): Pick<Style, 'fill' | 'line' | 'char'> {
  const { fill, line, char } = inheritedStyle(doc, shape, masterOf(doc, shape));
  const look = quickStyleToStyle(quick, theme, shape.kind === 'line');
  // Letters on paper get no copy, as the quick colour is meant for the fill.
  const isInside = shape.kind !== 'line' && !isTextOnPaper(shapeGeometry(doc, shape));
  return {
    ...(fill?.type && fill.type !== 'none' && { fill: look.fill }),
    ...(line?.color && { line: { color: look.line.color } }),
    ...(char?.color && isInside && { char: { color: look.char.color } }),
  };
}
